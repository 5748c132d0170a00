import type { EventEmitter } from 'node:events';
import { type Clock, every } from '#shared/time/clock';

/** A question that a dead line has taken can still be answered when it is heard some seconds late. */
const PING_MS = 3000;
/** A line that is only slow has answered the first of them by then. */
const MAX_UNANSWERED = 2;

interface Line extends EventEmitter {
  ping(): void;
}

/**
 * Pings an open socket until it closes, and calls `onDead` when there is no more sign of life, as after
 * a change of the network. A provider that has never answered may not know pings: its silence says
 * nothing. Pings are counted rather than timed, since the computer may have slept in between.
 */
export function watchLine(line: Line, clock: Clock, onDead: () => void): void {
  let knowsPings = false;
  let unanswered = 0;

  function ping(): void {
    if (knowsPings && unanswered >= MAX_UNANSWERED) {
      onDead();
      return;
    }
    unanswered++;
    line.ping();
  }

  line.on('close', every(clock, PING_MS, ping));
  line.on('pong', () => {
    knowsPings = true;
    unanswered = 0;
  });
  // A ping may be stuck behind much audio while words still come.
  line.on('message', () => {
    unanswered = 0;
  });
  ping();
}
