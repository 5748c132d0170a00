/*
 * Starts interviews from the home page and from the form, and checks what the form sends and what
 * it says when something is missing. The first test uses keys alone, the second a mouse and an
 * input method, the third takes the microphones away. The server and the sound are set up before
 * the step that meets them, since the page asks as soon as it gets there. Success is read from the
 * body of the request that creates the interview, and from the windows.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { INTERVIEW_JD_UI_MAX } from '#shared/jobs/prefill';
import { SEED_RESUMES } from '../stand-ins/server/areas/resumes-seed';
import { newCue } from '../stand-ins/server/steering';
import { accessibilityFaults } from './accessibility';
import { fillLaunchForm } from './in-interview';
import { compose } from './page-verbs';
import { startQuorvel } from './quorvel';
import { stretchTimeLimits } from './time-limits';

const MICROPHONES = ['built-in-microphone', 'headset-microphone'];

/**
 * Looks before each press, so an element that already has the focus costs none. The bound turns a
 * target that can't be reached into an error, where Tab would otherwise go round forever.
 */
async function tabTo(page: Page, target: Locator): Promise<void> {
  await target.waitFor();
  for (let presses = 0; presses < 60; presses++) {
    if (await target.evaluate((element) => element === document.activeElement)) return;
    await page.keyboard.press('Tab');
  }
  throw new Error(`Tab doesn't reach ${target}`);
}

test('from home into the interview, by keyboard alone', async () => {
  const quorvel = await startQuorvel();
  // The one suggestion begins with what will be typed and goes on after it. Were it taken by
  // mistake, the position sent at the end would show it.
  const longer = { positions: ['前端工程师（平台）'], companies: [], recentConfigs: [] };
  quorvel.server.steer.always('GET /interviews/suggestions').answer(longer);
  // With a round ahead, home would fill in the form.
  quorvel.server.areas.jobs.offer({ schedule: { visible: false } });
  const page = await quorvel.signIn();
  const { keyboard } = page;
  await stretchTimeLimits(page);
  // An interview without chosen knowledge needs nothing of the service for it.
  quorvel.server.steer.always('GET /knowledge/interviews/{id}/recovery-scope').refuse(500);
  // All that the self-check can hear is its own tone.
  await quorvel.shell.ask('steerSound', 'play', {});
  await tabTo(page, page.getByRole('button', { name: /^(开始面试|去配置)/ }).first());
  await keyboard.press('Enter');

  await page.getByText('还没选简历').waitFor();
  await tabTo(page, page.getByRole('combobox', { name: '选择简历' }));
  await keyboard.press('ArrowDown');
  // The list is filled a little later than it is opened, and Enter before that would choose
  // nothing.
  await page
    .getByRole('option', { name: /前端开发/ })
    .first()
    .waitFor();
  await keyboard.press('Enter');
  await tabTo(page, page.getByRole('combobox', { name: '面试岗位' }));
  await keyboard.type('前端工程师');
  const suggestion = page.getByRole('option', { name: '前端工程师（平台）' });
  await suggestion.waitFor();
  // Enter closes the list and keeps the typed words. The arrow and the Tab after it mustn't take
  // the suggestion either, so the interview is made for 前端工程师 without the addition.
  await keyboard.press('Enter');
  await suggestion.waitFor({ state: 'hidden' });
  await keyboard.press('ArrowDown');
  await tabTo(page, page.getByRole('radio', { name: '技术一面' }));
  await keyboard.press('Space');
  // A disabled button doesn't match, so `tabTo` first waits until the form is ready to start.
  await tabTo(page, page.getByRole('button', { name: '开始面试 ▶', disabled: false }));
  await keyboard.press('Enter');
  await keyboard.press('Enter');

  await (await quorvel.floatingWindow()).getByRole('timer').waitFor();
  expect((await quorvel.windowOf(page)).visible).toBe(false);
  const created = quorvel.server.log.filter(({ request }) => request === 'POST /interviews');
  // Exactly one interview, although Enter was pressed twice. The comparison is strict, so a field
  // that nobody filled in, such as a job description, must be absent; category, depth and tone
  // weren't set by this test.
  expect(created.map(({ body }) => body)).toEqual([
    {
      resumeId: SEED_RESUMES[0]?.id,
      position: '前端工程师',
      positionCategory: 'tech',
      round: '技术一面',
      answerDepth: 'senior',
      answerTone: 'professional',
    },
  ]);
});

test('what mouse and input method leave on the form is what the interview is made with', async () => {
  const quorvel = await startQuorvel();
  const { server, shell } = quorvel;
  const page = await quorvel.signIn({ at: '/interview-config' });
  await stretchTimeLimits(page);
  await shell.ask('steerSound', 'play', {});
  await fillLaunchForm(page);

  const description = page.getByRole('textbox', { name: '岗位描述' });
  // Two characters short of the limit, which is just the room that 前端 needs.
  const almostFull = '。'.repeat(INTERVIEW_JD_UI_MAX - '前端'.length);
  await description.fill(almostFull);
  await description.press('Control+Home');
  // The spelling has eight letters and only two places are free, so a limit that was applied
  // before the word is finished would spoil it. The caret is at the very start, hence the order of
  // the text expected below.
  await compose(page, 'qianduan', '前端');
  const hiring = page.getByRole('radiogroup', { name: '面试类型' });
  await hiring.getByText('校招').click();
  await page.getByText('在校生').first().waitFor();
  // One step back from the choice of 校招 must lead to the description, so the student fields that
  // appeared mustn't have moved the focus.
  await page.keyboard.press('Shift+Tab');
  expect(await description.evaluate((field) => field === document.activeElement)).toBe(true);

  // Who reaches for the button while it still waits presses where it stood.
  const start = page.getByRole('button', { name: '开始面试 ▶' });
  // The check of the server is held open until the cue is given, so the waiting state lasts as
  // long as the measurement needs. It is set before the click that starts the check.
  const checked = newCue();
  server.steer.always('GET /system/health').until(checked).work();
  await page.getByRole('button', { name: '重新检测' }).click();
  const reason = page.getByText('正在检测服务器和账号');
  await reason.waitFor();
  const placeWhileWaiting = await start.boundingBox();
  checked.give();
  await reason.waitFor({ state: 'hidden' });
  // Equal boxes mean that the button neither moved nor changed its size when the reason went away.
  expect(await start.boundingBox()).toEqual(placeWhileWaiting);

  // The refused request is in the log with its body, so the form can be checked without an
  // interview being started.
  server.steer.next('POST /interviews').refuse(503);
  await start.click();
  await page.getByRole('button', { name: '重新开始' }).waitFor();
  expect(server.log.find(({ request }) => request === 'POST /interviews')?.body).toMatchObject({
    jdContent: `前端${almostFull}`,
    answerDepth: expect.stringMatching(/^student-/),
  });
});

test('a missing microphone is explained before the start, and found once it is plugged in', async () => {
  // On macOS no note tells whether the level moves.
  const quorvel = await startQuorvel({ platform: 'win32' });
  // Both are gone before the sign-in, so the form never sees one of them present.
  for (const uid of MICROPHONES) await quorvel.shell.ask('steerSound', 'unplug', uid);
  const page = await quorvel.signIn({ at: '/interview-config' });
  await stretchTimeLimits(page);
  await fillLaunchForm(page);
  await page.getByRole('button', { name: '开始面试 ▶' }).click();

  const dialog = page.getByRole('dialog', { name: '开始前核对一下' });
  await dialog.getByText('麦克风打不开').waitFor();
  expect(await accessibilityFaults(page, 'self-check')).toEqual([]);

  // Just one comes back, and the form has to name that one as the default after the check is
  // repeated.
  await quorvel.shell.ask('steerSound', 'plugIn', 'headset-microphone');
  await dialog.getByRole('button', { name: '重新检测' }).first().click();
  await dialog.getByRole('button', { name: '开始面试' }).waitFor();
  // Leaves the dialog without starting, to show that the form behind it has learnt of the
  // microphone too.
  await page.keyboard.press('Escape');
  await page.getByText('默认 · 蓝牙耳机麦克风').waitFor();
  await page.getByText('音量条在动').waitFor();

  await page.getByRole('button', { name: /^麦克风，/ }).click();
  await page.getByRole('dialog', { name: '隐私与权限' }).waitFor();
  expect(await accessibilityFaults(page, 'privacy panel')).toEqual([]);
});
