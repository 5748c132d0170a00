import { dialog } from 'electron';
import { t } from '#shared/i18n';
import { reportException } from '../utils/report-error';
import { markAppQuitting } from '../windows/main-window-lifecycle';
import type { Departure } from './departure';

/**
 * A start that stopped half-way would leave a process without a window that keeps every later one
 * from starting. So it is reported, told, and ended.
 */
export function giveUpStart(departure: Departure, step: string, error: unknown): void {
  console.error(`[startup] ${step} failed`, error);
  markAppQuitting();
  reportException('startup_failed', error, { step });
  const reason = error instanceof Error ? error.message : String(error);
  const body = `${t('system.config.startupStepFailedBody')}\n\n${reason}`;
  try {
    dialog.showErrorBox(t('system.config.startupFailedTitle'), body);
  } catch {
    // Without a desktop to show it on, the line in the log has to do.
  }
  // The cleanup also gives the report the moment that it needs to get out.
  void departure.leave(1);
}
