import type { AudioSourceSpan } from '#shared/audio/audio-source-ledger';
import type { SttProvider } from './credentials';

/**
 * What recognition tells of one channel. Times and samples are positions in the stream of the
 * provider's session, which starts at 0 with the first audio that it was sent.
 */

/** Beyond these a result is still passed on, but its words are not traced back to their audio. */
export const MAX_TRACED_TEXT = 2000;
export const MAX_TRACED_WORDS = 1024;

/** A piece of a result's text. The pieces of a result spell it exactly. */
export interface WordStart {
  text: string;
  /** Null for separators, and for words without a usable time. */
  beginSample: number | null;
}

/** By the core's clock, so that both channels can be compared. */
export interface SpokenTime {
  readonly beginMs: number;
  readonly endMs: number;
}

interface Result {
  sentenceKey: string;
  text: string;
  beginMs: number;
  wordStarts?: WordStart[] | undefined;
  /** The times say when the text came, not when it was spoken. */
  sourceTime?: 'estimated';
  /** When the words were spoken, to within about 100 ms. */
  spokenTime?: SpokenTime | undefined;
  /** The captured audio from the first word's onset to the last one's. */
  wordOnsetSource?: AudioSourceSpan[] | undefined;
  /** The captured audio from `beginMs` to `endMs`. */
  audioSource?: AudioSourceSpan[] | undefined;
}

/** The text of a sentence so far. */
export interface LanePartial extends Result {
  type: 'partial';
  endMs?: number | undefined;
}

/** Closes its key, with an empty text too. */
export interface LaneSentence extends Result {
  type: 'sentence';
  endMs: number;
  /** The text is the last partial of a sentence whose final text never came. */
  recovered?: true;
}

export type LaneResult = LanePartial | LaneSentence;

/** `sttCloseKind` goes by how the reason begins. */
export type SessionState = { state: 'connecting' | 'ready' } | { state: 'closed'; reason: string };

export type SttLaneEvent =
  | LaneResult
  | { type: 'gap'; seconds: number }
  | { type: 'usage'; provider: SttProvider; billedSeconds: number }
  | ({ type: 'state'; provider: SttProvider } & SessionState);
