import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import type { PracticeAnswerRequest } from '#shared/practice/records';
import { PRACTICE_ANSWERS } from '../stand-ins/capture/practice';
import { LOGIN } from '../stand-ins/server/seed';
import { type RunningServer, startServer } from '../stand-ins/server/server';
import { newCue } from '../stand-ins/server/steering';
import { accessibilityFaults } from './accessibility';
import { askCore } from './ask-core';
import { type Quorvel, startQuorvel } from './quorvel';

const END = 'PUT /practice/sessions/{id}/end';

const TYPED =
  '我先量了时间花在哪里，因为六成都在等接口，所以把接口拆成了两段，上线后对比了一周，首屏快了一半。';

/** The core stays deaf for 200 ms after a question, in which its last sound dies away. */
const ECHO_MS = 250;

/** From the middle of a recorded answer. */
const UNTIL_ALL_IS_SAID_MS = 3500;

const INTERVIEW = {
  position: '前端工程师',
  company: '',
  round: '一面',
  answerDepth: 'standard',
  answerTone: 'natural',
};

/** Unlike a click, a key doesn't wait until its button can be pressed. */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true, disabled: false });
const phase = (page: Page, name: string) => page.locator(`[data-phase=${name}]`).waitFor();
/**
 * The paths hold an id, so requests are told apart by how they end. The leading P takes POST and
 * PUT, and leaves out a GET with the same ending.
 */
const sent = (server: RunningServer, ending: string) =>
  server.log.filter(({ request }) => request.startsWith('P') && request.endsWith(ending));

type Spoken = (typeof PRACTICE_ANSWERS)[number];

/** As many as a short practice has questions. */
const SPOKEN = PRACTICE_ANSWERS.slice(0, 3) as [Spoken, Spoken, Spoken];

/** Fills in a short practice, up to the start button. */
async function setUp(quorvel: Quorvel): Promise<Page> {
  const page = await quorvel.signIn({ at: '/practice' });
  await quorvel.shell.ask('steerSound', 'play', {});
  await page.getByRole('combobox', { name: '选择简历' }).click();
  await page.getByRole('option').first().click();
  await page.getByRole('textbox', { name: '面试岗位' }).fill('前端工程师');
  // Three questions, to match the three recordings in `SPOKEN`.
  await button(page, '3 题 · 约 10 分钟').click();
  return page;
}

/** Whoever reaches for the button while it still waits presses where it stood. */
async function startStaysInPlace(quorvel: Quorvel, page: Page): Promise<void> {
  // Not found through `button`, which overlooks a button that is disabled, as this one is while it
  // waits.
  const start = page.getByRole('button', { name: '开始练习' });
  const position = page.getByRole('textbox', { name: '面试岗位' });
  const reason = page.getByText('还没填面试岗位');
  // The higher window shows the whole form.
  for (const height of [1200, 800]) {
    await quorvel.resize(page, 1200, height);
    await position.fill('');
    await reason.waitFor();
    // Measured while the reason is on the page, and compared once it is gone: its coming and going
    // must not shift the button.
    const placeWhileWaiting = await start.boundingBox();
    await position.fill('前端工程师');
    await reason.waitFor({ state: 'hidden' });
    expect(await start.boundingBox()).toEqual(placeWhileWaiting);
  }
}

/** A double click whose first half has already brought the next question when the second half comes. */
async function doubleClickInto(page: Page, name: string, question: string): Promise<void> {
  // The mouse moves only here. Both presses land on this spot, whatever stands there by then.
  await button(page, name).hover();
  // A `clickCount` of 2 makes the second press the other half of a double click. The wait at the
  // end of each round lets the next question arrive between the halves.
  for (const clickCount of [1, 2]) {
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
    await page.getByRole('heading', { name: question }).waitFor();
  }
}

/** A countdown lasts three seconds, in which a busy machine may never look: the page takes notes. */
function noteCountdowns(page: Page) {
  // The set stays in the page and the test holds a handle to it, so it can be read after the last
  // question.
  return page.evaluateHandle(() => {
    const questions = new Set<string | null | undefined>();
    new MutationObserver(() => {
      if (!/秒后自动提交这一题/.test(document.body.textContent)) return;
      // A countdown changes the page many times, but the set keeps each question's label once, in
      // the order of their first countdown.
      questions.add(document.querySelector('.qv-session-progress')?.ariaLabel);
    }).observe(document.body, { childList: true, subtree: true });
    return questions;
  });
}

test('a whole practice is held by voice, up to its report', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const { server, shell } = quorvel;
  const page = await setUp(quorvel);
  await startStaysInPlace(quorvel, page);
  await quorvel.modelsLoaded();
  // A double click, an Escape and another start come before the practice, and the server must
  // still see a single new session at the end.
  await button(page, '开始练习').dblclick();
  await button(page, '知道了，开始').waitFor();
  await page.keyboard.press('Escape');
  // Finds the button only if it has the focus, so closing the dialog with Escape must have given
  // that back.
  await button(page, '开始练习').and(page.locator(':focus')).press('Enter');
  await button(page, '知道了，开始').click();

  const countdowns = await noteCountdowns(page);
  // The labels by which the page names its progress: for `at` 0 this is `第 1 / 3 题`.
  const questions = SPOKEN.map((_, at) => `第 ${at + 1} / 3 题`);
  for (const [at, { files }] of SPOKEN.entries()) {
    await page.getByRole('navigation', { name: questions[at] ?? '', exact: true }).waitFor();
    await phase(page, 'listening');
    if (at === 0) {
      expect(await page.getByText('朗读没播出来').count()).toBe(0);
      expect(await accessibilityFaults(page, 'a practice')).toEqual([]);
    }
    // The core answers in order, so from here on it knows that the question is over.
    await askCore(page, 'app:version');
    await page.waitForTimeout(ECHO_MS);
    // Nobody presses a button after this. The answer is handed in when the countdown that follows
    // the silence runs out.
    await shell.ask('steerSound', 'play', files);
  }

  await page.getByText('五个维度').waitFor();
  // Equal to the full list only if every question had its countdown, in order.
  expect(await countdowns.evaluate((noted) => [...noted])).toEqual(questions);
  const answers = sent(server, '/answer').map(({ body }) => body as PracticeAnswerRequest);
  expect(answers).toMatchObject(
    SPOKEN.map(({ script }) => ({
      text: script[0]?.text,
      inputMode: 'VOICE',
      speechStats: { longPauses: 0 },
    })),
  );
  expect(sent(server, '/practice/sessions')).toHaveLength(1);
  expect(await page.getByText('每分钟约').count()).toBe(1);

  // The next practice keeps an interview away for as long as its page is there.
  await button(page, '再练一场').click();
  await button(page, '开始练习').click();
  await page.getByRole('timer').waitFor();
  await page.getByRole('link', { name: '首页' }).click();
  // The link to the start page does not leave at once; this button stays with the practice, which
  // is therefore still running below.
  await button(page, '继续练').click();
  const interview = { interviewId: crypto.randomUUID(), token: 'token', ...INTERVIEW };
  // The page learns only that the interview did not start; the reason stands in the log.
  expect(await askCore(page, 'interview:start', interview)).toBe(false);
  await quorvel.until('the reason', async () => quorvel.log.includes('refused: PRACTICE_ACTIVE'));
  await page.reload();
  // The first end came from the practice that reached its report, so the reload has to account for
  // a second one.
  await quorvel.until('the second end', async () => sent(server, '/end').length >= 2);
  expect(quorvel.log).toContain('[Practice] host lost (reload)');
});

test('a practice by keyboard reaches its report, the tray ends the next, and an end outlives a crash', async () => {
  // This server is the test's own, because it has to outlive the application that is killed
  // further down.
  const server = await startServer({ tls: true });
  onTestFinished(() => server.close());
  const quorvel = await startQuorvel({ server });
  const page = await setUp(quorvel);
  await page.getByRole('switch', { name: '朗读题目' }).press('Space');
  await page.getByRole('switch', { name: '默认用打字作答' }).press('Space');
  await button(page, '开始练习').press('Enter');
  await button(page, '知道了，开始').press('Enter');

  async function answer(question: string, text: string): Promise<void> {
    await page.getByRole('heading', { name: question }).waitFor();
    // `insertText` goes to whatever has the focus, so the text field of the new question must have
    // it first.
    await page.locator('textarea:focus').waitFor();
    await page.keyboard.insertText(text);
    await page.keyboard.press('Control+Enter');
  }
  await answer('介绍一下自己', TYPED);
  await answer('最关键的一步', '主要是我们把首屏做快了不少，大家都挺满意。');
  // This answer is not taken at once: the page asks again, and the button hands it in as it is.
  await button(page, '就这样提交').press('Enter');
  // In the run by turns below, the question about the order comes straight after the second
  // answer. Here this one comes in between.
  await answer(
    '你是分几步做的',
    '就是慢慢调，哪里慢就改哪里，没有特别的办法，改完感觉是快了一些，具体的情况现在也记不太清楚了。',
  );
  await page.getByRole('heading', { name: '按什么顺序排查' }).waitFor();
  await button(page, '跳过此题').press('Enter');
  await page.getByText('缺做法').waitFor();

  // Closing the window to the tray ends a practice, and so it does one that is only being made.
  const { id: windowId } = await quorvel.windowOf(page);
  await button(page, /^针对.+再练一场$/).press('Enter');
  await quorvel.shell.ask('closeWindow', windowId);
  // The hidden window's page is still there, and the start can be pressed in it. The practice then
  // ends without an answer.
  await button(page, '开始练习').press('Enter');
  await page.getByText('这场还没有作答').waitFor();
  await quorvel.shell.ask('pickFromTray', '显示主窗口');
  await button(page, '再练一场').last().press('Enter');
  await button(page, '开始练习').press('Enter');
  await answer('介绍一下自己', TYPED);
  await page.getByRole('heading', { name: '最关键的一步' }).waitFor();
  // The second half of the double click must not skip the question that the first half has
  // brought.
  await doubleClickInto(page, '跳过此题', '最难解决的问题');
  await page.getByRole('textbox', { name: '打字作答' }).fill('写了一半');
  await quorvel.shell.ask('closeWindow', windowId);
  // Text that was begun but never handed in still appears after the end.
  await page.getByText('「写了一半」').first().waitFor();
  await quorvel.shell.ask('pickFromTray', '显示主窗口');

  // The click that leaves the description folds it, and still chooses.
  await button(page, '再练一场').press('Enter');
  await page.getByRole('textbox', { name: '岗位描述' }).fill('负责商家后台');
  await page.getByRole('radio', { name: '压力面' }).check();
  // The count belongs to the six characters of `负责商家后台`, and shows that the description has
  // folded.
  await page.getByText('已粘贴 6 字').waitFor();
  await button(page, '开始练习').press('Enter');
  await phase(page, 'typing');
  // Passes over `00:00` and `00:01`, so the practice has lasted two seconds or more before it is
  // ended.
  await page.getByText(/^已用 (?!00:0[01])/).waitFor();
  // From here on each attempt to end the practice loses its connection. The log still has what was
  // sent, which `told` reads below.
  server.steer.always(END).cut();
  await button(page, '结束练习').click();
  await button(page, '仍然结束').click();
  await page.getByText('这场练习还没结束').waitFor();
  const told = sent(server, '/end').at(-1)?.body;
  expect(told).toEqual({ nativeDurationSeconds: expect.any(Number) });

  quorvel.shell.kill();
  // The next run uses the same folder, so the killed one has to be gone first.
  await quorvel.shell.exited;
  // The old login may have reached the disk before the crash, and would race the new one for the end.
  server.steer.signInElsewhere(LOGIN.phone);
  // The folder carries the unsent end from one run to the next.
  const again = await startQuorvel({ server, userData: quorvel.userData });
  await again.mainWindow();
  server.steer.always(END).work();
  // Counted after the server works again and before the new login, so that only what the login
  // sets off is compared.
  const before = sent(server, '/end').length;
  await again.signIn();
  // Each end that is still to be sent lies in this folder as a file; none left means that the
  // server has taken them.
  const endsOnDisk = () =>
    readdirSync(join(again.userData, 'practice-end-intents'), { recursive: true }).filter((name) =>
      String(name).endsWith('.end'),
    );
  await again.until('the end sent', async () => endsOnDisk().length === 0);
  // Exactly one more end, with the body from before the crash: the duration is the one measured
  // then, not one that went on counting.
  expect(sent(server, '/end').slice(before)).toMatchObject([{ body: told, status: 200 }]);
});

test('an answer that is typed and spoken in turns is sent whole, through a line that is lost', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const { server, shell } = quorvel;
  const page = await setUp(quorvel);
  await page.getByRole('switch', { name: '朗读题目' }).press('Space');
  await quorvel.modelsLoaded();
  await button(page, '开始练习').click();
  await button(page, '知道了，开始').click();
  await button(page, '知道了').click();

  const box = page.getByRole('textbox', { name: '打字作答' });
  const shown = (words: string) => page.getByText(words).first().waitFor();
  /** Until those words are on the page; the rest is still being said. */
  async function say(answer: Spoken, until: string): Promise<string> {
    await phase(page, 'listening');
    await askCore(page, 'app:version');
    await page.waitForTimeout(ECHO_MS);
    await shell.ask('steerSound', 'play', answer.files);
    await shown(until);
    return answer.script.map(({ text }) => text).join('');
  }
  const [intro, project, scenario] = SPOKEN;

  await button(page, '改为打字').click();
  // What is typed first stays in front of what is spoken next, so the first answer begins with
  // `您好，`.
  await box.fill('您好，');
  await button(page, '改为语音').click();
  const first = await say(intro, '也带过两位');
  await button(page, '我答完了').click();

  await page.getByRole('heading', { name: '最关键的一步' }).waitFor();
  const second = await say(project, '所以把接口');
  const lineIsBack = newCue();
  // Has to be set before the cut, because the application may try to connect again right after it.
  server.steer.always('GET /stream-a/me').until(lineIsBack).work();
  server.areas.recognition.cut('me');
  await page.waitForTimeout(UNTIL_ALL_IS_SAID_MS);
  // The answer is finished while the line is still down. The page then waits for the missing words
  // instead of sending what it has, and the cue brings them.
  await button(page, '我答完了').click();
  await shown('正在识别你最后说的话');
  lineIsBack.give();

  await page.getByRole('heading', { name: '按什么顺序排查' }).waitFor();
  const third = await say(scenario, '上次我用了二十分钟');
  await button(page, '改为打字').click();
  // The correction is made in the recognised text, and speech that follows is added behind it
  // without undoing it.
  await box.fill((await box.inputValue()).replace('二十分钟', '半小时'));
  await button(page, '改为语音').click();
  await say(intro, '也带过两位');
  await button(page, '我答完了').click();
  await page.getByText('五个维度').waitFor();

  const answers = sent(server, '/answer').map(({ body }) => (body as PracticeAnswerRequest).text);
  // The third answer joins a corrected recording and a second playing of the first one, hence
  // `first` at its end. The second has to be whole despite the cut.
  expect(answers).toEqual([`您好，${first}`, second, third.replace('二十分钟', '半小时') + first]);
});
