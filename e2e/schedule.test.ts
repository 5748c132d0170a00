import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import ICAL from 'ical.js';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { ReminderSnapshot } from '#shared/schedule/reminder-snapshot';
import { SEALED_PREFIX } from '#shared/session/sealed-secret';
import { addDays, clockText, dayKey, MINUTE_MS, toLocalInput } from '#shared/time/local-time';
import { accessibilityFaults } from './accessibility';
import { askCore } from './ask-core';
import { endInterview, startInterview } from './in-interview';
import { goTo } from './page-verbs';
import { type Quorvel, startQuorvel } from './quorvel';

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true });
const cacheOf = ({ userData }: Quorvel) => join(userData, 'schedule-cache.bin');
const isCard = (address: string) => address.includes('#/reminder-card');

async function cardsOf({ shell }: Quorvel) {
  return (await shell.ask('listWindows')).filter(({ url }) => isCard(url));
}

/** As a person does it: with a click into the field, and key by key. */
async function retypeTime(page: Page, time: string): Promise<void> {
  await page.getByLabel('日期和时间').click();
  await page.keyboard.press('ControlOrMeta+A');
  await page.keyboard.type(time);
  await button(page, /^(仍然)?保存$/).click();
}

async function paste(page: Page, invitation: string): Promise<void> {
  await goTo(page, '/jobs');
  await page.getByText(/^即将到来/).waitFor();
  await button(page, '粘贴邀请识别').click();
  await page.getByLabel('邀请文字').fill(invitation);
  await button(page, '识别').click();
}

/** Books a round whose reminder a quarter of an hour ahead has just fallen due. */
async function bookSoon(page: Page, company: string): Promise<void> {
  await askCore(page, 'prefs:update', { reminders: { autoLaunchAsked: true } });
  await paste(page, `${company}邀请您参加二面 https://meeting.tencent.com/dm/abc`);
  // Typed, since no hour is doubted there, not even one of the night.
  await retypeTime(page, toLocalInput(Date.now() + 15 * MINUTE_MS).replace('T', ' '));
  await button(page, '改时间').waitFor();
}

/** What the core has on its disk, opened with the system's key. */
async function heldByCore(quorvel: Quorvel, page: Page) {
  const sealed = SEALED_PREFIX + readFileSync(cacheOf(quorvel)).toString('base64');
  const text = (await askCore(page, 'secret:open', sealed)) ?? '';
  return JSON.parse(text) as { snapshot: ReminderSnapshot; queued: string[] };
}

test('a pasted invitation becomes a round with reminders, and its time, typed anew, goes into the calendar', async () => {
  const quorvel = await startQuorvel();
  const page = await quorvel.signIn();
  const day = dayKey(addDays(Date.now(), 3));
  const invitation = `星河科技 邀请您参加腾讯会议
会议时间：${day.replaceAll('-', '/')} 14:00-15:00 (GMT+08:00)
#腾讯会议：518-306-274`;
  await paste(page, invitation);
  const marked = page.locator('.qv-field-head', { hasText: '已识别' }).locator('label');
  await expect
    .poll(() => marked.allInnerTexts())
    .toEqual('公司和岗位 公司 日期和时间 时长 时区 面试方式 会议平台 会议号'.split(' '));
  expect(await accessibilityFaults(page, 'the form')).toEqual([]);
  await page.getByLabel('岗位名称').fill('后端开发工程师');
  await button(page, '保存').click();
  await button(page, '先不用').click();
  await page.getByText('518306274').waitFor();

  const plannedOffsets = async () => {
    const { entries, plan } = (await heldByCore(quorvel, page)).snapshot;
    const id = entries.find(({ title }) => title.startsWith('星河科技'))?.id;
    return plan.filter(({ scheduleId }) => scheduleId === id).map(({ offsetMin }) => offsetMin);
  };
  await expect.poll(plannedOffsets).toEqual([1440, 60, 15]);
  expect(readFileSync(cacheOf(quorvel)).includes('星河科技')).toBe(false);

  await button(page, '改时间').click();
  await retypeTime(page, '明天 9:30');
  await page.getByText(/^没认出来/).waitFor();
  await retypeTime(page, `${day.replaceAll('-', '/')} 9：30`);
  const startAt = new Date(`${day}T09:30+08:00`);
  await page.getByText(` ${clockText(startAt)} – `).waitFor();

  const file = join(quorvel.userData, 'rounds.ics');
  await page.getByRole('dialog').getByRole('button', { name: '导出到日历' }).click();
  await button(page, '导出日历文件').click();
  await quorvel.until('the save dialog', async () => (await quorvel.shell.ask('listDialogs'))[0]);
  await quorvel.shell.ask('answerDialog', [file]);
  await page.getByText('已导出').waitFor();
  const events = ICAL.Component.fromString(readFileSync(file, 'utf8'))
    .getAllSubcomponents('vevent')
    .map((event) => new ICAL.Event(event));
  expect(events.map(({ summary, startDate }) => [summary, startDate.toString()])).toEqual([
    ['星河科技 · 后端开发工程师 · 一面', startAt.toISOString().replace('.000', '')],
  ]);
});

test('a due reminder is a card that leads into the interview, and a sign-out leaves none', async () => {
  const quorvel = await startQuorvel();
  const page = await quorvel.signIn();
  await bookSoon(page, '半夏科技');
  expect(await accessibilityFaults(page, 'the drawer')).toEqual([]);
  const card = await quorvel.windowAt(isCard);
  await card.getByText('半夏科技 · 前端架构师 · 二面').waitFor();
  await expect
    .poll(() => cardsOf(quorvel))
    .toMatchObject([{ visible: true, focused: false, bounds: { width: 368, height: 196 } }]);
  expect([
    await askCore(page, 'reminder:card-action', 'dismiss'),
    await askCore(card, 'reminder:clear'),
  ]).toEqual([{ ok: false }, { ok: false }]);
  const movedTo = toLocalInput(Date.now() + 25 * MINUTE_MS).replace('T', ' ');
  await button(page, '改时间').click();
  await retypeTime(page, movedTo);
  await card.getByText(`${movedTo.slice(-5)} –`).waitFor();
  // The page that it leads to may be open already, for something else.
  await goTo(page, '/interview-config');
  const company = page.getByRole('combobox', { name: '目标公司' });
  await company.fill('云杉智造');
  // The window is gone before the click is over.
  void button(card, '开始面试')
    .click()
    .catch(() => {});
  await page.getByText('已带入').waitFor();
  expect(await company.inputValue()).toBe('半夏科技');
  expect(await cardsOf(quorvel)).toEqual([]);

  quorvel.server.steer.always('GET /job-schedules').refuse(401, { errorCode: 'SESSION_REPLACED' });
  await goTo(page, '/jobs');
  await expect.poll(() => existsSync(cacheOf(quorvel))).toBe(false);
});

test('no reminder disturbs an interview; afterwards it is mentioned, and cards come again', async () => {
  const quorvel = await startQuorvel();
  const { main, floating } = await startInterview(quorvel);
  await bookSoon(main, '砚池地理');
  const queued = async () => (await heldByCore(quorvel, main)).queued;
  await expect.poll(queued).toHaveLength(1);
  expect(await cardsOf(quorvel)).toEqual([]);

  await endInterview(quorvel, floating);
  await main.getByText('刚才面试时有 1 条提醒').waitFor();
  expect(await cardsOf(quorvel)).toEqual([]);
  await button(main, '看').click();
  await main.getByRole('dialog', { name: '二面' }).getByText('砚池地理').waitFor();

  // Four fall due at once: the earliest gives way, and the latest lies lowest.
  const { snapshot } = await heldByCore(quorvel, main);
  const fireAt = new Date().toISOString();
  const entries = snapshot.entries.slice(1, 5);
  const plan = entries.map(({ id, startAt }) => ({
    scheduleId: id,
    startAt,
    fireAt,
    offsetMin: 1,
  }));
  await askCore(main, 'reminder:hand-over', { ...snapshot, plan });
  await expect.poll(() => cardsOf(quorvel)).toHaveLength(3);
  const corners = async () => (await cardsOf(quorvel)).map(({ bounds: { x, y } }) => [x, y]);
  expect(await corners()).toEqual([
    [1536, 416],
    [1536, 622],
    [1536, 828],
  ]);
  await quorvel.shell.ask('plugDisplay', { id: 2, x: 1920, y: 0, width: 1600, height: 900 });
  await quorvel.shell.ask('unplugDisplay', 1);
  expect(await corners()).toEqual([
    [3136, 236],
    [3136, 442],
    [3136, 648],
  ]);
  await (await quorvel.windowAt(isCard)).getByText(entries[1]?.title ?? '').waitFor();
});
