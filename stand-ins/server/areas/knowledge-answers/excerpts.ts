import type { KnowledgeSource } from '#shared/knowledge/answers/sources';
import { QUESTION_WORDS } from '../../texts/terms';
import type { World } from '../../world';
import type { Content, StoredVersion } from '../knowledge/records';
import { type Passage, passagesIn, type Span } from './sections';
import { COMMON_CHARACTERS, inPlainWords } from './wording';

/** A passage of a document. */
export type Excerpt = NonNullable<KnowledgeSource['detail']>;

/** What is compared with a question. Both texts are in lower case. */
interface Candidate {
  readonly version: StoredVersion;
  readonly passage: Passage;
  readonly heading: string;
  readonly text: string;
}

const MAX_EXCERPTS = 5;

/** Of an answer that somebody has typed; what is shorter than a sentence says nothing alone. */
const ANSWER_PASSAGE = /\S.{7,299}/gu;

/** A passage is about what its heading says, and only mentions the rest. */
const HEADING_POINTS = 2;

/** Four characters in a row, such as "重复扣款", are no chance, however long the question is. */
const ENOUGH_POINTS = 3;

/** What is much further from the question than the closest passage isn't quoted beside it. */
const MIN_SHARE_OF_CLOSEST = 0.6;

/** "处理", "觉得", and single characters that join words. */
const COMMON_WORDS = new RegExp(
  `[${COMMON_CHARACTERS}]{2,}|遇到|经常|主要|经历|经验|几(?:个人?|[天年次])|上一?家|们公司|[过最在和是有要给]`,
  'g',
);

/** What the interview draws on, without what was deleted meanwhile. */
export function versionsFor({ knowledge }: World, interviewId: string): StoredVersion[] {
  const selected = knowledge.selections.get(interviewId) ?? [];
  return knowledge.versions.filter(({ id }) => selected.includes(id));
}

/** The passages that speak of what a text asks, the closest first. */
export function excerptsFor(versions: readonly StoredVersion[], text: string): Excerpt[] {
  const candidates = versions.flatMap(candidatesIn);
  // An interviewer says more than the question: "我看过你的简历了，为什么想换工作？"
  const byClause = text.split(/[，。？！；,?!;]/).map((clause) => pointsFor(clause, candidates));
  const found = candidates
    .map((candidate, at) => ({
      ...candidate,
      points: Math.max(...byClause.map((points) => points[at] ?? 0)),
    }))
    .filter(({ points }) => points > 0)
    .sort((one, other) => other.points - one.points);
  const [closest] = found;
  return found
    .filter(({ points }) => closest && points >= closest.points * MIN_SHARE_OF_CLOSEST)
    .slice(0, MAX_EXCERPTS)
    .map(({ version, passage }) => excerptOf(version, passage));
}

export function excerptOf(version: StoredVersion, { start, end }: Span): Excerpt {
  const { document, number, content } = version;
  return {
    documentId: document.id,
    title: document.title,
    versionNumber: number,
    excerpt: content.text.slice(start, end),
    start,
    end,
    pages: [],
  };
}

/** A question with its answer is found by both, but only the answer is quoted, and no fence of its code. */
export function answerPassages({ question, text }: Content, passage: RegExp): Passage[] {
  const heading = question ?? '';
  return [...text.matchAll(passage)]
    .filter(({ 0: line, index }) => index >= heading.length && !/^```[\w+#-]*$/.test(line))
    .map(({ 0: { length }, index }) => ({ heading, start: index, end: index + length }));
}

function candidatesIn(version: StoredVersion): Candidate[] {
  const { content } = version;
  const isFile = content.question === null;
  const passages = isFile ? passagesIn(content.text) : answerPassages(content, ANSWER_PASSAGE);
  return passages.map((passage) => ({
    version,
    passage,
    heading: withWordsApart(inPlainWords(passage.heading)),
    text: withWordsApart(content.text.slice(passage.start, passage.end).toLowerCase()),
  }));
}

/** How much each passage has in common with a clause of the question; 0 where that may be chance. */
function pointsFor(clause: string, candidates: readonly Candidate[]): number[] {
  const terms = termsOf(clause);
  const points = candidates.map(() => 0);
  let telling = 0;
  for (const term of terms) {
    const found = candidates.map(({ heading, text }) =>
      heading.includes(term) ? HEADING_POINTS : Number(text.includes(term)),
    );
    const weight = rarity(found.filter(Boolean).length, candidates.length);
    if (weight > 0) telling++;
    for (const [at, value] of found.entries()) points[at] = (points[at] ?? 0) + value * weight;
  }

  const isChinese = /\p{Script=Han}/u.test(clause);
  // Without the "Kafka" that is asked about, a passage speaks of something else.
  const names = isChinese ? terms.filter((term) => /[a-z]/.test(term)) : [];
  // What happens comes last in Chinese: "团队里有人不干活" isn't about the team's size.
  const [last = ''] = isChinese ? terms.slice(-1) : [];
  // What is typed or marked alone, such as "限流", needs only to stand there.
  const whole = withWordsApart(clause.trim().toLowerCase());
  return candidates.map(({ heading, text }, at) => {
    const sum = points[at] ?? 0;
    const holds = (term: string) => heading.includes(term) || text.includes(term);
    const isHalf = sum > 1 && sum >= telling / 2 && holds(last);
    const isClose = names.every(holds) && (isHalf || sum >= ENOUGH_POINTS);
    return isClose || text.includes(whole) ? sum : 0;
  });
}

/** From 1 for what a single passage holds to 0 for what most of them do: that singles out none. */
function rarity(holders: number, all: number): number {
  if (all === 1) return 1;
  return holders > all / 2 ? 0 : Math.log(all / Math.max(holders, 1)) / Math.log(all);
}

/** A word is found by its beginning: "vue" in "vue3", and "ai" not in "email". */
const withWordsApart = (text: string): string => text.replace(/[a-z0-9+#]+/g, ' $&');

/** Words; of Chinese, which doesn't mark them, every two characters that stand side by side. */
function termsOf(clause: string): string[] {
  const plain = inPlainWords(clause).replace(QUESTION_WORDS, ' ').replace(COMMON_WORDS, ' ');
  const terms = withWordsApart(plain).matchAll(/ [a-z0-9+#]{2,}|(?=(\p{Script=Han}{2}))/gu);
  return [...new Set([...terms].map(([word, twoCharacters]) => twoCharacters ?? word))];
}
