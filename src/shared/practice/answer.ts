import { joinSpoken } from '#shared/questions/join-spoken';
import type { PartialEvent, SentenceEvent } from '#shared/recognition/transcript-event';
import {
  NOTHING_SPOKEN,
  type SpokenAnswer,
  segmentOf,
  spokenKeys,
  spokenText,
  withSpoken,
} from './spoken-answer';

/** One answer, typed and spoken in turns. */
export interface Answer {
  /** What has been typed. What is said later stands behind it. */
  readonly draft: string;
  readonly spoken: SpokenAnswer;
  /** The utterances whose words have their place already: in the draft, or in an earlier answer. */
  readonly placed: readonly string[];
}

export const NO_ANSWER: Answer = { draft: '', spoken: NOTHING_SPOKEN, placed: [] };

/** Gives the same answer where the words aren't its own. */
export function withWords(answer: Answer, event: PartialEvent | SentenceEvent): Answer {
  if (answer.placed.includes(segmentOf(event).key)) return answer;
  return { ...answer, spoken: withSpoken(answer.spoken, event) };
}

/** Whoever changes what stands in the box has typed all of it, whatever was heard before. */
export function withDraft(answer: Answer, draft: string): Answer {
  return { ...nextAnswer(answer), draft };
}

/** Gives the same answer where nothing has been said. */
export function afterWait(answer: Answer): Answer {
  const latest = spokenKeys(answer.spoken).at(-1);
  if (latest === undefined) return answer;
  const waitedAfter = [...answer.spoken.waitedAfter, latest];
  return { ...answer, spoken: { ...answer.spoken, waitedAfter } };
}

export function nextAnswer({ spoken, placed }: Answer): Answer {
  return { ...NO_ANSWER, placed: [...placed, ...spokenKeys(spoken)] };
}

/** As it stands in the box, with the blanks that somebody has just typed. */
export function answerText({ draft, spoken }: Answer): string {
  return joinSpoken(draft, spokenText(spoken));
}
