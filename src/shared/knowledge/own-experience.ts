import { type AnswerReference, parseQuoteLine } from '#shared/knowledge/answer-references';
import { stripCitationMarkers } from '#shared/knowledge/citation-markers';

/** So begins an answer that says only what the résumé and the confirmed facts say. */
const OWN_EXPERIENCE_MARKER = '【本人经历】';

const RESUME_HEADING = '简历记载：';
const CONFIRMED_HEADING = '已确认的资料摘录：';
const PENDING_HEADING_START = '待核对（';
const GROUNDED_SECTION_HEADING = /^(简历记载：|已确认的资料摘录：|待核对（[^）\n]*）：)\n/;

/** The server's wording speaks of the user; ours speaks to them. */
const FRIENDLY_MARKER = '【你的经历】';
const FRIENDLY_LEADS = new Map([
  [
    '以下内容直接摘自你的简历和已确认资料，未做扩写。',
    '以下内容原样来自你的简历和你标记过的经历，没有扩写。',
  ],
  [
    '当前简历和已确认资料中没有与这个问题相关的记载，无法代你回答。可以在知识库中确认相关经历，或补充简历后再试。',
    '简历和你标记过的经历里没有和这个问题相关的内容，无法代你回答。可以在知识库里标记相关经历，或补充简历后再试。',
  ],
]);

interface Section {
  kind: 'resume' | 'confirmed' | 'pending';
  heading: string;
  body: string;
}

export type ExperienceBlock =
  { kind: 'lead'; text: string } | { kind: 'plain'; text: string } | Section;

export const isOwnExperienceAnswer = (text: string) => text.startsWith(OWN_EXPERIENCE_MARKER);

/** The paragraphs of such an answer, with lead and headings in our wording. */
export function splitExperienceBlocks(text: string): ExperienceBlock[] {
  return text.split('\n\n').map((paragraph, index) => {
    if (index === 0 && isOwnExperienceAnswer(paragraph))
      return { kind: 'lead', text: friendlyLead(paragraph) };
    const section = sectionOf(paragraph);
    if (!section) return { kind: 'plain', text: paragraph };
    return { ...section, heading: friendlyHeading(section) };
  });
}

/** The same as running text; it takes a whole answer as well as its later paragraphs. */
export function friendlyOwnExperienceText(text: string): string {
  return splitExperienceBlocks(text)
    .map((block) => ('text' in block ? block.text : `${block.heading}\n${block.body}`))
    .join('\n\n');
}

/**
 * Parts an answer in the user's own words from the quotations that back it. Nothing for one that
 * only quotes, since nothing would be left to read, or whose quotations are damaged.
 */
export function splitExperienceCitations(
  body: string,
): { before: string; references: AnswerReference[]; after: string } | null {
  if (!isOwnExperienceAnswer(body)) return null;
  const paragraphs = body.split('\n\n');
  const first = paragraphs.findIndex((paragraph) => citationsOf(paragraph) !== undefined);
  if (first < 0) return null;
  if (!paragraphs.slice(1, first).some((each) => each.trim() && !sectionOf(each))) return null;

  const references: AnswerReference[] = [];
  const after: string[] = [];
  for (const paragraph of paragraphs.slice(first)) {
    const citations = citationsOf(paragraph);
    if (citations === null) return null;
    if (citations) references.push(...citations);
    else after.push(paragraph);
  }
  const before = stripCitationMarkers(paragraphs.slice(0, first).join('\n\n'));
  return { before, references, after: after.join('\n\n') };
}

/** While it streams: no markers in the prose, and no half of a heading that would be taken back. */
export function streamingAnswerBody(body: string): string {
  if (!isOwnExperienceAnswer(body)) return body;
  const paragraphs = body.split('\n\n');
  const first = paragraphs.findIndex(sectionOf);
  if (first < 0 && paragraphs.length > 1 && mayBecomeHeading(paragraphs.at(-1) ?? ''))
    paragraphs.pop();
  const sections = first < 0 ? [] : paragraphs.splice(first);
  return [stripCitationMarkers(paragraphs.join('\n\n')), ...sections].join('\n\n');
}

function mayBecomeHeading(text: string): boolean {
  const headings = [RESUME_HEADING, CONFIRMED_HEADING, PENDING_HEADING_START];
  return headings.some((each) => each.startsWith(text)) || /^待核对（[^）\n]*(）：?)?$/.test(text);
}

function sectionOf(paragraph: string): Section | undefined {
  const heading = GROUNDED_SECTION_HEADING.exec(paragraph)?.[1];
  if (!heading) return undefined;
  const body = paragraph.slice(heading.length + 1);
  if (heading === RESUME_HEADING) return { kind: 'resume', heading, body };
  return { kind: heading === CONFIRMED_HEADING ? 'confirmed' : 'pending', heading, body };
}

/** Nothing for a paragraph that is no list of quotations, and null for a damaged one. */
function citationsOf(paragraph: string): AnswerReference[] | null | undefined {
  const section = sectionOf(paragraph);
  return !section || section.kind === 'pending' ? undefined : parseCitationLines(section);
}

function parseCitationLines({ kind, body }: Section): AnswerReference[] | null {
  const references: AnswerReference[] = [];
  for (const line of body.split('\n')) {
    const last = references.at(-1);
    if (last && line.startsWith('  ')) {
      const more = line.trim();
      if (more && last.resume) last.quote += `\n${more}`;
      else if (more) last.meta = last.meta ? `${last.meta} · ${more}` : more;
      continue;
    }
    const reference = kind === 'resume' ? parseResumeLine(line) : parseQuoteLine(line);
    if (!reference) return null;
    references.push(reference);
  }
  return references;
}

function parseResumeLine(line: string): AnswerReference | undefined {
  const quote = line.startsWith('- ') ? line.slice(2) : '';
  return quote.trim() ? { label: '', quote, resume: true } : undefined;
}

function friendlyLead(paragraph: string): string {
  const lead = paragraph.slice(OWN_EXPERIENCE_MARKER.length);
  return FRIENDLY_MARKER + (FRIENDLY_LEADS.get(lead) ?? lead);
}

function friendlyHeading({ kind, heading }: Section): string {
  if (kind === 'pending') return heading.replace('待核对', '还需你核对');
  return kind === 'resume' ? '简历里写的：' : '你标记过的经历：';
}
