/*
 * Draws one status line of the practice screen: the caller names a kind, and a table supplies the
 * tone and the icon. The kind is also put on the banner as a data attribute, and any buttons
 * passed as children become its action.
 */
import {
  AimOutlined,
  AudioMutedOutlined,
  DisconnectOutlined,
  ExclamationCircleOutlined,
  HourglassOutlined,
  LoadingOutlined,
  SoundOutlined,
} from '@ant-design/icons';
import type { ComponentType, ReactNode } from 'react';
import { Banner } from '../../../frame/widgets/banner';
import type { Tone } from '../../../frame/widgets/tone';

/**
 * With satisfies each pair is checked while the exact keys are kept, so the kind property below
 * accepts these names and no other string.
 */
const KINDS = {
  speaking: ['neutral', SoundOutlined],
  thinking: ['neutral', LoadingOutlined],
  network: ['warning', DisconnectOutlined],
  'time-up': ['warning', HourglassOutlined],
  idle: ['warning', HourglassOutlined],
  silence: ['warning', AimOutlined],
  speech: ['warning', SoundOutlined],
  mic: ['error', AudioMutedOutlined],
  error: ['error', ExclamationCircleOutlined],
} satisfies Record<string, [Tone, ComponentType]>;

interface PracticeStatusBarProps {
  kind: keyof typeof KINDS;
  text: string;
  detail?: string;
  /** Its buttons. */
  children?: ReactNode;
}

export function PracticeStatusBar({ kind, text, detail, children }: PracticeStatusBarProps) {
  // The capital letter matters: JSX would take a lowercase name for an HTML tag.
  const [tone, Icon] = KINDS[kind];
  return (
    <Banner
      className="qv-session-status"
      data-kind={kind}
      tone={tone}
      icon={<Icon />}
      title={text}
      action={children}
    >
      {detail}
    </Banner>
  );
}
