import { joinSpoken } from '#shared/questions/join-spoken';
import type { PartialEvent, SentenceEvent } from '#shared/recognition/transcript-event';
import type { PracticeAnswerRequest } from './records';
import {
  NOTHING_SPOKEN,
  type SpokenAnswer,
  segmentOf,
  spokenKeys,
  spokenStats,
  spokenText,
  withSpoken,
} from './spoken-answer';

/** One answer, typed and spoken in turns. */
export interface Answer {
  /** What stands in the box, or will when somebody types on. What is said later stands behind it. */
  readonly draft: string;
  /** Some of the draft was said. */
  readonly isDictated: boolean;
  readonly spoken: SpokenAnswer;
  /** The utterances whose words have their place already: in the draft, or in an earlier answer. */
  readonly placed: readonly string[];
}

export const NO_ANSWER: Answer = {
  draft: '',
  isDictated: false,
  spoken: NOTHING_SPOKEN,
  placed: [],
};

/** Gives the same answer where the words aren't its own. */
export function withWords(answer: Answer, event: PartialEvent | SentenceEvent): Answer {
  if (answer.placed.includes(segmentOf(event).key)) return answer;
  return { ...answer, spoken: withSpoken(answer.spoken, event) };
}

/** From here on what stands in the box is the answer, whatever was heard before. */
export function inTheBox(answer: Answer): Answer {
  const said = spokenText(answer.spoken);
  const isDictated = answer.isDictated || said !== '';
  return { ...nextAnswer(answer), draft: joinSpoken(answer.draft, said), isDictated };
}

export function withDraft(answer: Answer, draft: string): Answer {
  return { ...answer, draft, isDictated: answer.isDictated && draft.trim() !== '' };
}

export function nextAnswer({ spoken, placed }: Answer): Answer {
  return { ...NO_ANSWER, placed: [...placed, ...spokenKeys(spoken)] };
}

/** What is finished in the box counts as typed, and so does an answer of which nothing was said. */
export function answerManner(
  { spoken, isDictated }: Answer,
  isInBox: boolean,
): Pick<PracticeAnswerRequest, 'inputMode' | 'speechStats'> {
  const isSpoken = spokenText(spoken) !== '' || (isDictated && !isInBox);
  if (!isSpoken) return { inputMode: 'TEXT' };
  const speechStats = spokenStats(spoken);
  return { inputMode: 'VOICE', ...(speechStats && { speechStats }) };
}

export function answerText({ draft, spoken }: Answer): string {
  return joinSpoken(draft, spokenText(spoken)).trim();
}
