import { randomUUID } from 'node:crypto';
import type { KnowledgeQA } from '#shared/knowledge/answers/status';
import { wireTime } from '../clock';
import type { World } from '../world';

/** A question of an interview with its answer, as the server keeps it. */
export interface StoredRound extends KnowledgeQA {
  interviewId: string;
  aiLatencyMs?: number;
  isMarked?: boolean;
  /** Only for a question that was read from a picture. */
  screenshot?: { questionType: string; thumbnail: { type: string; bytes: Uint8Array } };
}

export function roundsOf(world: World, interviewId: string): StoredRound[] {
  const rounds = world.qas.filter((round) => round.interviewId === interviewId);
  return rounds.sort((one, other) => one.roundNumber - other.roundNumber);
}

/** Nought before the first. */
export function lastRoundNumber(world: World, interviewId: string): number {
  return roundsOf(world, interviewId).at(-1)?.roundNumber ?? 0;
}

export function nextRoundNumber(world: World, interviewId: string): number {
  return lastRoundNumber(world, interviewId) + 1;
}

/**
 * A second save of one round overwrites the first, so a client may repeat a save whose reply was
 * lost. Screenshots are numbered here, not by the client, and are never overwritten.
 */
export function storeRound(
  world: World,
  round: Omit<StoredRound, 'id' | 'createdAt'>,
): StoredRound {
  const earlier = roundsOf(world, round.interviewId).find(
    ({ roundNumber, sourceType }) =>
      roundNumber === round.roundNumber && ![sourceType, round.sourceType].includes('screenshot'),
  );
  if (earlier) return Object.assign(earlier, round);
  const stored = { id: randomUUID(), ...round, createdAt: wireTime(world.clock.now()) };
  world.qas.push(stored);
  return stored;
}
