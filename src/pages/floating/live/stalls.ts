import type { QaRound } from '#shared/interview/qa-round';
import { SCREENSHOT_PENDING_QUESTION } from '#shared/screenshot/failure';
import { Timer } from '#shared/time/timer';
import { type Live, together } from './live';
import { findRound, type LiveState, without } from './state';

/** The words of an answer come a fraction of a second apart, and the first after a few seconds. */
const STALLED_AFTER_MS = 6000;

/** Notes which answers have had no new word for a while. */
export function followStalls(live: Live): () => void {
  const timers = new Map<number, Timer>();

  function watch({ roundNum }: QaRound): void {
    const { stalledRounds } = live.get();
    if (stalledRounds.has(roundNum)) live.set({ stalledRounds: without(stalledRounds, roundNum) });
    const timer = timers.get(roundNum) ?? new Timer(live.clock);
    timers.set(roundNum, timer);
    timer.set(STALLED_AFTER_MS, () => {
      timers.delete(roundNum);
      if (findRound(live.get().rounds, roundNum)?.isAnswering)
        live.set({ stalledRounds: new Set([...live.get().stalledRounds, roundNum]) });
    });
  }

  return together(
    live.store.subscribe(({ rounds }, before) => {
      if (rounds === before.rounds) return;
      const answering = rounds.filter((round) => round.isAnswering);
      for (const round of answering) if (!before.rounds.includes(round)) watch(round);
    }),
    () => {
      for (const timer of timers.values()) timer.clear();
    },
  );
}

/**
 * Whether an answer is being written, so that nobody may ask for another. One that has stalled is given
 * up for a new one; a knowledge answer runs on at the server, and isn't made twice.
 */
export function isBeingAnswered({ stalledRounds }: LiveState, round: QaRound): boolean {
  const { roundNum, isAnswering, knowledgeManaged, question } = round;
  const mayGiveUp = !knowledgeManaged && question !== SCREENSHOT_PENDING_QUESTION;
  return isAnswering && !(mayGiveUp && stalledRounds.has(roundNum));
}
