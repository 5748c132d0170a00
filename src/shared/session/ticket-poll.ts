import { isMissing } from '#shared/api/failure';
import type { TicketPollResult } from '#shared/api/session';
import { type Clock, sleep } from '#shared/time/clock';
import { minutesAndSeconds } from '#shared/time/duration';

const MAX_FAILURES_IN_A_ROW = 5;

/** The server's last word on a ticket, or why there was none. */
export type TicketOutcome =
  Exclude<TicketPollResult, { status: 'PENDING' }> | { status: 'CANCELLED' | 'NETWORK' };

interface TicketWatch {
  clock: Clock;
  deadlineMs: number;
  poll(): Promise<TicketPollResult>;
  isCancelled(): boolean;
}

/** Every two seconds for a minute; whoever takes longer has probably walked away. */
function pollDelayMs(round: number): number {
  return Math.min(5000, 2000 + Math.max(0, round - 29) * 500);
}

/** Asks about a login at another provider until something has come of it. */
export async function pollTicket(watch: TicketWatch): Promise<TicketOutcome> {
  const { clock, deadlineMs, poll, isCancelled } = watch;
  let failures = 0;
  for (let round = 0; !isCancelled(); round++) {
    if (clock.now() >= deadlineMs) return { status: 'EXPIRED' };
    try {
      const result = await poll();
      if (isCancelled()) break;
      if (result.status !== 'PENDING') return result;
      failures = 0;
    } catch (error) {
      if (isMissing(error)) return { status: 'EXPIRED' };
      if (++failures >= MAX_FAILURES_IN_A_ROW) return { status: 'NETWORK' };
    }
    await sleep(clock, pollDelayMs(round) * (failures > 0 ? 2 : 1));
  }
  return { status: 'CANCELLED' };
}

/** "1:02": whole seconds, of which one that has begun counts. */
export function formatCountdown(leftMs: number): string {
  return minutesAndSeconds(Math.ceil(leftMs / 1000));
}
