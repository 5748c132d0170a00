/** How a score counts: from 80 and from 60 of 100 on. */
type ScoreTier = 'high' | 'middle' | 'low';

/** A model may write its score as a text: "62", "62分". Null where that holds no figure. */
export function readScore(value: unknown): number | null {
  const score = Number.parseFloat(String(value));
  return Number.isFinite(score) ? score : null;
}

/** Scores are stored out of 100 and shown out of ten. */
export function formatScore(score: number): string {
  return (score / 10).toFixed(1);
}

export function scoreTier(score: number): ScoreTier {
  if (score >= 80) return 'high';
  return score >= 60 ? 'middle' : 'low';
}
