import {
  AudioMutedOutlined,
  AudioOutlined,
  EyeInvisibleOutlined,
  PoweroffOutlined,
  PushpinOutlined,
  ScanOutlined,
  SoundOutlined,
} from '@ant-design/icons';
import type { ComponentProps, ReactNode } from 'react';
import type { PrivacyItem, PrivacyLevel } from '#shared/privacy/privacy-status';
import { StatusDot } from '../../frame/widgets/status-dot';

const ICONS = {
  contentProtection: EyeInvisibleOutlined,
  autoCapture: ScanOutlined,
  microphone: AudioOutlined,
  systemAudio: SoundOutlined,
  autoLaunch: PoweroffOutlined,
  alwaysOnTop: PushpinOutlined,
};

const DOTS: Record<PrivacyLevel, ComponentProps<typeof StatusDot>> = {
  on: { tone: 'success' },
  off: { tone: 'neutral', variant: 'ring' },
  attention: { tone: 'warning' },
  unknown: { tone: 'neutral' },
};

export function PrivacyIcon({ item }: { item: PrivacyItem }) {
  const Icon = item.micMissing ? AudioMutedOutlined : ICONS[item.key];
  return <Icon aria-hidden />;
}

export function LevelDot({ level, children }: { level: PrivacyLevel; children?: ReactNode }) {
  return <StatusDot {...DOTS[level]}>{children}</StatusDot>;
}
