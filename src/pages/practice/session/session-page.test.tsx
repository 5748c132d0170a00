/*
 * Tests the whole practice session page against a played server and a played core, from the first
 * question to the report. The tests act as a person would, by pressing buttons and typing, while
 * the core supplies speech, silence and expiry and the server is steered to fail or wait.
 * Expectations look at the visible text, the requests sent and the calls made to the core.
 * Preferences, steering and core replies are set before the step that meets them.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { PermissionCheckResult } from '#shared/permissions/permission';
import type { PracticeAnswerRequest } from '#shared/practice/records';
import { SEED_PRACTICE_ID } from '../../../../stand-ins/server/areas/practice/seed';
import { newCue } from '../../../../stand-ins/server/steering';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { signInOn } from '../../frame/testing/on-the-server';
import { pressWhenReady } from '../../frame/testing/press';
import { playServer } from '../../frame/testing/server';
import { ConfirmDialog } from '../../frame/widgets/dialog';
import { openPractice } from '../testing/open-practice';
import { bodiesSent } from '../testing/person';
import { PracticeCore } from '../testing/played-core';
import { createSession, FULL_ANSWER } from '../testing/sessions';
import { PracticeSessionRoute } from './session-page';

const ANSWER = 'POST /practice/sessions/{id}/turns/{turn}/answer';

/**
 * One server serves all the tests, whereas the core is new before each, so the calls it has
 * recorded belong to the running test alone.
 */
const server = await playServer();
let core: PracticeCore;
beforeEach(() => {
  core = new PracticeCore();
  signInOn(server);
});

const open = (id: string): void =>
  openPractice('/practice/session/:id', <PracticeSessionRoute />, `/practice/session/${id}`);
/**
 * Reads the requests at the moment of the call, so it has to be called after the step it checks.
 */
const answers = () => bodiesSent<PracticeAnswerRequest>(server, ANSWER);
/**
 * Looks the box up afresh each time, because it is there only while the person types.
 */
const box = () => screen.findByLabelText<HTMLTextAreaElement>('打字作答');

/**
 * Returns once the caption of the first question shows, so the tests can go on with getByText,
 * which doesn't wait.
 */
async function openRunning(): Promise<string> {
  const id = await createSession();
  open(id);
  await screen.findByText('第 1 题 · 自我介绍');
  return id;
}

test('a typed answer is asked for more once, and outlasts a network that fails', async () => {
  // Set before the page opens, so that the first question already starts with typing.
  await usePreferencesStore.getState().update({ interview: { practiceDefaultTyping: true } });
  // The answer request that comes next loses its reply, which to the page looks like a broken
  // network.
  server.steer.next(ANSWER).dropReply();
  await openRunning();
  screen.getByText('可以先想 30 秒，想好再开口');
  fireEvent.change(await box(), { target: { value: '我做了五年前端，最近两年负责结算页。' } });
  fireEvent.keyDown(await box(), { key: 'Enter', ctrlKey: true });
  await pressWhenReady('补充一下');
  await pressWhenReady('提交');
  await screen.findByText('网络不稳，回答已保留，可以重试');
  await pressWhenReady('重试');
  await screen.findByText(/^第 2 题 · 来自简历/);

  const [first, retry] = answers();
  // The retry has to carry the same request key as the first try; that is how a repeat can be told
  // from a second answer.
  expect(retry).toMatchObject({
    requestKey: first?.requestKey,
    text: first?.text,
    inputMode: 'TEXT',
  });
  // Checked together: the box is empty for the new question, and voice capture was never started
  // for someone who types.
  expect([(await box()).value, core.asked('practice:start-capture')]).toEqual(['', []]);
});

test('who is asked for more and types it isn’t disturbed when that is enough', async () => {
  await usePreferencesStore.getState().update({ interview: { practiceDefaultTyping: true } });
  await openRunning();
  fireEvent.change(await box(), { target: { value: '我做了五年前端。' } });
  await pressWhenReady('提交');
  await screen.findByText('再多说两句？');
  // The caret is put at the very start, in front of the words already there. If it jumped to the
  // end when the prompt goes away, the rest of the typing would land behind the old text and the
  // next check would fail.
  const beginning = { initialSelectionStart: 0, initialSelectionEnd: 0 };
  await userEvent.type(await box(), '最近两年主要做结算页，', beginning);
  expect((await box()).value).toBe('最近两年主要做结算页，我做了五年前端。');
  expect(screen.queryByText('再多说两句？')).toBeNull();
});

test('a question that is skipped is followed by one that no answer leads to', async () => {
  await openRunning();
  act(() => core.hearSentence('a', FULL_ANSWER));
  await pressWhenReady('我答完了');
  await screen.findByText(/^第 2 题 · /);
  // The cue holds back the reply to the skip, so that the page can be looked at while it still
  // prepares the next question.
  const cue = newCue();
  server.steer.next('POST /practice/sessions/{id}/turns/{turn}/skip').until(cue).work();
  // Half an answer is in hand when the skip is pressed, which is the case where the page might
  // wrongly speak of an answer.
  act(() => core.hearPartial('b', '说到一半'));
  await pressWhenReady('跳过此题');
  await screen.findByText('正在准备题目…');
  // The pattern needs at least one character before or after the phrase, so an element with just
  // those words passes, while a sentence about the answer doesn't.
  expect(screen.queryByText(/你的回答.+|.+你的回答/)).toBeNull();
  cue.give();
  await screen.findByText(/^第 3 题 · /);
});

test('a microphone that is refused on the way back to voice is named as refused', async () => {
  await usePreferencesStore.getState().update({ interview: { practiceDefaultTyping: true } });
  // The cast lets the reply carry the one field that matters here.
  core.answer('permission:ask-microphone', () => ({ granted: false }) as PermissionCheckResult);
  await openRunning();
  await pressWhenReady('改为语音');
  expect((await screen.findByRole('alert')).textContent).toContain('没有麦克风权限');
  // The button to go back to voice is gone because the microphone now has a failure on record.
  expect(screen.queryByText('改为语音')).toBeNull();
});

test('Escape calls the countdown off, and a lost microphone leaves the words to be typed on', async () => {
  await openRunning();
  screen.getByText('请在安静的环境下作答');
  // A finished sentence followed by the end of the turn is what starts the countdown.
  act(() => {
    core.hearSentence('a', FULL_ANSWER);
    core.tell('practice:turn-ended');
  });
  expect(document.activeElement?.textContent).toBe('继续作答');
  // Sent to the window and not to the focused button, as that is where the overlay listens.
  fireEvent.keyDown(window, { key: 'Escape' });
  // The controls are back and the words survived the cancelled countdown, so they can be sent by
  // hand.
  await pressWhenReady('我答完了');
  await screen.findByText(/^第 2 题 · /);
  expect(screen.queryByText('请在安静的环境下作答')).toBeNull();

  // The browser exposes onLine through a getter, so the getter is replaced; the event further down
  // is what tells the page to look. It is restored afterwards, or later tests would run offline.
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  onTestFinished(() => onLine.mockRestore());
  fireEvent(window, new Event('offline'));
  screen.getByText(/^网络不稳，正在重连/);
  // The recogniser fails after a partial sentence, and those words must turn up in the box.
  act(() => {
    core.hearPartial('b', '说到一半');
    core.tell('practice:capture-error', { code: 'STT_UNAVAILABLE' });
  });
  expect((await box()).value).toBe('说到一半');
  screen.getByText('语音识别暂时不可用，已改为打字作答');
});

test('a second press of Enter on 现在提交 doesn’t answer the question for more', async () => {
  await openRunning();
  act(() => {
    core.hearSentence('a', '我做了五年前端。');
    core.tell('practice:turn-ended');
  });
  fireEvent.click(screen.getByText('现在提交'));
  // Checked right after the click, without waiting: the button that says the answer is enough
  // mustn't be there yet for a second Enter to hit. The line below then waits for it to come.
  expect(screen.queryByText('补充一下')).toBeNull();
  await screen.findByText('补充一下');
});

test('a question from elsewhere in the window holds the spoken answer back until it is answered', async () => {
  await openRunning();
  // Each call reports silence once more, so the same signal can be tried before, during and after
  // the dialog.
  const fallSilent = () => act(() => core.tell('practice:turn-ended'));
  const isAboutToSend = () => screen.queryByText('继续作答') !== null;
  act(() => core.hearSentence('a', FULL_ANSWER));
  fallSilent();
  expect(isAboutToSend()).toBe(true);

  const answer = { confirmLabel: '退出', onConfirm() {}, onCancel() {} };
  // Rendered as a separate React tree, so the page can't learn of the dialog through its own props
  // or state.
  const question = render(<ConfirmDialog open title="确认退出登录？" {...answer} />);
  fallSilent();
  expect(isAboutToSend()).toBe(false);
  // Removing the dialog stands for answering it; only after that does silence start a countdown
  // again.
  question.unmount();
  fallSilent();
  expect(isAboutToSend()).toBe(true);
});

test('who leaves is asked, and gets where they wanted with their words saved', async () => {
  const sessionId = await openRunning();
  fireEvent.click(screen.getByText('leave'));
  // Nothing has been said so far, and the question says so. Turning it down keeps the session
  // going, which the words heard next rely on.
  await screen.findByText('还没答题，确定结束吗？');
  await pressWhenReady('继续练');
  act(() => core.hearPartial('a', '说到一半'));
  fireEvent.click(screen.getByText('leave'));
  await pressWhenReady('结束并离开');
  await screen.findByText('at /elsewhere');
  // The list holds exactly one answer, so the partial words were sent once, and on leaving.
  expect(answers()).toMatchObject([{ text: '说到一半' }]);
  expect(core.asked('practice:end')).toContainEqual(expect.objectContaining({ sessionId }));
});

test('the screen stays on while the practice goes on, and a lock that comes too late is given back', async () => {
  // Each lock that is granted is kept here in order, so the list shows both how many were taken
  // and which have been given back.
  const locks: { released: boolean }[] = [];
  // Requests wait for this promise. Replacing it later delays the locks that are asked for from
  // then on.
  let isGranted = Promise.resolve();
  async function request() {
    await isGranted;
    const lock = {
      released: false,
      async release() {
        lock.released = true;
      },
    };
    locks.push(lock);
    return lock;
  }
  Object.defineProperty(navigator, 'wakeLock', { value: { request }, configurable: true });
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'wakeLock'));
  // Compares the whole list, so a lock too many fails just as one that isn't released does.
  const areReleased = (...expected: boolean[]) =>
    vi.waitFor(() => expect(locks.map(({ released }) => released)).toEqual(expected));
  /** The browser takes the lock from a page that is hidden. */
  function hideAndShow(): void {
    for (const lock of locks) lock.released = true;
    // One event for hiding and one for showing; after the pair just one new lock is expected.
    for (let change = 0; change < 2; change++) fireEvent(document, new Event('visibilitychange'));
  }

  await openRunning();
  await areReleased(false);
  hideAndShow();
  await areReleased(true, false);
  const cue = newCue();
  // From here on a lock is granted only at the cue, which is given after the session has expired.
  isGranted = cue.given;
  hideAndShow();
  act(() => core.tell('practice:expired', { reason: 'expired' }));
  cue.give();
  // The first two were marked by hideAndShow. The third came after the end, so it is true only if
  // the page called release on it.
  await areReleased(true, true, true);
});

test('a window that is put away while it asks about leaving shows the report, not what nobody confirmed', async () => {
  const sessionId = await openRunning();
  fireEvent.click(screen.getByText('leave'));
  await screen.findByText('还没答题，确定结束吗？');
  // The question about leaving is still open, so the report must win over the place the person had
  // asked for.
  act(() => core.tell('practice:put-away'));
  await screen.findByText(`at /practice/report/${sessionId}`);
});

// Each row names the button pressed, the confirmation, the way out of the failure and the statuses
// the server gave. The first row fails with 503 and succeeds on retry; the second gives up after
// one try; the third is refused with 409.
test.for([
  ['leave', '结束并离开', '重试', [503, 200]],
  ['结束练习', '结束练习', '仍然结束', [503]],
  ['结束练习', '结束练习', '知道了', [409]],
] as const)(
  'an answer that can’t be saved after "%s" and "%s" waits for "%s", whatever else leads away',
  async ([wish, deed, decision, statuses]) => {
    await openRunning();
    server.steer.next(ANSWER).refuse(statuses[0]);
    act(() => core.hearPartial('a', '说到一半'));
    fireEvent.click(screen.getByText(wish));
    await pressWhenReady(deed);
    await screen.findByText('当前这题的回答没保存成功');
    // A 409 offers no retry, so that row expects 0 such buttons and the 503 rows expect 1.
    expect(screen.queryAllByText('重试')).toHaveLength(statuses[0] === 409 ? 0 : 1);
    // A further wish to leave mustn't end the session while the unsaved answer waits for a
    // decision, but it is remembered: even the rows that began by ending the practice arrive
    // elsewhere.
    fireEvent.click(screen.getByText('leave'));
    expect(core.asked('practice:end')).toEqual([]);
    await pressWhenReady(decision);
    await screen.findByText('at /elsewhere');
    const tries = server.log.filter(({ request }) => request.endsWith('/answer'));
    expect(tries.map(({ status }) => status)).toEqual(statuses);
    expect(core.asked('practice:end')).toHaveLength(1);
  },
);

test.for([
  ['time is up', () => core.tell('practice:expired', { reason: 'expired' }), /已保存本题回答/],
  ['the window is put away', () => core.tell('practice:put-away'), /^at .practice.report/],
] as const)(
  'when %s, the page says that it saves, and not that it listens',
  async ([, end, shown]) => {
    await openRunning();
    const cue = newCue();
    // The reply to the end call waits for the cue, which keeps the page in its saving state long
    // enough to be read.
    core.answer('practice:end', async () => {
      await cue.given;
      return { durable: true, ended: true, saved: true };
    });
    act(() => core.hearPartial('a', '说到一半'));
    act(end);
    // Waits until the core has been asked; from then until the cue the saving text must stand
    // alone.
    await vi.waitFor(() => expect(core.asked('practice:end')).toHaveLength(1));
    screen.getByText('正在保存你的回答');
    expect(screen.queryByText(/正在听|在听你说/)).toBeNull();
    cue.give();
    await screen.findByText(shown);
  },
);

// Covers both ways to be asked about ending. The question must stop a running countdown, silence
// under it must not start another, and after going on the next silence must.
test.for(['leave', '结束练习'])(
  'a countdown stops at the question that follows "%s", and none begins under it',
  async (wish) => {
    await openRunning();
    act(() => {
      core.hearSentence('a', FULL_ANSWER);
      core.tell('practice:turn-ended');
    });
    fireEvent.click(screen.getByText(wish));
    const goOn = await screen.findByText('继续练习');
    // This silence comes while the question is still open, so no countdown may appear.
    act(() => core.tell('practice:turn-ended'));
    expect(screen.queryByText('继续作答')).toBeNull();
    fireEvent.click(goOn);
    act(() => core.tell('practice:turn-ended'));
    screen.getByText('继续作答');
  },
);

// One session is already finished and leads to its report; the other doesn't exist and gets a
// message.
test.for([
  [SEED_PRACTICE_ID, `at /practice/report/${SEED_PRACTICE_ID}`],
  ['unknown', '这场练习已不存在'],
])('the session %s is over, and the core isn’t troubled', async ([id = '', shown = '']) => {
  open(id);
  await screen.findByText(shown);
  // Neither may attach to the core, as there is no running session to hold on to.
  expect(core.asked('practice:attach')).toEqual([]);
});
