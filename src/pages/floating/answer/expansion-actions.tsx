/*
 * Gives each kind of expansion its icon and translated label, so that the selection popup and the
 * finished card look alike. Callers pass an action name to expansionLook, which finds it in a
 * fixed table.
 */
import {
  AimOutlined,
  BulbOutlined,
  ExpandAltOutlined,
  ReadOutlined,
  SwapOutlined,
  UserOutlined,
} from '@ant-design/icons';
import type { ReactNode } from 'react';
import { type ExpansionAction, isExpansionAction } from '#shared/questions/events';
import { type TextKey, t } from '#shared/text/i18n';

/**
 * Holds text keys, not texts: they are translated on each call. The Record type makes a new
 * ExpansionAction without an entry here fail to compile.
 */
const LOOKS: Record<ExpansionAction | 'other', { icon: ReactNode; label: TextKey }> = {
  'deep-dive': { icon: <ReadOutlined />, label: 'floating.expand.deepDive' },
  example: { icon: <BulbOutlined />, label: 'floating.expand.example' },
  project: { icon: <UserOutlined />, label: 'floating.expand.project' },
  'follow-up': { icon: <AimOutlined />, label: 'floating.expand.followUp' },
  compare: { icon: <SwapOutlined />, label: 'floating.expand.compare' },
  other: { icon: <ExpandAltOutlined />, label: 'floating.expand.fallback' },
};

export function expansionLook(action: string): { icon: ReactNode; label: string } {
  // A card's action is a plain string, so a name that isn't a known action takes the "other" look
  // instead of reading from undefined.
  const { icon, label } = LOOKS[isExpansionAction(action) ? action : 'other'];
  return { icon, label: t(label) };
}
