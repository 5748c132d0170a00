/** The windows, silences and thresholds with which the interviewer's speech becomes a question. */
export interface TurnConfig {
  /** How long a candidate waits for more speech before it counts as asked. */
  confirmMs: number;
  /** The wait when the end-of-turn model is sure that the turn is over. */
  confirmMinMs: number;
  /** The wait when the model expects more, and the length of a hold. */
  confirmMaxMs: number;
  /** How long after the end of speech a partial may open a candidate. */
  earlySilenceMs: number;
  /** The wait of a candidate that was opened from a partial. */
  earlyConfirmMs: number;
  /** The silence after which even an unfinished candidate is decided. */
  fallbackSilenceMs: number;
  /** How long after a commit a sentence may still be merged into that round. */
  supplementWindowMs: number;
  /** A shorter text is dropped, unless it plainly is a question. */
  minQuestionChars: number;
  /** The same question within this time is dropped. */
  dedupWindowMs: number;
  /** A sentence that would take a candidate beyond this starts a new one. */
  maxMergedChars: number;
  /** A question within this time of the one before marks that round as followed up. */
  followUpWindowMs: number;
  /** How long a partial must stay unchanged to count as settled. */
  partialSettleMs: number;
  /** The least wait of an open request, which is often narrowed down after a breath. */
  openRequestConfirmMs: number;
  /** The silence that ends speech on the interviewer's channel. */
  interviewerOffMs: number;
  /** From this end-of-turn probability on, the turn is over. */
  smartTurnHigh: number;
  /** Below this one, more is to come. */
  smartTurnLow: number;
}

export const DEFAULT_TURN_CONFIG: Readonly<TurnConfig> = Object.freeze({
  confirmMs: 600,
  confirmMinMs: 150,
  confirmMaxMs: 1200,
  earlySilenceMs: 150,
  earlyConfirmMs: 250,
  fallbackSilenceMs: 2500,
  supplementWindowMs: 5000,
  minQuestionChars: 4,
  dedupWindowMs: 30_000,
  maxMergedChars: 120,
  followUpWindowMs: 60_000,
  partialSettleMs: 150,
  openRequestConfirmMs: 750,
  interviewerOffMs: 300,
  smartTurnHigh: 0.8,
  smartTurnLow: 0.5,
});

/** A new record: the defaults, with what the server overrides. */
export function resolveTurnConfig(overrides: Partial<TurnConfig>): TurnConfig {
  return { ...DEFAULT_TURN_CONFIG, ...overrides };
}
