/*
 * Drives the whole application through a recorded interview and judges it by its windows, its
 * pages and the server's request log. The small helpers read that log, so waiting for a saved
 * round, a told pause or a new recognition means polling until enough entries have arrived.
 * Pausing must come before resuming, and the recording starts after the clock is seen to run. The
 * first test then compares the log in its order from creation to end, while the second breaks the
 * page, sends requests from a foreign frame and lets another client take over.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { REQUESTS } from '#shared/bridge/table';
import { INTERVIEW } from '../stand-ins/capture/interview';
import { answerTo } from '../stand-ins/server/areas/answers-model';
import { askCore } from './ask-core';
import {
  clickLast,
  endFiles,
  endInterview,
  launchFromForm,
  shownSeconds,
  startInterview,
  typeQuestion,
} from './in-interview';
import { type Quorvel, startQuorvel } from './quorvel';
import { signIn } from './sign-in';

/**
 * The order of the recording is kept, so the index of a question plus one is the round number
 * expected of it in the first test.
 */
const ASKED = INTERVIEW.filter(({ speaker }) => speaker === 'interviewer').map(({ text }) => text);
const TYPED = '两数之和怎么解？';

/**
 * Matches by the end of the line, so neither the method nor an id in the path matters: '/end'
 * finds `PUT /interviews/7/end`.
 */
const requestsTo = ({ server }: Quorvel, end: string) =>
  server.log.filter(({ request }) => request.endsWith(end));

/**
 * Counts logged requests whatever their status, and accepts more than asked for, since a further
 * round may be saved between two polls.
 */
const savedRounds = (quorvel: Quorvel, count: number) =>
  quorvel.until(`${count} saved rounds`, async () => requestsTo(quorvel, '/qa').length >= count);

const roundOf = (questionText: string, roundNumber: number) => ({
  roundNumber,
  questionText,
  aiAnswer: answerTo(questionText),
  sourceType: questionText === TYPED ? 'manual' : 'voice',
});

/** Who has said what, as the transcript shows it. */
function transcriptOf(floating: Page) {
  // The callback runs inside the page and can't reach anything of this module. The rows of a
  // paragraph are joined without a separator, because the result is compared with the unbroken
  // text of the recording.
  return floating.locator('[data-speaker]').evaluateAll((paragraphs) =>
    paragraphs.map((paragraph) => ({
      speaker: paragraph.getAttribute('data-speaker') === 'me' ? 'candidate' : 'interviewer',
      text: [...paragraph.querySelectorAll('[data-row]')].map((row) => row.textContent).join(''),
    })),
  );
}

/** From the home page into an interview for one of the person's jobs. The meeting begins after that. */
async function launch({ shell }: Quorvel, main: Page): Promise<void> {
  await shell.ask('steerSound', 'play', {});
  // Either label may be on the button, and several may match. Without `first()` Playwright would
  // refuse to click on an ambiguous match.
  await main
    .getByRole('button', { name: /^(开始面试|去配置)/ })
    .first()
    .click();
  await launchFromForm(main);
}

/**
 * Picks the heartbeats that carry an `edge`, whatever its value. The fallback is needed because
 * `Object.hasOwn` throws on a missing body.
 */
const switchesOf = (quorvel: Quorvel) =>
  requestsTo(quorvel, '/heartbeat')
    .map(({ body }) => body)
    .filter((beat) => Object.hasOwn(beat ?? {}, 'edge'));

async function pause(quorvel: Quorvel, floating: Page): Promise<void> {
  // The keys come from the preferences, so the test holds for whatever shortcut is set there.
  const { shortcuts } = await askCore(floating, 'prefs:read');
  await quorvel.shell.ask('pressShortcut', shortcuts.togglePause);
  // One such heartbeat is enough, so this wait means something for the first pause of an
  // interview: a later one would be satisfied by the earlier entry.
  await quorvel.until('the pause told', async () => switchesOf(quorvel).length > 0);
  // The last second before the pause may still be on its way to the page, and recognition lasts as long.
  await floating.evaluate(`new Promise((done) => {
    let ticks = 0;
    appBridge.on('interview:timer', () => ++ticks > 1 && done());
  })`);
}

/** Goes on after a pause, until both sides are heard again. */
async function resume(quorvel: Quorvel, floating: Page): Promise<void> {
  const sockets = () => quorvel.server.log.filter(({ status }) => status === 101).length;
  // Status 101 marks a connection that became a WebSocket. The count is taken before the click, or
  // a quick connection would already be in it and the wait would never end. With 2 before, it goes
  // on at 4, one more for each side.
  const before = sockets();
  await floating.getByRole('button', { name: /^继续/ }).click();
  await quorvel.until('recognition again', async () => sockets() >= before + 2);
}

test('the recorded interview, from the login to its end', async () => {
  const quorvel = await startQuorvel({ listens: true });
  // When the last words of a question come late, an early answer would be asked for a second time.
  quorvel.server.areas.recognition.tune({ turn: { earlySilenceMs: 5000 } });
  const main = await quorvel.mainWindow();
  await signIn(main);
  await quorvel.modelsLoaded();
  await launch(quorvel, main);
  const floating = await quorvel.floatingWindow();
  await floating.getByText('技术二面').waitFor();
  await quorvel.until('a running clock', async () => (await shownSeconds(floating)) > 0);
  // The sound is held back until the clock runs, so that the first words fall inside the
  // interview.
  await quorvel.shell.ask('steerSound', 'reset');
  const id = (await askCore(floating, 'interview:context'))?.interviewId;
  expect(await quorvel.windowOf(main)).toMatchObject({ shape: 'minimized' });

  for (const [before, question] of ASKED.entries()) {
    await savedRounds(quorvel, before + 1);
    await floating.getByRole('listbox', { name: '面试官问题' }).getByText(question).waitFor();
  }
  // Narrowed to the two compared fields, because `toEqual` would stumble over any further one. The
  // comparison is polled, as the last paragraph may still be growing.
  const spoken = INTERVIEW.map(({ speaker, text }) => ({ speaker, text }));
  await expect.poll(() => transcriptOf(floating)).toEqual(spoken);

  await typeQuestion(floating, TYPED);
  await floating.locator('.qv-answer-body').getByText('时间复杂度').waitFor();
  await savedRounds(quorvel, ASKED.length + 1);
  await pause(quorvel, floating);
  await resume(quorvel, floating);
  const seconds = await endInterview(quorvel, floating);
  await main.waitForURL(`**/history/${id}`);

  // Heartbeats and requests for answers don't pass this filter. They are looked at separately
  // below.
  const told = /\/(interviews|recovery-scope|qa|report|end)$/;
  // What comes after the end is asked by the page of the stored interview.
  const endAt = quorvel.server.log.findLastIndex(({ request }) => request.endsWith('/end'));
  // The slice includes the end itself. Had there been none, the index would be -1, the slice empty
  // and the comparison would fail.
  const story = quorvel.server.log.slice(0, endAt + 1).filter(({ request }) => told.test(request));
  // `toMatchObject` wants arrays of equal length, so a round saved twice or a second report fails
  // here, as does a changed order.
  expect(story).toMatchObject([
    { request: 'POST /interviews' },
    { request: `GET /knowledge/interviews/${id}/recovery-scope` },
    ...[...ASKED, TYPED].map((question, at) => ({ body: roundOf(question, at + 1) })),
    { request: 'POST /stt/report' },
    { request: `PUT /interviews/${id}/end`, body: { nativeDurationSeconds: seconds } },
  ]);
  expect(story.filter(({ status }) => status !== 200)).toEqual([]);
  const afterTheEnd = quorvel.server.log.slice(endAt + 1);
  // The leading P covers POST, PUT and PATCH, so reading rounds after the end is allowed and
  // writing them isn't.
  expect(afterTheEnd.filter(({ request }) => /^P.*\/(qa|heartbeat)$/.test(request))).toEqual([]);
  const firstOf = (end: string) =>
    quorvel.server.log.findIndex(({ request }) => request.endsWith(end));
  // A missing request would give -1 and pass as the smaller number, but the story above has
  // already shown that this one was sent.
  expect(firstOf('/recovery-scope')).toBeLessThan(firstOf('/heartbeat'));
  const rounds = requestsTo(quorvel, '/generate-answer').map(
    ({ headers }) => headers['x-qv-round'],
  );
  expect(rounds).toEqual(['1', '2', '3', '4', '5']);

  const beats = requestsTo(quorvel, '/heartbeat').map(({ body }) => body);
  expect(beats.slice(0, 3)).toEqual([1, 2, 3].map((sequence) => ({ sequence, paused: false })));
  // `indexOf` compares by identity, which works because both lists hold the same body objects. The
  // very next heartbeat has to be the resumed one, so none is sent during the pause.
  const pausedAt = beats.indexOf(switchesOf(quorvel)[0]);
  expect(beats.slice(pausedAt, pausedAt + 2)).toMatchObject([{ paused: true }, { paused: false }]);
  expect(await quorvel.shell.ask('listWindows')).toMatchObject([{ shape: 'normal' }]);
  expect(endFiles(quorvel)).toEqual([]);
});

/** What strangers get of requests that are one window's own, each sent what that window may send. */
const OWN_REFUSALS = (interviewId: string): Record<string, [sent: unknown, refusal: string]> => ({
  'interview:drain': [{ interviewId }, 'STT_DRAIN_PENDING'],
  'interview:settle-ends': [{}, 'NATIVE_END_SENDER_FORBIDDEN'],
  // These two are refused to everybody for as long as the interview runs.
  'interview:drained': [{}, 'false'],
  'interview:block-launch': [{}, 'false'],
});

test('an interview outlives its floating page, and obeys no foreign frame; a takeover ends it', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const { shell, server } = quorvel;
  const { id, floating: first } = await startInterview(quorvel);
  const { id: windowId } = await quorvel.windowOf(first);
  const bounds = { x: 300, y: 200, width: 800, height: 600 };
  await shell.ask('moveWindow', windowId, bounds);
  await typeQuestion(first, TYPED);
  await savedRounds(quorvel, 1);
  // The clock has to stand still before it is read, for the same number is expected after the
  // crash.
  await pause(quorvel, first);
  const seconds = await shownSeconds(first);

  // The first load is in the log already, so a second entry proves the reload. A request without a
  // body is stringified to undefined, which doesn't match.
  const loads = () => server.log.filter(({ body }) => /did-finish-load/.test(JSON.stringify(body)));
  await shell.ask('crashPage', windowId);
  await quorvel.until('the page loaded again', async () => loads().length > 1);
  // The old page object belongs to the crashed page. The new one must turn out to be in the same
  // window, with the bounds set before.
  await quorvel.forgetPages();
  const floating = await quorvel.floatingWindow();
  await floating.getByText('已暂停 · 计时停止').waitFor();
  expect(await shownSeconds(floating)).toBe(seconds);
  expect(await quorvel.windowOf(floating)).toMatchObject({ id: windowId, bounds, visible: true });
  expect(await askCore(floating, 'floating:is-protected')).toBe(true);

  // A rejection becomes text, so a thrown refusal and a returned `false` can be checked in the
  // same way.
  const askAsStranger = (window: number, name: string, sent: unknown) =>
    shell.ask('requestFromFrame', window, 'https://evil.test/', name, sent).catch(String);
  const family = /^(interview|floating|knowledge-(answer|expansion|screenshot))/;
  // The names come from the table itself, so a request added to these families is tried too, and
  // must give the common refusal unless it is listed above.
  for (const name of Object.keys(REQUESTS).filter((name) => family.test(name))) {
    const [sent, refusal] = OWN_REFUSALS(id)[name] ?? [{}, 'IPC_SENDER_FORBIDDEN'];
    expect(String(await askAsStranger(windowId, name, sent)), name).toContain(refusal);
  }

  await resume(quorvel, floating);
  await shell.ask('steerSound', 'reset');
  await savedRounds(quorvel, 2);
  // The second entry is round 2 although the page was lost in between: the numbering goes on from
  // the typed question.
  expect(requestsTo(quorvel, '/qa')[1]?.body).toMatchObject(roundOf(ASKED[0] ?? '', 2));

  server.areas.liveInterviews.takeOver('web');
  await shell.ask('wake');
  await floating.getByText('这场面试已转到网页版继续').waitFor();
  await clickLast(quorvel, floating, '知道了');
  await quorvel.until('its end settled', async () => endFiles(quorvel).length === 0);
  expect(requestsTo(quorvel, '/stt/report')).toHaveLength(1);
  const main = await quorvel.mainWindow();
  expect(await askCore(main, 'interview:is-active')).toBe(false);
  const mainId = (await quorvel.windowOf(main)).id;
  // Window, request and id are the same in both calls and the answers differ, so it is the asking
  // frame that decides.
  expect([
    await askAsStranger(mainId, 'interview:block-launch', id),
    await askCore(main, 'interview:block-launch', id),
  ]).toEqual([false, true]);
});
