import type { CaptureInterval } from '#shared/audio/audio-source-ledger';
import type { SttChannel } from '#shared/audio/channel';

/**
 * The live transcript as the core tells it. Its times are those of arrival, in milliseconds since
 * recognition was wired; the partials and the sentence of one utterance share a key.
 */

/** The provider's own times. Within one session they lie on one audio time line. */
export interface AsrSpan {
  session: string;
  beginMs: number;
  endMs: number;
  /** When the interviewer's words were captured, where that is known. */
  capture?: CaptureInterval;
}

export interface SpokenSentence {
  key: string;
  /** An empty one only ends the key's partial. */
  text: string;
  beginMs: number;
  endMs: number;
  /** The text is a last partial: the provider never finished it. */
  recovered?: true;
  asr?: AsrSpan;
}

export interface PartialEvent {
  type: 'partial';
  speaker: SttChannel;
  key: string;
  text: string;
  atMs: number;
}

export interface SentenceEvent {
  type: 'sentence';
  speaker: SttChannel;
  sentence: SpokenSentence;
}

export type GapReason = 'network' | 'unconfirmed-speaker';

/** Something was said here that the transcript doesn't have. */
export interface GapMarkEvent {
  type: 'mark';
  kind: 'gap';
  seconds: number;
  atMs: number;
  reason?: GapReason;
}

export interface QuestionMarkEvent {
  type: 'question';
  key: string;
  /** 0 until the question is committed. */
  round: number;
  state: 'candidate' | 'committed' | 'cleared';
}

export type TranscriptEvent = PartialEvent | SentenceEvent | GapMarkEvent | QuestionMarkEvent;
