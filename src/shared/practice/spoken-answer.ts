import { joinSpoken } from '#shared/questions/join-spoken';
import type {
  PartialEvent,
  SentenceEvent,
  SpokenSentence,
} from '#shared/recognition/transcript-event';
import { computeSpeechStats, type SpeechStats } from './speech-stats';

/** What has been recognised of an answer since its candidate began to speak. */
export interface SpokenAnswer {
  /** In the order in which they were said, one for each key. */
  readonly sentences: readonly SpokenSentence[];
  /** What is being said, from when its first words came to when its latest did. */
  readonly partial: SpokenSentence | undefined;
}

export const NOTHING_SPOKEN: SpokenAnswer = { sentences: [], partial: undefined };

export function segmentOf(event: PartialEvent | SentenceEvent): { key: string; text: string } {
  return event.type === 'partial' ? event : event.sentence;
}

export function withSpoken(
  answer: SpokenAnswer,
  event: PartialEvent | SentenceEvent,
): SpokenAnswer {
  if (event.type === 'partial') {
    const { key, text, atMs } = event;
    const { beginMs } = answer.partial?.key === key ? answer.partial : { beginMs: atMs };
    const sentences = answer.sentences.filter((sentence) => sentence.key !== key);
    return { sentences, partial: { key, text, beginMs, endMs: atMs } };
  }
  return withSentence(answer, event.sentence);
}

/** A sentence that is still open stays as it was heard, for its end may never come. */
export function withoutPartial(answer: SpokenAnswer): SpokenAnswer {
  return answer.partial ? withSentence(answer, answer.partial) : answer;
}

function withSentence(answer: SpokenAnswer, sentence: SpokenSentence): SpokenAnswer {
  const sentences = answer.sentences.filter(({ key }) => key !== sentence.key);
  const at = sentences.findLastIndex((other) => !isBefore(sentence, other)) + 1;
  if (sentence.text.trim()) sentences.splice(at, 0, sentence);
  return {
    sentences,
    partial: answer.partial?.key === sentence.key ? undefined : answer.partial,
  };
}

/** Sentences that a lost connection has held up arrive all at once: only their own times tell. */
function isBefore(one: SpokenSentence, other: SpokenSentence): boolean {
  const isSameSession = one.asr && one.asr.session === other.asr?.session;
  const [begin, otherBegin] = isSameSession ? [one.asr, other.asr] : [one, other];
  return (begin?.beginMs ?? 0) < (otherBegin?.beginMs ?? 0);
}

export function spokenKeys({ sentences, partial }: SpokenAnswer): string[] {
  return [...sentences, ...(partial ? [partial] : [])].map(({ key }) => key);
}

export function finalText({ sentences }: SpokenAnswer): string {
  return joinSpoken(...sentences.map(({ text }) => text));
}

export function spokenText(answer: SpokenAnswer): string {
  return joinSpoken(finalText(answer), answer.partial?.text ?? '').trim();
}

export function spokenStats({ sentences }: SpokenAnswer): SpeechStats | undefined {
  const [first, last] = [sentences[0], sentences.at(-1)];
  return first && last && computeSpeechStats(sentences, first.beginMs, last.endMs);
}
