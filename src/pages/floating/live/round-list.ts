import { type QaRound, questionNumbers } from '#shared/interview/qa-round';
import type { Live } from './live';
import { findRound } from './state';

/** The four ways in which the list of rounds changes. */

export function appendRound(live: Live, round: QaRound): void {
  renumber(live, [...live.get().rounds, round]);
}

/** Where it was on screen, the newest one takes its place. */
export function removeRound(live: Live, roundNum: number): void {
  if (live.get().pinnedRound === roundNum) live.set({ pinnedRound: undefined });
  renumber(
    live,
    live.get().rounds.filter((round) => round.roundNum !== roundNum),
  );
}

/** The round keeps its place, and all that belongs to it. */
export function giveNumber(live: Live, old: number, roundNum: number): void {
  const { pinnedRound, cards, rounds } = live.get();
  const renamed = <Part extends { roundNum: number }>(part: Part): Part =>
    part.roundNum === old ? { ...part, roundNum } : part;
  live.set({
    pinnedRound: pinnedRound === old ? roundNum : pinnedRound,
    cards: cards.map(renamed),
  });
  renumber(live, rounds.map(renamed));
}

/** Nothing happens for a round that isn't in the list. */
export function changeRound(
  live: Live,
  roundNum: number | undefined,
  change: (round: QaRound) => QaRound,
): void {
  const { rounds } = live.get();
  const old = roundNum === undefined ? undefined : findRound(rounds, roundNum);
  if (old) live.set({ rounds: rounds.with(rounds.lastIndexOf(old), change(old)) });
}

function renumber(live: Live, rounds: readonly QaRound[]): void {
  const numbersOf = (some: readonly QaRound[]) => some.map(({ roundNum }) => roundNum);
  live.set({
    rounds,
    displayNumbers: questionNumbers(numbersOf(rounds)),
    uncertainRounds: new Set(numbersOf(rounds.filter(({ uncertain }) => uncertain))),
  });
}
