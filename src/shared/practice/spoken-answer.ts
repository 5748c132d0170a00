import type {
  PartialEvent,
  SentenceEvent,
  SpokenSentence,
} from '#shared/recognition/transcript-event';
import { computeSpeechStats, type SpeechStats } from './speech-stats';

/** What has been recognised of the answer to one turn. */
export interface SpokenAnswer {
  /** In the order in which they were said, one for each key. */
  readonly sentences: readonly SpokenSentence[];
  readonly partial: Pick<PartialEvent, 'key' | 'text'> | undefined;
}

export const NOTHING_SPOKEN: SpokenAnswer = { sentences: [], partial: undefined };

export function segmentOf(event: PartialEvent | SentenceEvent): { key: string; text: string } {
  return event.type === 'partial' ? event : event.sentence;
}

export function withSpoken(
  answer: SpokenAnswer,
  event: PartialEvent | SentenceEvent,
): SpokenAnswer {
  if (event.type === 'partial') return { ...answer, partial: event };
  const { sentence } = event;
  const others = answer.sentences.filter(({ key }) => key !== sentence.key);
  const sentences = sentence.text.trim() ? [...others, sentence] : others;
  return {
    sentences: sentences.sort((one, other) => one.beginMs - other.beginMs),
    partial: answer.partial?.key === sentence.key ? undefined : answer.partial,
  };
}

export function spokenKeys({ sentences, partial }: SpokenAnswer): string[] {
  return [...sentences, ...(partial ? [partial] : [])].map(({ key }) => key);
}

export function finalText({ sentences }: SpokenAnswer): string {
  return sentences.map(({ text }) => text).join('');
}

export function spokenText(answer: SpokenAnswer): string {
  return (finalText(answer) + (answer.partial?.text ?? '')).trim();
}

export function spokenStats({ sentences }: SpokenAnswer): SpeechStats | undefined {
  const [first, last] = [sentences[0], sentences.at(-1)];
  return first && last && computeSpeechStats(sentences, first.beginMs, last.endMs);
}
