const PAIR_ROUND_HEADER = 'X-QV-Round';
const PAIR_ROUND_MAX = 100_000;

/** Tells the server which round an answer is for, so that a paired phone can follow the rounds. */
export function pairRoundHeader(roundNum: number): Record<string, string> {
  const isNamed = Number.isInteger(roundNum) && roundNum >= 1 && roundNum <= PAIR_ROUND_MAX;
  return isNamed ? { [PAIR_ROUND_HEADER]: String(roundNum) } : {};
}
