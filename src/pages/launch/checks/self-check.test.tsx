/*
 * Plays the self-check through the real page hook and its dialog, with a made-up computer in place
 * of the core. A test sets what the computer answers, presses buttons by their visible names, and
 * then looks at what the computer was asked and whether the interview went ahead. Time stands
 * still and moves with pass, so limits can be tested to the millisecond. The Computer has to exist
 * before start is called, since the check turns to it at once.
 */
import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { loadGuideRecord } from '#shared/guides/store';
import {
  markScreenSettingsVisited,
  peekRelaunchResume,
} from '#shared/permissions/relaunch-markers';
import { useAuthStore } from '../../frame/session/auth-store';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { playBrowser } from '../../frame/testing/browser';
import { openPage } from '../../frame/testing/open-page';
import { signIn } from '../../frame/testing/sign-in';
import { stopTime } from '../../frame/testing/stop-time';
import { pageClock } from '../../frame/time/page-clock';
import { GuideProvider } from '../../guides/index';
import { Computer } from '../testing/computer';
import { useStartChecks } from './use-start-checks';

/**
 * Shared by all tests; clearAllMocks empties the recorded calls before each one, so the counts
 * below belong to a single test.
 */
const page = {
  proceed: vi.fn(),
  onBeforeRelaunch: vi.fn(),
  onPreviousActive() {},
  onCancelled() {},
};
let computer: Computer;
let pass: (ms: number) => Promise<void>;

function LaunchPage({ resumed }: { resumed: boolean }) {
  const { check, modal } = useStartChecks(page);
  return (
    <>
      <button type="button" onClick={() => check.request(page.proceed, { resumed })}>
        开始
      </button>
      {modal}
    </>
  );
}

// Runs before the beforeEach of a describe block, so the browser, the clock and the session are in
// place when the Computer is made.
beforeEach(() => {
  playBrowser();
  pass = stopTime();
  vi.clearAllMocks();
  signIn('lin');
  // The user from signIn stays as it is and the login check passes. The test of the expired login
  // replaces this with a rejection.
  useAuthStore.setState({ refreshProfile: async () => {} });
});

/**
 * Opens the page and presses its button, but doesn't wait for the check to end. The tests wait for
 * the text or card that they expect.
 */
async function start({ resumed = false } = {}): Promise<void> {
  openPage([
    {
      path: '*',
      element: (
        <GuideProvider>
          <LaunchPage resumed={resumed} />
        </GuideProvider>
      ),
    },
  ]);
  await press('开始');
}

/**
 * Waits until the button is enabled as well as there, because a click on a disabled button does
 * nothing and the test would fail further on, far from the cause.
 */
async function press(name: string): Promise<void> {
  const button = await screen.findByRole<HTMLButtonElement>('button', { name });
  await waitFor(() => expect(button.disabled).toBe(false));
  fireEvent.click(button);
}

/**
 * Finds a guide card by its data-card id, so that these tests don't depend on its wording.
 */
const card = (id: string) =>
  waitFor(() => expect(document.querySelector(`[data-card=${id}]`)).toBeTruthy());
/**
 * Peeks at the marker that lets the check go on after a restart of the app.
 */
const willResume = (): boolean => peekRelaunchResume(localStorage, pageClock.now());

describe('on Windows', () => {
  beforeEach(() => {
    computer = new Computer('win32');
  });

  test('a microphone that is switched off leads to its settings, and is looked at again', async () => {
    computer.microphone = 'denied';
    await start();
    await press('打开麦克风设置');
    expect(computer.asked('window:show')).toHaveLength(1);
    // The first press explains the step and brings up the window. The system settings open after
    // the second one, so nothing may have been asked for yet.
    expect(computer.asked('permission:open-settings')).toEqual([]);
    await press('好，打开系统设置');
    expect(computer.asked('permission:open-settings')).toEqual(['microphone']);
    await screen.findByText('还没检测到 Quorvel 的开关打开');

    computer.microphone = 'granted';
    // Coming back from the settings is played as a focus of the window, which makes the check look
    // at the microphone again.
    fireEvent.focus(window);
    await press('开始面试');
    expect(page.proceed).toHaveBeenCalledOnce();
    // After a start the audio goes on running, unlike after leaving the dialog.
    expect(computer.audio.running).toBe(true);
  });

  test('a black box in captures is mentioned until people have heard enough of it', async () => {
    computer.privacy = { contentProtectionSupport: 'black-box' };
    await start();
    await userEvent.click(await screen.findByLabelText('下次不再提醒'));
    await press('先这样开始');
    expect(usePreferencesStore.getState().interview.preflightCheck).toBe(false);

    // The tick has switched the reminders off, so the same computer now raises no dialog: the
    // second call of proceed comes without another press.
    await press('开始');
    await waitFor(() => expect(page.proceed).toHaveBeenCalledTimes(2));
  });

  test('an expired login offers no start, and leaving stops the preview of the check', async () => {
    useAuthStore.setState({ refreshProfile: () => Promise.reject({ status: 401 }) });
    await start();
    await screen.findByText(/^登录过期了/);
    // The pattern names every button that the footer could hold, so a match for one of them would
    // mean that the outcome wasn't "hard".
    expect(screen.queryByRole('button', { name: /先这样开始|开始面试|重新检测/ })).toBeNull();
    await press('重新登录');
    expect([computer.audio.running, useAuthStore.getState().isLoggedIn]).toEqual([false, false]);
  });

  test('a page that is left during the check starts nothing, not even the microphone', async () => {
    // Held back so that the page can be taken away while the core still owes its answer. Answering
    // before cleanup would test an ordinary start instead.
    let answer = (): void => {};
    computer.answer(
      'interview:prepare-launch',
      () =>
        new Promise((resolve) => {
          answer = () => resolve({ active: false });
        }),
    );
    await start();
    cleanup();
    answer();
    // Ten seconds give timers that were left behind the chance to fire before the test looks.
    await pass(10_000);
    expect(computer.asked('audio:state')).toHaveLength(1);
    expect([page.proceed.mock.calls, computer.audio.running]).toEqual([[], false]);
  });
});

describe('on a Mac without the permission for the screen', () => {
  beforeEach(() => {
    computer = new Computer('darwin');
    computer.screen = 'not-determined';
  });

  test('a prompt that was missed leads to the settings, and those to the restart', async () => {
    computer.answer('permission:relaunch', () => ({ ok: true }) as const);
    await start();
    await card('screen-first');
    expect(document.querySelector('.qv-guide-placeholder')).toBeTruthy();
    await press('去允许');
    await card('prompt-pending');
    // The marker is set while the prompt is still open, since the app may be restarted from there
    // before the page gets another chance to note it.
    expect([page.onBeforeRelaunch.mock.calls.length, willResume()]).toEqual([1, true]);

    // Tests the limit from both sides: after 9999 ms the prompt still counts as pending, and one
    // more makes 10,000 and turns it into a missed one.
    await pass(9999);
    await card('prompt-pending');
    await pass(1);
    await card('prompt-missed');
    await press('打开系统设置');
    await press('好，打开系统设置');
    await press('重开 Quorvel');
    expect(computer.asked('permission:open-settings')).toEqual(['screen']);
    // The count shows that the restart was asked for once, by the last press, and not already when
    // the settings were opened.
    expect(computer.asked('permission:relaunch')).toHaveLength(1);
  });

  test('a refusal is ready for a restart from the settings, until the dialog is left', async () => {
    computer.screen = 'denied';
    await start();
    await card('screen-denied');
    expect(willResume()).toBe(true);
    await press('关闭');
    // Leaving has to take the marker back, or a later start of the app would resume a check that
    // was given up.
    expect([willResume(), page.proceed.mock.calls]).toEqual([false, []]);
  });

  test('a restart that did not help asks for the entry to be made anew', async () => {
    // The marker of the visit and the resumed start belong together: they tell the check that
    // people were in the settings, restarted, and still have no permission.
    markScreenSettingsVisited(localStorage, pageClock.now());
    computer.answer('permission:app-location', () => '/Applications/Quorvel.app');
    await start({ resumed: true });
    await screen.findByText(/点「−」删掉，再点「\+」加回来/);
    expect(computer.asked('window:show')).toEqual([]);
    await press('列表里没有 Quorvel？');
    // The path is what the core gave for permission:app-location, and it helps people to find the
    // app when they add it by hand.
    expect(await screen.findByText('/Applications/Quorvel.app')).toBeTruthy();
  });

  // A fixed text is matched whole, while the pattern matches just the beginning of a longer
  // sentence.
  test.each([
    ['interview-active', '面试结束后再试'],
    ['reset-failed', /^没能重新问/],
  ])('a reset of the microphone that is refused as %s says so', async (reason, text) => {
    computer.microphone = 'denied';
    computer.answer('permission:reset-microphone', () => ({ ok: false, reason }) as const);
    await start();
    await press('列表里找不到 Quorvel？');
    await press('让系统重新问一次');
    expect(await screen.findByText(text)).toBeTruthy();
  });
});

test('meeting sound that is heard counts as the sound test of the first steps', async () => {
  computer = new Computer('darwin');
  await start();
  // The levels are sent again on each try of waitFor, because the check may not be listening yet
  // at the first. Both kinds are sent, and the record must then belong to the signed-in user
  // "lin".
  await waitFor(() => {
    for (const kind of ['input', 'output'] as const)
      computer.tell(`audio:${kind}-level`, { rms: 0.1, ts: 0 });
    expect(loadGuideRecord(localStorage, 'lin', 'setup').extra).toEqual({ audioOk: true });
  });
});
