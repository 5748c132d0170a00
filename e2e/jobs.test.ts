/*
 * Exercises the job board and the export of a résumé through the real pages, with a page and an
 * application handed in by the fixture. The board tests open the board themselves and then go on
 * by what becomes visible, so a wait for a text is often what keeps two steps in order. What was
 * saved is read from the bodies in the server's log. The last test bypasses the pages, asks the
 * core for a PDF and takes the written file apart.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PDFDict, PDFDocument, PDFHexString, PDFName } from 'pdf-lib';
import type { Page } from 'playwright-core';
import { extractText } from 'unpdf';
import { expect } from 'vitest';
import { accessibilityFaults } from './accessibility';
import { askCore } from './ask-core';
import { test } from './fixture';
import { goTo } from './page-verbs';

const ADVERTISEMENT = `岗位：前端工程师
轻舟科技 · 北京
任职要求：
1. 3 年以上经验，熟悉 React 和性能优化；
2. 有微前端落地经验优先。`;

/**
 * `exact` matters for plain strings, where '识别' would otherwise also match '截图识别'. Playwright
 * ignores it for a regular expression.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true });

async function openBoard(page: Page): Promise<void> {
  await goTo(page, '/jobs');
  await page.getByText('看板', { exact: true }).click();
}

test('a pasted job gets its own résumé, which is taken into an interview', async ({
  page,
  quorvel,
}) => {
  await openBoard(page);
  await button(page, '添加岗位').click();
  await page.getByRole('textbox', { name: '岗位描述' }).fill(ADVERTISEMENT);
  await button(page, '识别').click();
  await page.getByLabel('截止日期').click();
  // Words that aren't recognised as a date must keep the job from being saved, with the form still
  // open for a correction.
  await page.keyboard.type('下周五');
  await button(page, '保存到想投').click();
  await page.getByText('没认出截止日期，请改一下或清空').waitFor();
  // Three clicks select the whole text, so the new date replaces the old words instead of being
  // added to them.
  await page.getByLabel('截止日期').click({ clickCount: 3 });
  await page.keyboard.type('2027-1-5');
  await button(page, '保存到想投').click();
  await page.getByRole('dialog').getByText('林知夏-前端开发-2026.pdf').waitFor();
  // `find` gives the first request of its kind, so a job saved with the unreadable date would be
  // caught here. The typed 2027-1-5 has to arrive with its zeros, as 2027-01-05.
  const added = quorvel.server.log.find(({ request }) => request === 'POST /job-targets');
  expect(added?.body).toMatchObject({ deadline: '2027-01-05' });
  await button(page, '开始分析').click();
  await button(page, '按这个岗位定制').click();
  await page.getByRole('tabpanel', { name: '定制简历' }).getByRole('button').click();
  await button(page, '生成').click();

  await button(page, '采用').nth(1).click();
  expect(await accessibilityFaults(page, 'tailoring')).toEqual([]);
  await button(page, '【请填写真实数字】').click();
  await page.keyboard.type('12');
  await button(page, '定稿').click();
  await button(page, '去面试准备').click();
  await page.getByText(/^面试简历：.*（定制版）$/).waitFor();
  await page.getByRole('dialog').getByRole('button', { name: '开始面试' }).click();

  await page.getByText('已带入：岗位、公司、岗位描述、定制版简历；下面都可以再改').waitFor();
});

test('what is typed in a tailored line outlasts the next click, and is saved with the rest', async ({
  page,
  quorvel,
}) => {
  await openBoard(page);
  await button(page, /云杉智造/).click();
  await page.getByRole('tab', { name: '定制简历' }).click();
  await button(page, '按这个岗位定制').click();
  await button(page, '生成').click();

  // The buttons are counted from 0, one to a line, and keep their places after a click: `nth(1)`,
  // `nth(2)` and `nth(3)` here are `lines[1]`, `lines[2]` and `lines[3]` in the saved body.
  await button(page, '采用').nth(1).click();
  await button(page, '【请填写真实数字】').click();
  await page.keyboard.type('12');
  // No key confirms the 12. The click on another line takes the focus away, and the number has to
  // survive that. The same goes for the words typed before the click on 定稿.
  await button(page, '采用').nth(2).click();
  await button(page, '手动改').nth(3).click();
  await page.keyboard.type('，零差错');
  await button(page, '定稿').click();

  await page.getByText(/供 12 个项目使用。$/).waitFor();
  await page.getByText(/，零差错$/).waitFor();
  const save = quorvel.server.log.find(({ request }) => request.startsWith('PUT /job-targets'));
  // The first and the last line were never touched and stay pending. The second was accepted too,
  // yet what counts for it is the text with the number filled in.
  expect(save?.body).toMatchObject({
    lines: [
      { state: 'PENDING' },
      { edited: expect.stringMatching(/供 12 个项目使用。$/) },
      { state: 'ACCEPTED' },
      { edited: expect.stringMatching(/，零差错$/) },
      { state: 'PENDING' },
    ],
  });
});

test('a card is moved by the pointer and by the keyboard', async ({ page, quorvel }) => {
  await quorvel.resize(page, 1200, 800);
  await openBoard(page);
  const column = (name: string) => page.getByRole('region', { name, exact: true });
  // Looked up inside one column, so finding the card also proves where it is. The locator is
  // evaluated anew at each use and follows the card after a move.
  const cardIn = (name: string) => column(name).getByRole('button', { name: /鹿溪文化/ });

  // The refusal is for one request. The second drag starts from 想投 again, so it also shows that
  // the card went back after the failure.
  quorvel.server.steer.next('PATCH /job-targets/{id}').refuse(500);
  await cardIn('想投').dragTo(column('笔试'));
  await page.getByText('状态没改成功，请检查网络后再试').waitFor();
  await cardIn('想投').dragTo(column('笔试'));
  // The card is there before the server has agreed, and the drawer asks the server.
  await quorvel.until('the move saved', async () =>
    quorvel.server.log.some(({ request, status }) => request.startsWith('PATCH') && status === 200),
  );
  await cardIn('笔试').press('Enter');

  await page.getByRole('combobox', { name: '状态' }).press('Enter');
  // The arrow moves on from the active option, so the current state has to be active first. One
  // step down from 笔试 is 面试中.
  await page.locator('.ant-select-item-option-active', { hasText: '笔试' }).waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await cardIn('面试中').waitFor();
  // While the list is open, Escape could be taken by it instead of the drawer.
  await page.getByRole('option', { name: '面试中' }).waitFor({ state: 'hidden' });
  await page.keyboard.press('Escape');
  // After the drawer closes, the focus must be on the card in its new column, so that the keyboard
  // can go on from there.
  await cardIn('面试中').and(page.locator(':focus')).waitFor();
});

test('a picture of a job is read, and so is an uploaded résumé', async ({ page, quorvel }) => {
  await openBoard(page);
  // A picture of the page itself serves as a real PNG, for the job and later for the résumé.
  const buffer = await page.screenshot();
  await button(page, '添加岗位').click();
  await page.getByText('截图识别').click();
  const picker = page.locator('input[type=file]');
  await picker.setInputFiles({ name: '岗位.png', mimeType: 'image/png', buffer });
  await button(page, '识别').click();
  expect(await page.getByRole('textbox', { name: '公司', exact: true }).inputValue()).toBe(
    '远山科技',
  );

  const file = join(quorvel.userData, '新简历.png');
  writeFileSync(file, buffer);
  await goTo(page, '/resume');
  // The answer is given before the click that opens the file dialog, as no page could operate that
  // dialog.
  await quorvel.shell.ask('answerDialog', [file]);
  await button(page, '上传简历').click();
  await button(page, '新简历.png').click();
  await page.getByRole('dialog').getByText('青禾网络 · 高级前端工程师').waitFor();
});

test('the PDF is A4, says on every page how it was made, fills each, and loses no figure', async ({
  page,
  quorvel,
}) => {
  // Forty entries of two lines each, with the years 2000 to 2039, make the text longer than one
  // page and give 80 lines to count.
  const deeds = Array.from({ length: 40 }, (_, at) => `1. 负责平台\n${2000 + at}年起带队`);
  const file = join(quorvel.userData, '简历.pdf');
  await quorvel.shell.ask('answerDialog', [file]);
  // In many fonts, these signs share their glyphs with others.
  const company = '3～5年2019–2023——前端／后端〈工程〉';
  const experience = [{ company, description: deeds.join('\n') }];
  // The tags are part of the name and must be printed as they are, not turned into bold type.
  const parsedData = { basic: { name: '<b>office</b>' }, experience };
  const request = { parsedData, title: '我的简历', fileName: '简历' };
  expect(await askCore(page, 'export:resume-pdf', request)).toEqual({ saved: true });

  const bytes = readFileSync(file);
  // By default, pdf-lib writes its own producer into a document on loading it, which would spoil
  // the check of the producer below.
  const pdf = await PDFDocument.load(bytes, { updateMetadata: false });
  // Extraction may put spaces and breaks where the layout has them, so all white space goes, and
  // the expected texts are written without any.
  const pages = (await extractText(new Uint8Array(bytes))).text.map((one) =>
    one.replace(/\s/g, ''),
  );
  expect(pages.length).toBeGreaterThan(1);
  for (const [at, sheet] of pdf.getPages().entries()) {
    // A4 is about 595.28 by 841.89 points, which is rounded to 595 by 842.
    expect([sheet.getWidth(), sheet.getHeight()].map(Math.round)).toEqual([595, 842]);
    expect(pages[at]).toContain('本简历由用户在AI辅助下生成');
    // The notice alone would leave a page nearly empty, so a line of the content is wanted on each
    // as well.
    expect(pages[at]).toContain('年起带队');
  }
  const text = pages.join('');
  expect(text).toContain('<b>office</b>');
  expect(text).toContain(company);
  // The typed "1." and the line without a number both have to come out behind a dot: 40 times two
  // is 80.
  expect(text.match(/·负责平台|·20\d\d年起带队/g)).toHaveLength(80);

  // The label is an entry of its own in the information dictionary, so it is looked up by name.
  // `lookup` throws if the value is of another type than the one given.
  const information = pdf.context.lookup(pdf.context.trailerInfo.Info, PDFDict);
  const label = information.lookup(PDFName.of('AIGC'), PDFHexString).decodeText();
  expect(JSON.parse(label)).toMatchObject({
    Label: '1',
    ProduceID: expect.stringMatching(/^.{36}$/),
  });
  expect(pdf.getTitle()).toBe('我的简历');
  expect(pdf.getProducer()).not.toContain('pdf-lib');
  // Whatever the export opened must be closed again, with just the main window left.
  expect(await quorvel.shell.ask('listWindows')).toHaveLength(1);
});
