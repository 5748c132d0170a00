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
  /** The utterances after which the candidate had to wait, as for the interviewer. */
  readonly waitedAfter: readonly string[];
}

export const NOTHING_SPOKEN: SpokenAnswer = {
  sentences: [],
  partial: undefined,
  waitedAfter: [],
};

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
    return { ...answer, sentences, partial: { key, text, beginMs, endMs: atMs } };
  }
  return withSentence(answer, event.sentence);
}

/** A sentence that is still open stays as it was heard, for its end may never come. */
export function withoutPartial(answer: SpokenAnswer): SpokenAnswer {
  return answer.partial ? withSentence(answer, answer.partial) : answer;
}

function withSentence(answer: SpokenAnswer, sentence: SpokenSentence): SpokenAnswer {
  const sentences = answer.sentences.filter(({ key }) => key !== sentence.key);
  const at = sentences.findLastIndex(({ endMs }) => endMs <= sentence.endMs) + 1;
  if (sentence.text.trim()) sentences.splice(at, 0, sentence);
  return {
    ...answer,
    sentences,
    partial: answer.partial?.key === sentence.key ? undefined : answer.partial,
  };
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

export function spokenStats(answer: SpokenAnswer): SpeechStats | undefined {
  const sentences = withoutWaits(answer);
  const last = sentences.at(-1);
  // Sentences that arrive together seem to end at once, so that a later one may have begun before.
  const startMs = Math.min(...sentences.map(({ beginMs }) => beginMs));
  return last && computeSpeechStats(sentences, startMs, last.endMs);
}

/** As if the candidate had spoken on at once after each wait, which is no pause of theirs. */
function withoutWaits({ sentences, waitedAfter }: SpokenAnswer): SpokenSentence[] {
  let waitedMs = 0;
  return sentences.map((sentence, at) => {
    const before = sentences[at - 1];
    if (before && waitedAfter.includes(before.key)) {
      waitedMs += Math.max(0, sentence.beginMs - before.endMs);
    }
    const { beginMs, endMs } = sentence;
    return { ...sentence, beginMs: beginMs - waitedMs, endMs: endMs - waitedMs };
  });
}
