import type { SttChannel } from '#shared/audio/channel';
import { joinSpoken } from '#shared/questions/join-spoken';
import type { GapReason, SpokenSentence } from '#shared/recognition/transcript-event';

export interface TranscriptSentence extends Readonly<SpokenSentence> {
  /** Only after an edit: every key that the edit replaced. */
  readonly keys?: readonly string[];
  /** It may be about to become a question. */
  readonly candidate?: boolean;
  readonly questionRound?: number | undefined;
}

/** An utterance whose final hasn't arrived. */
export type TranscriptLive = Pick<
  TranscriptSentence,
  'key' | 'keys' | 'text' | 'candidate' | 'questionRound'
>;

export interface TranscriptParagraph {
  readonly id: number;
  readonly speaker: SttChannel;
  readonly startedAt: number;
  readonly sentences: readonly TranscriptSentence[];
  /** The interviewer's "嗯" and "okay" while the candidate speaks. */
  readonly asides: readonly TranscriptSentence[];
  readonly live?: TranscriptLive | undefined;
  /** The user is working with it: nothing merges into it, and it isn't split. */
  readonly locked: boolean;
  /** An edited paragraph stays locked for good. */
  readonly edited?: boolean;
}

/** Says that speech is missing. It closes the paragraph before it. */
export interface TranscriptMark {
  readonly id: number;
  readonly seconds: number;
  readonly atMs: number;
  readonly reason?: GapReason | undefined;
  /** Nothing for a mark above the first paragraph. */
  readonly afterParagraphId: number | undefined;
}

export interface TranscriptParagraphModel {
  readonly paragraphs: readonly TranscriptParagraph[];
  readonly marks: readonly TranscriptMark[];
  readonly nextId: number;
}

export const EMPTY_TRANSCRIPT: TranscriptParagraphModel = { paragraphs: [], marks: [], nextId: 1 };

export const sentenceKeys = (sentence: TranscriptSentence) => sentence.keys ?? [sentence.key];

export function paragraphText({ sentences }: Pick<TranscriptParagraph, 'sentences'>): string {
  return joinSpoken(...sentences.map(({ text }) => text));
}

export function paragraphRound({
  sentences,
  live,
}: Pick<TranscriptParagraph, 'sentences' | 'live'>): number | undefined {
  const asked = sentences.find(({ questionRound }) => questionRound !== undefined);
  return (asked ?? live)?.questionRound;
}

export function isLiveOnly({ sentences, asides }: TranscriptParagraph): boolean {
  return sentences.length === 0 && asides.length === 0;
}

export function lastEndMs({ sentences, startedAt }: TranscriptParagraph): number {
  return sentences.at(-1)?.endMs ?? startedAt;
}

/** The ids of the paragraphs that go on with a question begun in an earlier one. */
export function continuedRoundParagraphs(paragraphs: readonly TranscriptParagraph[]): Set<number> {
  const begun = new Set<number>();
  const continued = new Set<number>();
  for (const paragraph of paragraphs) {
    const round = paragraphRound(paragraph);
    if (round === undefined) continue;
    if (begun.has(round)) continued.add(paragraph.id);
    begun.add(round);
  }
  return continued;
}
