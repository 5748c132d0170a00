import {
  paragraphRound,
  type TranscriptParagraph,
  type TranscriptSentence,
} from '#shared/interview/transcript-model';
import { joinSpoken } from '#shared/questions/join-spoken';
import { t } from '#shared/text/i18n';
import { liveText } from '../live/transcript';

interface ParagraphRow {
  key: string;
  text: string;
  /** "lead" are the words that led up to a question. */
  kind: 'aside' | 'plain' | 'lead' | 'candidate' | 'committed' | 'live';
}

/**
 * Sentences that come late come together, and a long one then seems to begin before those that it
 * follows. So they keep their order, and only asides find their place by time.
 */
function inOrder({ sentences, asides }: TranscriptParagraph): TranscriptSentence[] {
  const said = [...sentences];
  for (const aside of asides) {
    const next = said.findIndex(({ beginMs }) => beginMs > aside.beginMs);
    said.splice(next < 0 ? said.length : next, 0, aside);
  }
  return said;
}

/** Everything that is said in a paragraph, in the order of its saying. */
export function paragraphRows(paragraph: TranscriptParagraph): ParagraphRow[] {
  const { asides, live } = paragraph;
  let isLeadIn = paragraphRound(paragraph) !== undefined;
  const kindOf = (sentence: TranscriptSentence): ParagraphRow['kind'] => {
    if (asides.includes(sentence)) return 'aside';
    const hasRound = sentence.questionRound !== undefined;
    isLeadIn &&= !hasRound;
    if (sentence.candidate) return 'candidate';
    if (hasRound) return 'committed';
    return isLeadIn ? 'lead' : 'plain';
  };
  const rows = inOrder(paragraph)
    .filter(({ text }) => text.trim())
    .map((sentence) => ({ key: sentence.key, text: sentence.text, kind: kindOf(sentence) }));
  if (live && liveText(paragraph)) rows.push({ ...live, kind: 'live' });

  // English sentences get the blank between them that the recogniser leaves out.
  return rows.map((row, index) => {
    const before = rows[index - 1];
    if (!before || before.kind === 'aside' || row.kind === 'aside') return row;
    return { ...row, text: joinSpoken(before.text, row.text).slice(before.text.length) };
  });
}

/** The words of a paragraph alone. What the other side threw in has lines of its own, as on screen. */
export function paragraphLines(paragraph: TranscriptParagraph): string[] {
  const lines = [''];
  for (const { kind, text } of paragraphRows(paragraph)) {
    if (kind === 'aside') lines.push(t('floating.transcript.interviewerLine', { text }), '');
    else lines.push(lines.pop() + text);
  }
  return lines.filter(Boolean);
}

/** The rounds that its words were committed to, in order. */
export function paragraphRounds({ sentences, asides, live }: TranscriptParagraph): number[] {
  const words = [...sentences, ...asides, ...(live ? [live] : [])];
  const rounds = words.flatMap(({ questionRound }) => questionRound ?? []);
  return [...new Set(rounds)].sort((one, other) => one - other);
}
