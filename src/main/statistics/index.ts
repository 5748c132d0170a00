import { app } from 'electron';
import type { SessionMode } from '#shared/statistics/install-events';
import { installFunnel } from './owners';

/** An interview or a practice has ended. Nobody waits for this, and it never fails. */
export function noteSessionFinished(mode: SessionMode): void {
  if (app.isReady()) void installFunnel().report({ event: 'install.first_session', mode });
}
