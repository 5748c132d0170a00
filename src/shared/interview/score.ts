/** How a score counts: from 80 and from 60 of 100 on. */
type ScoreTier = 'high' | 'middle' | 'low';

/** Scores are stored out of 100 and shown out of ten. */
export function formatScore(score: number): string {
  return (score / 10).toFixed(1);
}

export function scoreTier(score: number): ScoreTier {
  if (score >= 80) return 'high';
  return score >= 60 ? 'middle' : 'low';
}
