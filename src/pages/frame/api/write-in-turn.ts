import { sendUntilAnswered } from '#shared/api/repeat';
import { takeTurns } from '#shared/base/in-turn';
import { finishBeforeQuit } from '../before-quit';
import { pageClock } from '../time/page-clock';

/** By what is written to, for as long as the page lives: a slow write may outlast what began it. */
const queues = new Map<string, ReturnType<typeof takeTurns>>();

/**
 * For a write that says how something is to be from now on. Of several to one `subject` the last one
 * counts, however slow the others are. One whose reply was lost is sent again, which changes nothing.
 */
export function writeInTurn<Reply>(subject: string, send: () => Promise<Reply>): Promise<Reply> {
  const inTurn = queues.get(subject) ?? takeTurns();
  queues.set(subject, inTurn);
  return finishBeforeQuit(inTurn(() => sendUntilAnswered(pageClock, send)));
}
