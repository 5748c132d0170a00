/*
 * Checks that what was typed but not yet sent survives the ways of leaving the application:
 * quitting, shutting down, signing out, closing the window or losing the network. The tests leave
 * text in a note, an answer or a form, make the server slow, failing or silent, leave, and then
 * read which requests came through with status 200. Where a second start is needed, it is given
 * the same server and user data, so the text can only have been kept on the disk. The last two
 * tests are about the question that is asked for an unsaved form.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { LOGIN, SEED_ACCOUNT } from '../stand-ins/server/seed';
import { goTo } from './page-verbs';
import { type Quorvel, startQuorvel } from './quorvel';
import { signIn } from './sign-in';
import { loseNoTimeOnRequests } from './time-limits';

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true });

/**
 * The path is a pattern, so steering applies to the answer of any turn in any session.
 */
const ANSWER = 'POST /practice/sessions/{id}/turns/{turn}/answer';

const WITHDRAWN = { version: '95.0.0', minVersion: '95.0.0', reason: '', cta: '', source: '' };

/** What the server was sent, as it came through. */
const written = ({ server }: Quorvel, ending: RegExp) =>
  server.log.filter(({ request, status }) => ending.test(request) && status === 200);

const fromTray = ({ shell }: Quorvel) => shell.ask('pickFromTray', '退出 Quorvel 栖答');

/** Begins to write into a note of the first job. */
async function writeNote(page: Page, text: string): Promise<void> {
  await goTo(page, '/jobs');
  await page.getByText('看板', { exact: true }).click();
  await button(page, /云杉智造/).click();
  await page.getByRole('tab', { name: '记录' }).click();
  await page.getByRole('textbox', { name: /^备注/ }).click();
  await page.keyboard.type(text);
}

/** Types half an answer to the first question of a practice. */
async function beginAnswer(quorvel: Quorvel, text: string): Promise<Page> {
  const page = await quorvel.signIn({ at: '/practice' });
  await quorvel.shell.ask('steerSound', 'play', {});
  await page.getByRole('combobox', { name: '选择简历' }).click();
  await page.getByRole('option').first().click();
  await page.getByRole('textbox', { name: '面试岗位' }).fill('前端工程师');
  await page.getByRole('switch', { name: '朗读题目' }).press('Space');
  await page.getByRole('switch', { name: '默认用打字作答' }).press('Space');
  await button(page, '开始练习').press('Enter');
  await button(page, '知道了，开始').press('Enter');
  // The text goes to whatever has the focus, so the field for the answer has to have it before the
  // first key.
  await page.locator('textarea:focus').waitFor();
  await page.keyboard.type(text);
  return page;
}

test('quitting from the dock saves the note that is being typed', async () => {
  const quorvel = await startQuorvel();
  await writeNote(await quorvel.signIn(), '带作品集');
  // With a reply 700 ms late, a quit that doesn't wait for the save would be over first.
  quorvel.server.steer.next('PATCH /job-targets/{id}').after(700).work();
  expect(await quorvel.quit()).toBe(0);
  expect(written(quorvel, /^PATCH/)).toMatchObject([{ body: { note: '带作品集' } }]);
});

test('a note outlives a quit without a network, and is saved when its job is opened again', async () => {
  const first = await startQuorvel();
  const { server, userData } = first;
  await writeNote(await first.signIn(), '带作品集');
  server.steer.always('PATCH /job-targets/{id}').cut();
  // A save that can't succeed must neither hold the application back nor make it exit with an
  // error.
  expect(await first.quit()).toBe(0);
  expect(written(first, /^PATCH/)).toEqual([]);

  server.steer.always('PATCH /job-targets/{id}').work();
  // Nothing came through in the first run, so the note that arrives now was kept in the user data.
  const next = await startQuorvel({ server, userData });
  // Opens the same job and types nothing. The opening alone has to send what was kept.
  await writeNote(await next.mainWindow(), '');
  await next.until('the note saved', async () => written(next, /^PATCH/).length > 0);
  expect(written(next, /^PATCH/)).toMatchObject([{ body: { note: '带作品集' } }]);
});

async function signOutAndQuit(quorvel: Quorvel): Promise<void> {
  const page = await quorvel.mainWindow();
  await page.getByRole('button', { name: SEED_ACCOUNT.profile.nickname ?? '' }).click();
  await button(page, '退出登录').click();
  await button(page, '退出').click();
  // The login page shows that signing out has come to its end. Quitting sooner would test the quit
  // instead.
  await page.getByPlaceholder('请输入手机号').waitFor();
  await quorvel.shell.ask('quit');
}

test.each([
  ['quitting', fromTray],
  ['shutting down', ({ shell }: Quorvel) => shell.ask('shutDown')],
  ['signing out', signOutAndQuit],
])('%s sends the half answer of a practice, and then its end', async (_, quit) => {
  const quorvel = await startQuorvel();
  const page = await beginAnswer(quorvel, '我先量了');
  // Not even a version that is withdrawn comes between the candidate and the answer.
  const { id } = await quorvel.windowOf(page);
  await quorvel.shell.ask('tellPage', id, [['update:forced', WITHDRAWN]]);
  // A dialog that mustn't appear can't be waited for, so it is given half a second to get in the
  // way.
  await page.waitForTimeout(500);
  // Typed without a click, so the text is complete only if the field has kept its focus. The two
  // halves are expected as one answer.
  await page.keyboard.type('时间花在哪里');
  // The late reply gives the end of the practice a chance to overtake the answer, and the order
  // below shows that it doesn't.
  quorvel.server.steer.next(ANSWER).after(700).work();
  // The application may be gone before it can reply to the call, so a rejection means nothing
  // here. The exit code is what counts.
  await quit(quorvel).catch(() => {});
  expect(await quorvel.shell.exited).toBe(0);
  const sent = written(quorvel, /(answer|end)$/);
  // The last part of the path tells the two kinds apart: a request that ends in /turns/1/answer
  // becomes 'answer'. Two entries are allowed, so neither is sent twice with success.
  expect(sent.map(({ request }) => request.split('/').at(-1))).toEqual(['answer', 'end']);
  expect(sent[0]?.body).toMatchObject({ text: '我先量了时间花在哪里' });
});

test('the half answer of a practice outlives a quit without a network, and reaches the server before the end', async () => {
  const first = await startQuorvel();
  const { server, shell, userData } = first;
  await beginAnswer(first, '我先量了时间花在哪里');
  // Silence is harder than a broken connection, as no error comes back and nothing but a time
  // limit ends the waiting.
  server.steer.always('*').staySilent();
  await loseNoTimeOnRequests(shell);
  expect(await first.quit()).toBe(0);

  server.steer.always('*').work();
  const next = await startQuorvel({ server, userData });
  // Nobody touches a page in the second run, so the start alone has to send the answer and the
  // end.
  await next.until('the end sent', async () => written(next, /end$/).length > 0);
  expect(written(next, /(answer|end)$/)).toMatchObject([
    { body: { text: '我先量了时间花在哪里' } },
    { request: expect.stringMatching(/end$/) },
  ]);
});

test('the half answer of a practice outlives a logout while the server can’t save it, and reaches it before the end', async () => {
  const quorvel = await startQuorvel();
  const { steer } = quorvel.server;
  const page = await beginAnswer(quorvel, '我先量了时间花在哪里');
  steer.always(ANSWER).refuse(503);
  await button(page, '林知夏').click();
  await button(page, '退出登录').click();
  await button(page, '退出').click();
  await page.waitForURL(/login$/);
  // The server works again before the sign-in, which is what gives the kept answer its next
  // chance.
  steer.always(ANSWER).work();
  await signIn(page);
  await quorvel.until('the end sent', async () => written(quorvel, /end$/).length > 0);
  // The refused attempts have another status and drop out, so the first entry left must be the
  // answer and not the end.
  const [first] = written(quorvel, /(answer|end)$/);
  expect(first?.body).toMatchObject({ text: '我先量了时间花在哪里' });
});

async function signInElsewhere({ server }: Quorvel, page: Page): Promise<void> {
  server.steer.signInElsewhere(LOGIN.phone);
  await signIn(page);
}

/** Back in it before the server has heard of the end. */
async function closeByMistake(quorvel: Quorvel, page: Page): Promise<void> {
  const { server, shell } = quorvel;
  // As long as the answer is refused, the practice can't be ended behind it, which leaves time to
  // come back.
  server.steer.always(ANSWER).refuse(500);
  await shell.ask('closeWindow', (await quorvel.windowOf(page)).id);
  const isTried = async () => server.log.some(({ request }) => request.endsWith('/answer'));
  // An attempt in the log proves that leaving has begun. Without this wait, the window might be
  // shown again before anything had happened.
  await quorvel.until('the answer tried', isTried);
  await shell.ask('pickFromTray', '显示主窗口');
  await goTo(page, '/history');
}

test.each([
  ['signs in on another computer', signInElsewhere],
  ['closes the window by mistake', closeByMistake],
])('who %s comes back to a practice that goes on, with the half answer', async (_, leave) => {
  const quorvel = await startQuorvel();
  const page = await beginAnswer(quorvel, '我先量了时间花在哪里');
  // The route stands behind the # of the address: '#/practice/7' gives '/practice/7', which `goTo`
  // can open again.
  const practice = new URL(page.url()).hash.slice(1);
  await leave(quorvel, page);
  await goTo(page, practice);
  await page.locator('textarea:focus').waitFor();
  // Undoes the refusal of the second case. In the first one the answer wasn't refused at all.
  quorvel.server.steer.always(ANSWER).work();
  // The field isn't clicked or filled anew, so the restored text must be there with the caret at
  // its end.
  await page.keyboard.type('，再动手。');
  await button(page, '提交').click();
  await button(page, '就这样提交').click();
  await page.getByRole('heading', { name: '最关键的一步' }).waitFor();
  // One answer with both parts and no end: the practice was continued, not closed and begun again.
  expect(written(quorvel, /(answer|end)$/)).toMatchObject([
    { body: { text: '我先量了时间花在哪里，再动手。' } },
  ]);
});

test('who has filled in a form is asked once, and a cross after staying only hides the window', async () => {
  const quorvel = await startQuorvel();
  const { shell } = quorvel;
  const page = await quorvel.signIn({ at: '/knowledge' });
  await button(page, '新建知识库').click();
  const field = page.getByLabel('知识库名称');
  await field.pressSequentially('后端');
  // An open question has no answer yet and is listed with null, which tells it from one that has
  // been dealt with.
  const questions = async () =>
    (await shell.ask('listDialogs')).map(({ message, answer }) => [message, answer]);
  const asked = (times: number) =>
    quorvel.until('a question', async () => (await questions()).length === times);
  const unsaved = '还有填写的内容没保存';

  await shell.ask('quit');
  await asked(1);
  // Quitting again while the question is open mustn't raise another. The full list further down
  // would show a third entry.
  await shell.ask('quit');
  await shell.ask('answerDialog', '继续编辑');
  const { id } = await quorvel.windowOf(page);
  await shell.ask('closeWindow', id);
  // Closing the window isn't quitting: it is hidden with its form intact, and no question is
  // asked.
  expect(await quorvel.windowOf(page)).toMatchObject({ id, visible: false });
  expect(await field.inputValue()).toMatch(/后端$/);

  // To stay was an answer to the earlier quit alone, so this one asks again, and brings the hidden
  // window back to do so.
  await fromTray(quorvel);
  await asked(2);
  expect(await quorvel.windowOf(page)).toMatchObject({ id, visible: true });
  expect(await questions()).toEqual([
    [unsaved, '继续编辑'],
    [unsaved, null],
  ]);
  // This answer ends the application, so the reply to the call may never arrive.
  await shell.ask('answerDialog', '不保存，退出').catch(() => {});
  // Whoever is impatient isn't asked again while the application cleans up.
  await fromTray(quorvel).catch(() => {});
  expect(await shell.exited).toBe(0);
  // Counted over the whole run, which includes the impatient quit after the last answer.
  expect(quorvel.log.match(new RegExp(unsaved, 'g'))).toHaveLength(2);
});

test('a shutdown that another program stops changes nothing, and the next asks nobody about a form', async () => {
  const quorvel = await startQuorvel();
  const { shell } = quorvel;
  const page = await quorvel.signIn({ at: '/knowledge' });
  await button(page, '新建知识库').click();
  await page.getByLabel('知识库名称').pressSequentially('后端');
  // The application has been told of a shutdown that then doesn't take place. It must go on as
  // before, so the cross still just hides the window.
  await shell.ask('shutDown', { stopped: true });
  const { id } = await quorvel.windowOf(page);
  await shell.ask('closeWindow', id);
  expect(await quorvel.windowOf(page)).toMatchObject({ id, visible: false });
  await shell.ask('shutDown').catch(() => {});
  // Nobody answers a dialog in this test, so a question about the form would keep the application
  // from exiting.
  expect(await shell.exited).toBe(0);
});
