/*
 * Checks how printed lines become paragraphs again, with pages made of plain numbers in place of a
 * PDF. `column` lays out texts with positions and widths, `whole` puts such lines on one page, and
 * the tests compare the paragraphs that come out or count them.
 */
import { expect, test } from 'vitest';
import { type PrintedLine, wholeLines } from './whole-lines';

const SIZE = 10;
const PAGE_WIDTH = 400;
/**
 * The right margin is taken to be as wide as this one, so a column here has room from 40 to 360.
 * `FULL` and one more character are 32 characters of 10 points, which fill these 320 points
 * exactly.
 */
const LEFT = 40;

/** Printed from the top down, each line where it begins. */
function column(left: number, texts: string[], gap = 16): PrintedLine[] {
  return texts.map((text, at) => {
    const letters = text.match(/[ -~]/g)?.length ?? 0;
    // Letters, digits and blanks count half: '仁和医院 护士长' is 10 * (8 - 1 + 0.5) = 75 points wide.
    const right = left + SIZE * (text.length - letters + letters / 2);
    return { text, left, start: left, right, y: 700 - at * gap, size: SIZE };
  });
}

const whole = (...lines: PrintedLine[]) => wholeLines([{ width: PAGE_WIDTH, lines }]);

/** As long as its column is wide. */
const FULL = '一二三四五六七八九十'.repeat(3).concat('甲');

test.each([
  ['points without marks', ['每周整理竞品新品', '输出周报'], ['每周整理竞品新品', '输出周报']],
  ['a long point', [`${FULL}乙`, '丙丁', '戊'], [`${FULL}乙丙丁`, '戊']],
  ['an entry below', [`${FULL}乙`, '2013/07-2019/04 万家超市 店长'], null],
  ['a fact below', [`${FULL}乙`, '现居：成都'], null],
  ['a point with its mark', [`${FULL}乙`, '2、丙丁'], null],
  ['the end of a sentence', [`${FULL}。`, '丙丁'], null],
  [
    'words',
    ['Interviewed many customers and turned all of their complaints', 'into a roadmap', 'Skills'],
    ['Interviewed many customers and turned all of their complaints into a roadmap', 'Skills'],
  ],
  [
    'names in a row',
    ['Handled wages, sick leave and contracts at four sites, Leeds,', 'Hull, York and Selby'],
    ['Handled wages, sick leave and contracts at four sites, Leeds, Hull, York and Selby'],
  ],
  [
    'an English name',
    ['Interviewed many customers and turned all of their complaints', 'Harbor Health'],
    null,
  ],
])('%s: a line goes on only where the next word had no room', (_, printed, expected) => {
  // Null stands for lines that come back as they were printed.
  expect(whole(...column(LEFT, printed))).toEqual(expected ?? printed);
});

test('each column has a width of its own, and ends where the next begins', () => {
  // Two lines end at 110 and the next column begins at 120. They fill 70 of 80 points, enough
  // where two lines end together, so the text goes on.
  const side = column(LEFT, ['静脉输液', '喜欢把复杂的事', '情做得很简单，', '也愿意听']);
  const main = column(120, ['负责心内科的排班和护理质控工作', '每月演练']);
  expect(whole(...side, ...main)).toEqual([
    '静脉输液',
    '喜欢把复杂的事情做得很简单，也愿意听',
    '负责心内科的排班和护理质控工作',
    '每月演练',
  ]);
});

test('a paragraph goes on below its first line, not below the label beside it', () => {
  const [first, ...others] = column(120, [
    '喜欢把复杂的事情做得很简单，也愿意听大家说一说想',
    '法',
  ]);
  // The label moves `left` to 40 but not `start`, which stays at 120, and the second line is
  // compared with `start`.
  expect(whole({ ...(first as PrintedLine), left: LEFT }, ...others)).toHaveLength(1);
});

test('a paragraph that stands further below is a new one', () => {
  // The other lines stand 16 apart, so a paragraph may go on up to 1.15 * 16 = 18.4 points below;
  // 24 is too far.
  const [first, second] = column(LEFT, [`${FULL}乙`, '丙丁'], 24);
  const others = column(LEFT, ['戊', '己'], 16).map((line) => ({ ...line, y: line.y - 100 }));
  expect(whole(...([first, second] as PrintedLine[]), ...others)).toHaveLength(4);
});

test('a paragraph goes on over the end of a page', () => {
  const pages = [`${FULL}乙`, '丙丁'].map((text) => ({
    width: PAGE_WIDTH,
    lines: column(LEFT, [text]),
  }));
  expect(wholeLines(pages)).toEqual([`${FULL}乙丙丁`]);
});

test('lists that a browser prints last stand below their headings', () => {
  const [job, duty, study] = column(LEFT, ['仁和医院 护士长', '排班和质控', '江州卫校 护理']);
  const [contact] = column(300, ['lin@example.com']);
  // `duty` comes last but stands higher than `study` in the same column, so it moves before it.
  // `contact` shares no width with the others and stays behind `study`.
  expect(whole(...([job, study, contact, duty] as PrintedLine[]))).toEqual([
    '仁和医院 护士长',
    '排班和质控',
    '江州卫校 护理',
    'lin@example.com',
  ]);
});
