import { type AccountExportRecord, isExportTerminal } from '#shared/history/account-export';
import type { AccountExportReceipt } from '#shared/history/account-export-journal';
import { type TextKey, t } from '#shared/text/i18n';

/** One request for an export, as far as this visit knows it. */
export interface AccountExportRow extends AccountExportReceipt {
  /** None until the server has been heard. */
  status?: AccountExportRecord;
  /** Why the last action failed, in words. */
  error?: string | undefined;
  saved?: boolean;
  busy?: boolean;
}

const ERROR_TEXTS: Partial<Record<string, TextKey>> = {
  EXPORT_HTTP_403: 'settings.export.paused',
  EXPORT_HTTP_404: 'settings.export.notFound',
  EXPORT_HTTP_409: 'settings.export.stateChanged',
  EXPORT_HTTP_429: 'settings.export.rateLimited',
  EXPORT_HTTP_503: 'settings.export.disabled',
  EXPORT_SAVE_FAILED: 'settings.export.saveFailed',
};

export function accountExportErrorText(failure: unknown): string {
  const known = failure instanceof Error ? ERROR_TEXTS[failure.message] : undefined;
  return t(known ?? 'settings.export.unknown');
}

export function isOpenExportRow({ status }: AccountExportRow): boolean {
  return !status || status.state === 'QUEUED' || status.state === 'PROCESSING';
}

export function isTerminalExportRow({ status }: AccountExportRow): boolean {
  return status !== undefined && isExportTerminal(status);
}

/** Asking about a row without a job may create one, so that is left to the user, as is a failure. */
export function rowToPoll(rows: readonly AccountExportRow[]): AccountExportRow | undefined {
  return rows.find((row) => row.jobId && !row.error && !row.busy && isOpenExportRow(row));
}
