import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { raw } from '../stand-ins/server/replies';
import { LOGIN } from '../stand-ins/server/seed';
import {
  clickLast,
  endFiles,
  endInterview,
  launchFromForm,
  pressLast,
  shownSeconds,
  startInterview,
  typeQuestion,
  watchClock,
} from './in-interview';
import { goTo } from './page-verbs';
import { type Quorvel, startQuorvel } from './quorvel';
import { loseNoTimeOnRequests } from './time-limits';

/** The ends that have reached the server. */
const endsAt = ({ server }: Quorvel) =>
  server.log
    .filter(({ request, status }) => request.endsWith('/end') && status === 200)
    .map(({ request, body }) => ({ request, body }));

/** Starts where an earlier run has ended, with the server back, and waits until no end is left. */
async function startAgain({ server, userData }: Quorvel): Promise<Quorvel> {
  // Lifts the trouble that the earlier run was given, before the new one signs in.
  server.steer.always('*').work();
  // The same user data is what lets the new process find the ends that the old one left.
  const quorvel = await startQuorvel({ server, userData });
  await quorvel.signIn();
  // Only the ends are waited for. A caller that expects answers which may arrive later has to wait
  // for them itself.
  await quorvel.until('its ends delivered', async () => endFiles(quorvel).length === 0);
  return quorvel;
}

test('an end without a network outlives the process, and reaches the server after the next start', async () => {
  const first = await startQuorvel();
  const { id, floating } = await startInterview(first);
  // At 2 s or more, a duration that was lost and sent as 0 can't pass for the right one.
  await first.until('a running clock', async () => (await shownSeconds(floating)) >= 2);
  // The network goes only now, as the interview needs the server to start.
  first.server.steer.always('*').cut();
  const seconds = await endInterview(first, floating);
  expect(endFiles(first)).toEqual([`${id}.end`]);
  // Killed, the process gets no chance to tidy up, so the file checked above is all that the next
  // start can rely on.
  first.shell.kill();
  await first.shell.exited;

  // Exactly one end, with the seconds that the clock last showed. The time until the next start
  // must not count.
  expect(endsAt(await startAgain(first))).toEqual([
    { request: `PUT /interviews/${id}/end`, body: { nativeDurationSeconds: seconds } },
  ]);
});

test('a crash while the usage report is unanswered leaves the end, which is sent once', async () => {
  const first = await startQuorvel();
  const { id, floating } = await startInterview(first);
  for (const route of ['POST /stt/report', 'PUT /interviews/{id}/end'] as const)
    first.server.steer.always(route).staySilent();
  await first.until('a running clock', async () => (await shownSeconds(floating)) >= 2);
  // Begins before the click, and its result can still be read after the process is gone, as the
  // ticks are kept in the test.
  const lastSeconds = await watchClock(floating);
  await floating.getByRole('button', { name: '结束', exact: true }).click();
  // Doesn't wait for the window to close, since the report that is under way gets no answer.
  await pressLast(floating, '结束面试');
  // Killing it earlier could come before the report was sent, and would test another moment.
  await first.until('its report', async () =>
    first.server.log.some(({ request }) => request === 'POST /stt/report'),
  );
  first.shell.kill();
  await first.shell.exited;
  expect(endFiles(first)).toEqual([`${id}.end`]);

  expect(endsAt(await startAgain(first))).toEqual([
    { request: `PUT /interviews/${id}/end`, body: { nativeDurationSeconds: lastSeconds() } },
  ]);
});

test.each([
  ['quitting from the dock', 'quit'],
  ['logging off from Windows', 'endSession'],
] as const)('%s leaves the end of the interview on disk', async (_how, leave) => {
  const quorvel = await startQuorvel();
  const { id } = await startInterview(quorvel);
  quorvel.server.steer.always('PUT /interviews/{id}/end').cut();
  // The application may be gone before it can reply to this request, which is no failure here.
  await quorvel.shell.ask(leave).catch(() => {});
  await quorvel.shell.exited;
  expect(endFiles(quorvel)).toEqual([`${id}.end`]);
});

const QUESTIONS = ['缓存怎么选？', '索引怎么建？', '怎么限流？', '怎么做灰度？'];

async function askAndRead(floating: Page, questions = QUESTIONS): Promise<void> {
  // Each answer is finished before the next question: its text shows that it has begun, the
  // enabled button that it is complete.
  for (const question of questions) {
    await typeQuestion(floating, question);
    await floating.locator('.qv-answer-body').getByText('关于').waitFor();
    await floating.getByRole('button', { name: '重新生成（本场）', disabled: false }).waitFor();
  }
}

// Without a time the network stays away for the rest of the run, and only the next start brings it
// back.
test.each([
  ['comes back within a few seconds', 'cut', 4000],
  ['hangs until the next start', 'staySilent', undefined],
] as const)(
  'answers that a quit finds unsaved reach the server before the end when the network %s',
  async (_, trouble, awayMs) => {
    const quorvel = await startQuorvel();
    const { server, shell } = quorvel;
    const { id, floating } = await startInterview(quorvel);
    // Saving fails from the first question on, so all four answers are unsaved when the
    // application quits.
    server.steer.always('POST /interviews/{id}/qa').cut();
    await askAndRead(floating);
    // Calls `cut` or `staySilent`, as the row says. From here on every request is affected, not
    // only the saving.
    server.steer.always('*')[trouble]();
    if (!awayMs) await loseNoTimeOnRequests(shell);

    await shell.ask('pickFromTray', '退出 Quorvel 栖答…');
    // The process may exit during the click, and the page with it. The exit code below decides
    // whether quitting went well.
    await pressLast(floating, '结束面试').catch(() => {});
    if (awayMs) {
      await wait(awayMs);
      server.steer.always('*').work();
    }
    expect(await shell.exited).toBe(0);
    // After a short absence the first run may have delivered everything itself; then no second
    // start is needed.
    if (!awayMs || endFiles(quorvel).length > 0) await startAgain(quorvel);

    // The comparison is strict: each question once, in the order in which it was asked.
    const stored = server.areas.answers.rounds(id).map(({ questionText }) => questionText);
    expect(stored).toEqual(QUESTIONS);
    // Takes the last save that succeeded and the first end that did. If no end has arrived, its
    // index is -1 and the check fails too.
    const lastSave = server.log.findLastIndex(
      ({ request, status }) => request.endsWith('/qa') && status === 200,
    );
    expect(
      server.log.findIndex(({ request, status }) => request.endsWith('/end') && status === 200),
    ).toBeGreaterThan(lastSave);
  },
);

// With 405 the first attempt to end goes through. With 500 the first keeps the interview open, and
// only the second ends it.
test.each([
  ['a firewall keeps back hold up no end', 405],
  ['the server fails at hold up one end', 500],
])('answers that %s, and reach the server once it takes them', async (_, status) => {
  const first = await startQuorvel();
  const { server, shell } = first;
  const { id, floating } = await startInterview(first);
  // An HTML page in place of the JSON that the application expects, as a firewall would put there.
  const page = raw('text/html', '<!doctype html><title>已拦截</title>', { status });
  server.steer.always('POST /interviews/{id}/qa').answer(page);
  await askAndRead(floating, QUESTIONS.slice(0, 2));
  if (status === 500) {
    await floating.getByRole('button', { name: '结束', exact: true }).click();
    await pressLast(floating, '结束面试');
    await floating.getByText('面试已保留').first().waitFor();
  }
  await endInterview(first, floating);
  shell.kill();
  await shell.exited;
  // Nothing was saved before the kill, so the answers that arrive later come from what was kept on
  // disk.
  expect(server.areas.answers.rounds(id)).toEqual([]);

  const second = await startAgain(first);
  // `startAgain` returns once the ends are delivered, which may be before the answers are.
  await second.until('both answers', async () => server.areas.answers.rounds(id).length === 2);
});

test('answers that an end couldn’t save reach the server when their person starts the next interview', async () => {
  const quorvel = await startQuorvel();
  const { server } = quorvel;
  const { id, main, floating } = await startInterview(quorvel);
  server.steer.always('POST /interviews/{id}/qa').refuse(500);
  const questions = QUESTIONS.slice(0, 2);
  await askAndRead(floating, questions);
  await floating.getByRole('button', { name: '结束', exact: true }).click();
  await pressLast(floating, '结束面试');
  // The interview is kept and its window stays open, so the next one is started from the main
  // window.
  await floating.getByText('面试已保留').first().waitFor();
  // An end counts as stuck after 15 s.
  await wait(15_000);
  expect(server.areas.answers.rounds(id)).toEqual([]);

  server.steer.always('POST /interviews/{id}/qa').work();
  await goTo(main, '/interview-config');
  await launchFromForm(main);
  await quorvel.until('the old window closed', async () => floating.isClosed());
  // Asked for only after the old window has closed, so that it can't be mistaken for the new one.
  const next = await quorvel.floatingWindow();
  await next.locator('.qv-floating-job:not(:empty)').waitFor();
  // No polling here: by the time the new window knows its interview, both answers must be stored,
  // in order.
  expect(server.areas.answers.rounds(id)).toMatchObject(
    questions.map((questionText) => ({ questionText })),
  );
});

test('history shows a corrected question with its new answer, and no end waits for a server that fails at them', async () => {
  const quorvel = await startQuorvel();
  const { server } = quorvel;
  const { id, main, floating } = await startInterview(quorvel);
  const texts = () => server.areas.answers.rounds(id).map(({ questionText }) => questionText);
  await askAndRead(floating, ['所引怎么建？']);
  // The mistyped question must be stored before saving starts to fail, so that the server holds
  // the old text and only the application knows the correction.
  await expect.poll(texts).toEqual(['所引怎么建？']);
  server.steer.always('POST /interviews/{id}/qa').refuse(500);
  await floating.getByRole('option').getByText('所引怎么建？').dblclick();
  await floating.keyboard.press('ControlOrMeta+a');
  await floating.keyboard.type('索引怎么建？');
  await floating.keyboard.press('Enter');
  await floating.locator('.qv-answer-body').getByText('索引怎么建').waitFor();
  await floating.getByRole('button', { name: '重新生成（本场）', disabled: false }).waitFor();
  // Returns only when the window has closed, which shows that the failing save doesn't hold up the
  // end.
  await endInterview(quorvel, floating);
  await main.getByText('所引怎么建？').first().waitFor();

  server.steer.always('POST /interviews/{id}/qa').work();
  // Nothing prompts the application here. It has to send the correction by itself once the server
  // takes it, in place of the old text.
  await quorvel.until('the correction', async () => texts()[0] === '索引怎么建？');
  await main.reload();
  await main.getByText('索引怎么建？').first().waitFor();
});

test('an answer that was being written when the account signed in elsewhere is saved after the next login', async () => {
  const quorvel = await startQuorvel();
  const { server } = quorvel;
  const { id, floating } = await startInterview(quorvel);
  // The answer begins and then falls silent without finishing, so it is still being written when
  // the login is lost.
  server.steer.next('POST /ai/generate-answer').stream({ breakOff: { after: 4, by: 'silence' } });
  await typeQuestion(floating, '缓存怎么选？');
  await floating.locator('.qv-answer-body').getByText('关于').waitFor();
  server.steer.signInElsewhere(LOGIN.phone);
  await quorvel.until('its end', async () => floating.isClosed());
  // Nothing was saved at the end, so what is found after the next login was kept on this computer.
  expect(server.areas.answers.rounds(id)).toEqual([]);

  await quorvel.signIn();
  await quorvel.until('its ends delivered', async () => endFiles(quorvel).length === 0);
  // What had been written so far is enough: a beginning is checked, not a whole answer.
  expect(server.areas.answers.rounds(id)).toMatchObject([
    { aiAnswer: expect.stringMatching(/^关于/) },
  ]);
});

test('quitting from the tray asks first, and saves the answer that is still being written', async () => {
  const quorvel = await startQuorvel();
  const { id, main, floating } = await startInterview(quorvel);
  const comesForward: boolean[] = [];
  // Exposed first, because the next line hands `note` to the application's event as its listener.
  await main.exposeFunction('note', (isOnScreen: boolean) => void comesForward.push(isOnScreen));
  await main.evaluate(`appBridge.on('app:on-screen-changed', note)`);
  const { steer, areas } = quorvel.server;
  steer.next('POST /ai/generate-answer').stream({ breakOff: { after: 4, by: 'silence' } });
  await typeQuestion(floating, '缓存怎么选？');
  await floating.locator('.qv-answer-body').getByText('关于').waitFor();

  await quorvel.shell.ask('pickFromTray', '退出 Quorvel 栖答…');
  // The application may be gone before the test has seen its window close.
  await clickLast(quorvel, floating, '结束面试').catch(() => {});
  // The application exits by itself with code 0 although the answer's stream never finishes.
  expect(await quorvel.shell.exited).toBe(0);
  expect(areas.answers.rounds(id)).toMatchObject([{ aiAnswer: expect.stringMatching(/^关于/) }]);
  // Whether the process has lived to hear the server's reply doesn't matter.
  expect(endsAt(quorvel).length + endFiles(quorvel).length).toBeGreaterThan(0);
  // The question about quitting belongs to the floating window. The main window must not appear or
  // vanish meanwhile.
  expect(comesForward).toEqual([]);
});
