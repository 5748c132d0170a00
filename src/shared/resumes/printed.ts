import { fieldsOf } from '#shared/base/is-record';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { type OutlineEntry, type ResumeOutline, resumeOutline } from './outline';
import { RESUME_PDF_AI_NOTICE, RESUME_PDF_GENERATOR } from './pdf-file';

const LISTS = ['education', 'experience', 'projects', 'skills'];

const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/**
 * On newer Macs a printed file may lack what is written in PingFang. Every Mac has Hiragino, too. The last
 * name is that of Linux, which otherwise looks for each character by itself, and finds some in another weight.
 */
const FONTS =
  '"Hiragino Sans GB", "PingFang SC", "Microsoft YaHei", "Noto Sans SC", "Noto Sans CJK SC", sans-serif';

const STYLE = `
@page {
  size: A4;
  margin: 16mm 18mm;
  @bottom-left {
    content: "${RESUME_PDF_AI_NOTICE.replace(/["\\]/g, '\\$&')}";
    color: #7a808c;
    font: 9pt ${FONTS};
  }
}
body { margin: 0; color: #22262f; font: 10.5pt/1.6 ${FONTS}; overflow-wrap: anywhere; }
h1, h2, strong { color: #14171d; }
h1 { margin: 0; font-size: 20pt; line-height: 1.4; }
h2 {
  margin: 16pt 0 7pt;
  padding-bottom: 2pt;
  border-bottom: 0.75pt solid #c9cdd6;
  font-size: 12pt;
  break-after: avoid;
}
p { margin: 0; orphans: 3; widows: 3; }
.contact, .period { color: #5b616e; }
.entry + .entry { margin-top: 8pt; }
.row { display: flex; gap: 12pt; align-items: baseline; justify-content: space-between; }
.period { font-size: 9.5pt; white-space: nowrap; }
.bullet { display: flex; margin-top: 1pt; }
.bullet > :first-child { white-space: pre; }
.whole { break-inside: avoid; }
.joined { break-before: avoid; }
`;

function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (sign) => ENTITIES[sign] ?? sign);
}

/** The document for the printer. Fails where a whole section would be missing from it unnoticed. */
export function buildResumeHtml(parsedData: unknown, title: string): string {
  const broken = LISTS.find((name) => !Array.isArray(fieldsOf(parsedData)[name] || []));
  if (broken) throw new TypeError(`${broken} is no list`);

  const outline = resumeOutline(parsedData);
  const generator = escapeHtml(RESUME_PDF_GENERATOR);
  const body = [
    `<h1>${escapeHtml(outline.name || t('jobs.tailor.pdfFileName'))}</h1>`,
    outline.contact && `<p class="contact">${escapeHtml(outline.contact)}</p>`,
    ...sections(
      outline,
      entryHtml,
      (skills) => `<p class="${wholeIfShort(skills)}">${escapeHtml(skills)}</p>`,
    ).map(({ heading, content }) => `<h2>${escapeHtml(heading)}</h2>${content.join('')}`),
  ];
  return `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="UTF-8">
<title>${escapeHtml(title)}</title>
<meta name="generator" content="${generator}">
<meta name="keywords" content="${generator}">
<style>${STYLE}</style>
</head>
<body>${body.join('')}</body>
</html>`;
}

/** What the paper says, for the clipboard. */
export function resumePdfPlainText(parsedData: unknown): string {
  const outline = resumeOutline(parsedData);
  const blocks = sections(outline, entryText, (skills) => skills).map(({ heading, content }) =>
    [heading, ...content].join('\n'),
  );
  return joinPresent([joinPresent([outline.name, outline.contact], '\n'), ...blocks], '\n\n');
}

/** The sections that have content, in their order. */
function sections(
  { education, experience, projects, skills }: ResumeOutline,
  writeEntry: (entry: OutlineEntry) => string,
  writeSkills: (skills: string) => string,
): { heading: string; content: string[] }[] {
  const sentences = { heading: '', period: '', bullets: skills };
  return [
    { heading: t('jobs.resume.education'), content: education.map(writeEntry) },
    { heading: t('jobs.tailor.sectionExperienceFull'), content: experience.map(writeEntry) },
    { heading: t('jobs.resume.projects'), content: projects.map(writeEntry) },
    {
      heading: t('jobs.tailor.sectionSkills'),
      content: skills.length > 1 ? [writeEntry(sentences)] : skills.map(writeSkills),
    },
  ].filter(({ content }) => content.length > 0);
}

/** Where an entry breaks, three lines of it stay on each side, the heading among them. */
function entryHtml({ heading, period, bullets }: OutlineEntry): string {
  const row = `<strong>${escapeHtml(heading)}</strong><span class="period">${escapeHtml(period)}</span>`;
  const lines = bullets.map((line, at) => {
    const isNearAnEnd =
      (at < 2 && linesOf(bullets.slice(0, at)) < 2) || linesOf(bullets.slice(at, at + 3)) < 3;
    const kind = `bullet ${wholeIfShort(line)} ${isNearAnEnd ? 'joined' : ''}`;
    return `<p class="${kind}"><span>· </span><span>${escapeHtml(line)}</span></p>`;
  });
  return `<div class="entry"><p class="row">${row}</p>${lines.join('')}</div>`;
}

/**
 * Up to five lines of a text stay together by a rule of their own: where three of them fit, a browser
 * leaves the last one alone on the next page, whatever it is told about widows.
 */
function wholeIfShort(text: string): string {
  return linesOf([text]) < 6 ? 'whole' : '';
}

/** About how many they take on the paper, which has room for 46 Chinese characters or 92 letters. */
function linesOf(texts: string[]): number {
  const heights = texts.map((text) => Math.ceil(text.replace(/\P{ASCII}/gu, '  ').length / 92));
  return heights.reduce((sum, height) => sum + height, 0);
}

function entryText({ heading, period, bullets }: OutlineEntry): string {
  const lines = bullets.map((line) => `· ${line}`);
  return joinPresent([joinPresent([heading, period], '  '), ...lines], '\n');
}
