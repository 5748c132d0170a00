import type { PrivacyItem, PrivacyStatus } from '#shared/privacy/privacy-status';
import { t } from '#shared/text/i18n';

const ROWS = [
  ['microphone', 'privacy.check.microphone', 'privacy.check.microphoneDesc'],
  ['systemAudio', 'privacy.check.systemAudio', 'privacy.check.systemAudioDesc'],
] as const;

interface PermissionCheckRow extends PrivacyItem {
  needsAction: boolean;
}

interface PermissionCheckSummary {
  rows: PermissionCheckRow[];
  missing: number;
  unknown: number;
  allClear: boolean;
  summaryKind: 'missing' | 'uncertain' | 'clear';
  summary: string;
}

/** The two permissions that an interview needs, and how they stand in one line. */
export function permissionCheck(status: PrivacyStatus): PermissionCheckSummary {
  const rows = ROWS.map(([key, label, description]): PermissionCheckRow => {
    const item = status.items.find((one) => one.key === key);
    return {
      key,
      label: t(label),
      description: t(description),
      level: item?.level ?? 'unknown',
      stateText: item?.stateText ?? t('privacy.state.unknown'),
      needsAction: item?.level === 'attention',
    };
  });
  const missing = rows.filter(({ needsAction }) => needsAction).length;
  const unknown = rows.filter(({ level }) => level === 'unknown').length;
  const found = { rows, missing, unknown, allClear: rows.every(({ level }) => level === 'on') };

  if (missing > 0) {
    return {
      ...found,
      summaryKind: 'missing',
      summary: t('privacy.check.missing', { n: missing }),
    };
  }
  return unknown > 0
    ? { ...found, summaryKind: 'uncertain', summary: t('privacy.check.uncertain', { n: unknown }) }
    : { ...found, summaryKind: 'clear', summary: t('privacy.check.allClear') };
}
