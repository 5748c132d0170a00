import { ASKING_BACK } from './wording';

export interface Span {
  readonly start: number;
  readonly end: number;
}

/** What notes say of one thing. The heading tells what that is, and isn't quoted. */
export interface Passage extends Span {
  readonly heading: string;
}

interface Section extends Passage {
  readonly lines: readonly Span[];
}

interface Line extends Span {
  readonly text: string;
  /** It stands at the top, or below an empty line. */
  readonly opensBlock: boolean;
}

/** A block of code is one, and a line that ends with a comma goes on in the next. */
const LINE = /^```[\s\S]*?^```|.+(?:(?<=[，、])\r?\n.+)*/gm;

/** So much is told in two minutes, and quoted as a whole. */
const SHORT_SECTION_CHARACTERS = 600;

/** A longer line speaks of several things. */
const LINE_CHARACTERS = 150;

const HEADING_CHARACTERS = 24;

/** "## 排班", "**排班**", "问：排班", and "3. 你平时怎么排班？", which may be answered in the same line. */
const MARKED_HEADING =
  /^(?:#+ .*|\*\*[^*]+\*\*[：:]?$|(?:Q|问|题目)[：:][^。！？?]{2,60}$|[^。！；;\n]{2,60}?[？?](?:\*\*)?)/;

/** "3. ", "二、" or "**Q：" says nothing of what is below. */
const HEADING_MARKS = /^(?:[#*\s]+|(?:Q|问|题目)[：:]|[\d一二三四五六七八九十]+[.、])+/;

/** An item of a list, "团队：白班 14 人", or what ends with a mark: it says something itself. */
const STATEMENT = /^[-•·*|`]|[：:|].|[，。；、…,.;]$/;

/** With another one beside it, it is a step. */
const NUMBERED = /^\d+[.、)）]/;

/** Behind a shorter line that is no item of a list, the next one goes on with it, and is no heading. */
const WHOLE = /.{25}|[。！？…]$|^[-•·*] /;

const ANSWER_MARK = /^(?:A|答|答案)[：:]\s*/;

/** It stands above each message of a chat: "林老师 20:14". */
const SENDER = /^\S{1,20} +(?:\d[\d/.年月日-]+ +)?\d{1,2}:\d{2}(?::\d{2})?$/;

const SENTENCE = /\S[^。！？]{0,298}[。！？]{0,9}/gu;

/** "期望：" or the first words, which tell what a line is about. */
const OPENING = /^(?:[^，。：:,.!]{1,24}[：:]|.{0,8}\w*)/;

/** Short sections, and the lines of long ones. Notes with one heading beside "反问" are a list of lines. */
export function passagesIn(text: string): Passage[] {
  const sections = sectionsIn(text);
  const hasHeadings = sections.filter(({ heading }) => !ASKING_BACK.test(heading)).length > 1;
  return sections.flatMap((section) => {
    if (hasHeadings && section.end - section.start <= SHORT_SECTION_CHARACTERS) return [section];
    const parts = section.lines.flatMap((line) => sentencesIn(text, line));
    return parts.map((part) => {
      const opening = OPENING.exec(text.slice(part.start, part.end))?.[0] ?? '';
      return { ...part, heading: hasHeadings ? `${section.heading} ${opening}` : opening };
    });
  });
}

export function sectionsIn(text: string): Section[] {
  const lines = linesIn(text);
  // Word files have no empty lines, also not below their title.
  const isDense = !lines.slice(1).some(({ opensBlock }) => opensBlock);
  const sections: { heading: string; lines: Span[] }[] = [];
  for (const [at, line] of lines.entries()) {
    const latest = sections.at(-1);
    const isOwnQuestion = isToAsk(latest?.heading ?? '', lines, at, isDense);
    const heading = isOwnQuestion ? '' : headingOf(lines, at, isDense);
    const subject = heading.replace(HEADING_MARKS, '');
    if (!latest || (heading && latest.lines.length > 0))
      sections.push({ heading: subject, lines: [] });
    // What stands above the first heading is the title of the whole.
    else if (heading) latest.heading = at === 1 ? subject : `${latest.heading} ${subject}`;

    const said = line.text.slice(heading.length).trimStart().replace(ANSWER_MARK, '');
    if (said) sections.at(-1)?.lines.push({ start: line.end - said.length, end: line.end });
  }
  return sections.flatMap(({ heading, lines }) => {
    const [first, last] = [lines[0], lines.at(-1)];
    return first && last ? [{ heading, lines, start: first.start, end: last.end }] : [];
  });
}

function linesIn(text: string): Line[] {
  const lines: Line[] = [];
  let opensBlock = true;
  let end = 0;
  for (const { 0: whole, index } of text.matchAll(LINE)) {
    const line = whole.trim();
    opensBlock ||= text.slice(end, index).split('\n').length > 2;
    end = index + whole.length;
    if (line && !SENDER.test(line)) {
      const start = index + whole.indexOf(line);
      lines.push({ text: line, start, end: start + line.length, opensBlock });
      opensBlock = false;
    } else opensBlock = true;
  }
  return lines;
}

/** Below "反问" stands what somebody wants to ask, and no answer to it. */
function isToAsk(heading: string, lines: readonly Line[], at: number, isDense: boolean): boolean {
  const { text = '' } = lines[at] ?? {};
  if (!ASKING_BACK.test(heading) || !/[？?]$/.test(text)) return false;
  if (/^[-•·*] /.test(text)) return true;
  // In a plain list of questions, "你有什么想问的？" has others below it, too.
  if (/[？?]/.test(heading)) return false;
  return at === lines.length - 1 || headingOf(lines, at + 1, isDense) !== '';
}

/** Empty for a line that is none. A short one is, at the top of a block, or above something longer. */
function headingOf(lines: readonly Line[], at: number, isDense: boolean): string {
  const [before, line, next] = [lines[at - 1], lines[at], lines[at + 1]];
  const { text = '', opensBlock } = line ?? {};
  if (ANSWER_MARK.test(text)) return '';
  const marked = MARKED_HEADING.exec(text)?.[0];
  if (marked) return marked;
  if (text.length > HEADING_CHARACTERS || STATEMENT.test(text) || !next) return '';
  if (!before || ASKING_BACK.test(text)) return text;
  if (MARKED_HEADING.test(next.text)) return '';
  const isBesideNumbered = NUMBERED.test(before.text) || NUMBERED.test(next.text);
  if (NUMBERED.test(text) && isBesideNumbered) return '';
  if (opensBlock && !next.opensBlock) return text;
  const isApart = opensBlock || WHOLE.test(before.text) || (isDense && at === 1);
  return isApart && /.{25}|[，。；]|^(?:[-•·*]|\d+[.、)）])/.test(next.text) ? text : '';
}

function sentencesIn(text: string, { start, end }: Span): Span[] {
  if (end - start <= LINE_CHARACTERS) return [{ start, end }];
  return [...text.slice(start, end).matchAll(SENTENCE)].map(({ 0: { length }, index }) => ({
    start: start + index,
    end: start + index + length,
  }));
}
