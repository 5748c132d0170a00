import { messageOf } from '#shared/text/error-message';
import { markAppQuitting } from '../activity/quitting';
import { showStartFailure } from '../config/failure-box';
import { reportException } from '../reports/report-error';
import type { Departure } from './departure';

export function reportFailedStep(step: string, error: unknown): void {
  console.error(`[startup] ${step} failed`, error);
  reportException('startup_failed', error, { step });
}

/**
 * A start that stopped half-way would leave a process without a window that keeps every later one
 * from starting. So it is reported, told, and ended.
 */
export function giveUpStart(departure: Departure, step: string, error: unknown): void {
  markAppQuitting();
  reportFailedStep(step, error);
  const reason = messageOf(error);
  showStartFailure('system.config.startupStepFailedBody', reason);
  // The cleanup also gives the report the moment that it needs to get out.
  void departure.leave(1);
}
