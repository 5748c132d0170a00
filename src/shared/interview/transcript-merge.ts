import {
  lastEndMs,
  paragraphRound,
  type TranscriptParagraph,
  type TranscriptSentence,
} from '#shared/interview/transcript-model';

/** A candidate stops to think for longer than an interviewer does, and still means the same. */
const MERGE_GAP_MS = { me: 6000, interviewer: 4300 };
const MAX_PARAGRAPH_CHARS = 600;

// The interviewer's paragraphs are kept short, so that a question stands by itself.
const SPLIT_PAUSE_MS = 1500;
const SPLIT_SENTENCE_END_GAP_MS = 1000;
const SPLIT_SOFT_CHARS = 60;
const SPLIT_HARD_CHARS = 120;
const SENTENCE_END = /[。？！?!]\s*$/;

/** Finals arrive unevenly late: this much of the time between two of them is no pause. */
const ARRIVAL_SKEW_MS = 1800;

/** Whether a speaker's next sentence goes on with their paragraph. */
export function continuesParagraph(paragraph: TranscriptParagraph, next: TranscriptSentence) {
  if (next.beginMs - lastEndMs(paragraph) > MERGE_GAP_MS[paragraph.speaker]) return false;
  if (paragraph.speaker === 'interviewer' && interviewerBreaks(paragraph, next)) return false;
  return spokenLength(paragraph) + next.text.length <= MAX_PARAGRAPH_CHARS;
}

function interviewerBreaks(paragraph: TranscriptParagraph, next: TranscriptSentence): boolean {
  if (paragraphRound(paragraph) !== undefined) return true;
  const last = paragraph.sentences.at(-1);
  if (!last) return false;
  const pauseMs = pauseBetween(last, next);
  if (pauseMs >= SPLIT_PAUSE_MS) return true;
  if (pauseMs >= SPLIT_SENTENCE_END_GAP_MS && SENTENCE_END.test(last.text)) return true;
  const length = spokenLength(paragraph);
  return length >= SPLIT_SOFT_CHARS || length + next.text.length > SPLIT_HARD_CHARS;
}

function pauseBetween(last: TranscriptSentence, next: TranscriptSentence): number {
  if (last.asr && last.asr.session === next.asr?.session) return next.asr.beginMs - last.asr.endMs;
  return Math.max(0, next.beginMs - last.endMs - ARRIVAL_SKEW_MS);
}

/** Without the blanks that stand between English sentences when they are shown. */
function spokenLength({ sentences }: TranscriptParagraph): number {
  return sentences.reduce((length, { text }) => length + text.length, 0);
}
