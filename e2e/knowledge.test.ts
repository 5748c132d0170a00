/*
 * Follows a document from its upload into a knowledge base to its quotation in a live answer, and
 * checks that a file changed after it was chosen is refused. The long test depends on its order:
 * the document must be processed before it can be marked, the base ticked before the launch, and
 * the question played after the floating page has its timer. Most of the way is done by keyboard,
 * so the place of the focus is checked before keys are sent. Processing takes no real time,
 * because the server's clock is moved instead.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { INTERVIEW } from '../stand-ins/capture/interview';
import { INTERVIEW_FILES } from '../stand-ins/capture/recording';
import { PROCESSED_MS } from '../stand-ins/server/areas/knowledge/records';
import { accessibilityFaults } from './accessibility';
import { launchFromForm } from './in-interview';
import { startQuorvel } from './quorvel';
import { bePatientWithFloatingPage } from './time-limits';

const BASE = '后端面试准备';
const HEADING = '大促复盘';
const PASSAGE = '订单量突然涨了十倍那晚，我把库存扣减改成了预占加异步确认。';
/**
 * The passage stands on the second line and the breaks are of two characters, which matters for
 * the selection by keys further down.
 */
const NOTES = `${HEADING}\r\n${PASSAGE}\r\n团队后来又补了压测和值班手册。`;

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Both conditions go into one locator, so it waits for the focus to arrive instead of looking
 * once.
 */
const hasFocus = (page: Page, name: string) =>
  button(page, name).and(page.locator(':focus')).waitFor();

test('what is put into an empty base is quoted, with its source, in the answer to a spoken question', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const page = await quorvel.signIn();
  const { keyboard } = page;
  await page.getByRole('navigation').getByText('我的知识库').click();
  await button(page, '新建知识库').click();
  const name = page.getByLabel('知识库名称');
  // Keys go to whatever has the focus, so typing any sooner could lose the first characters.
  await name.and(page.locator(':focus')).waitFor();
  await keyboard.type(BASE);
  expect(await name.inputValue()).toBe(BASE);
  // Escape on a form that has been filled in asks first. The focus is on the button for going on,
  // so Enter returns to the form with the name still in it.
  await keyboard.press('Escape');
  await hasFocus(page, '继续编辑');
  await keyboard.press('Enter');
  await button(page, '创建知识库').click();
  await page.getByText('添加问答或上传资料，开始准备面试').waitFor();

  await button(page, '上传资料').click();
  await page.getByLabel('选择文件').setInputFiles({
    name: '大促复盘.md',
    mimeType: 'text/markdown',
    buffer: Buffer.from(NOTES),
  });
  await page.getByLabel(/我有权使用/).check();
  expect(await accessibilityFaults(page, 'upload')).toEqual([]);
  await button(page, '保存并处理').click();
  await button(page, '大促复盘.md').waitFor();
  // The time has to pass before the click on refresh, which is when the page hears that the
  // document is ready.
  quorvel.server.steer.passTime(PROCESSED_MS);
  await button(page, '刷新知识库').click();
  await page.getByRole('cell', { name: '可用' }).waitFor();

  await button(page, '查看').click();
  await button(page, '标记一段我的经历').click();
  await page.getByRole('textbox', { name: '选择要标记的段落' }).focus();
  // The line's end is two units, and one step.
  for (const _ of `${HEADING}\n`) await keyboard.press('ArrowRight');
  // The caret is now behind the heading: four characters and a break took 5 presses. Another 29
  // with Shift select the passage, and the page has to count 29 as well.
  for (const _ of PASSAGE) await keyboard.press('Shift+ArrowRight');
  await page.getByText(`已选 ${PASSAGE.length} 字`).waitFor();
  await button(page, '填写经历信息').click();
  await page.getByLabel('项目或公司').fill('订单系统');
  await page.getByLabel('你的角色').fill('负责人');
  await page.getByLabel('开始日期').fill('2024-03-01');
  await keyboard.press('Enter');
  await page.getByLabel('目前仍在参与').check();
  await page.getByLabel(/我确认这段内容/).check();
  await button(page, '标记为我的经历').click();
  await page.getByRole('blockquote').getByText(PASSAGE, { exact: true }).waitFor();
  // The button that was pressed belongs to a finished step, so the focus has to move on to one
  // that is still of use. After Escape it returns to the button that opened the drawer.
  await hasFocus(page, '刷新经历标记');
  expect(await accessibilityFaults(page, 'drawer')).toEqual([]);
  await keyboard.press('Escape');
  await hasFocus(page, '查看');

  await quorvel.shell.ask('steerSound', 'play', {});
  // A question that is taken from a partial is asked again when the provider lags behind.
  quorvel.server.areas.recognition.tune({ turn: { earlySilenceMs: 5000 } });
  await button(page, '配置面试').click();
  await page.getByRole('checkbox', { name: BASE }).check();
  await bePatientWithFloatingPage(quorvel.shell);
  await launchFromForm(page);
  const floating = await quorvel.floatingWindow();
  await floating.getByRole('timer').waitFor();
  // One question alone: the next would take its answer out of sight.
  const only = INTERVIEW.find(({ text }) => text.includes('涨了十倍'));
  // If the question weren't found, the spread would add nothing and the recordings would be played
  // in full.
  await quorvel.shell.ask('steerSound', 'play', { ...INTERVIEW_FILES, ...(only && { only }) });
  await floating.getByRole('button', { name: '资料原文 · 1 条' }).first().click();
  // The passage and the name of the file have to be in the same quotation, not just somewhere on
  // the page.
  await floating
    .getByRole('blockquote')
    .filter({ hasText: PASSAGE })
    .getByText('大促复盘.md')
    .waitFor();
});

/** Unlike `setInputFiles` it leaves the file on the disk, where somebody may go on writing it. */
async function chooseFile(page: Page, path: string): Promise<void> {
  // The input is found over the DevTools protocol, and its object id is what the path is then
  // handed to.
  const browser = await page.context().newCDPSession(page);
  const expression = 'document.querySelector("input[type=file]")';
  const { result } = await browser.send('Runtime.evaluate', { expression });
  await browser.send('DOM.setFileInputFiles', { files: [path], objectId: result.objectId ?? '' });
  await browser.detach();
}

test('a document that was saved again after it had been chosen has to be chosen anew', async () => {
  const quorvel = await startQuorvel();
  const page = await quorvel.signIn();
  await page.getByRole('navigation').getByText('我的知识库').click();
  await button(page, '上传资料').click();
  const notes = join(quorvel.userData, '大促复盘.md');
  writeFileSync(notes, HEADING);
  await chooseFile(page, notes);
  await page.getByLabel(/我有权使用/).check();
  // Written after the choice and before the upload, with a longer text, so the file on the disk is
  // no longer the one that was chosen.
  writeFileSync(notes, NOTES);
  await button(page, '保存并处理').click();
  await page.getByText('文件选好后有变化，或已移动、删除，请重新选择文件。').waitFor();
  // The right to use the file was confirmed once and isn't ticked again: choosing anew must be
  // enough to save it.
  await chooseFile(page, notes);
  await button(page, '保存并处理').click();
  await button(page, '大促复盘.md').waitFor();
});
