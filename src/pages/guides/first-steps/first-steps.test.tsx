/*
 * Plays the first steps from the gate to the first practice, against a server and a core that the
 * tests steer. A test signs in first, which sets up the core's answers and the user's id, and then
 * launches, as often as it needs. A launch renders everything anew under a new boot id, while
 * storage and session stay, as after a restart. The core's answers read the shared variables only
 * when asked, so a test can change the microphone midway. Time is stopped, and `pass` moves it on.
 */
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Outlet, useLocation } from 'react-router-dom';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  clearOnboardingReminder,
  readOnboardingReminder,
} from '#shared/guides/onboarding-reminder';
import {
  loadGuideRecord,
  resetGuideProgressForUser,
  saveGuideSettings,
} from '#shared/guides/store';
import type { PermissionStatus } from '#shared/permissions/permission';
import { LOGIN } from '../../../../stand-ins/server/seed';
import { productEvents } from '../../frame/api/product-events/product-events';
import { useAuthStore } from '../../frame/session/auth-store';
import { FakeCore } from '../../frame/testing/fake-core';
import { holdReply, signInOn } from '../../frame/testing/on-the-server';
import { openPage } from '../../frame/testing/open-page';
import { press } from '../../frame/testing/press';
import { playServer } from '../../frame/testing/server';
import { stopTime } from '../../frame/testing/stop-time';
import { Dialog } from '../../frame/widgets/dialog';
import { lastReadResumes, readResumesAnew } from '../../resumes/index';
import { GuideProvider } from '../guide-provider';
import { OnboardingGate } from './onboarding-gate';
import { OnboardingPage } from './onboarding-page';
import { OnboardingReminderBanner } from './reminder-banner';

const NEWCOMER = '19900007777';

const server = await playServer();
let core: FakeCore;
let microphone: PermissionStatus;
/**
 * Isn't set back between tests, so no two launches in this file share a boot id.
 */
let launches = 0;
let userId = '';
let pass: (ms: number) => Promise<void>;

beforeEach(() => {
  microphone = 'not-determined';
  pass = stopTime();
  // Takes the spies away even after a failure; otherwise the `setItem` that stores nothing would
  // stay in force for the tests after it.
  onTestFinished(() => void vi.restoreAllMocks());
});

function signIn(phone: string, platform = 'darwin'): void {
  core = new FakeCore(platform);
  // A function and not a fixed object, so that each check gives the microphone's state of that
  // moment.
  const permission = () => ({
    status: microphone,
    granted: microphone === 'granted',
    message: '',
    shouldBlock: false,
  });
  core.answer('permission:check', permission);
  // Asking grants it for good: the checks that follow see `granted` too.
  core.answer('permission:ask-microphone', () => {
    microphone = 'granted';
    return permission();
  });
  core.answer('app:boot-id', () => `launch ${launches}`);
  // The size fits the content: `%PDF-1.7` is eight characters long.
  core.answer('file:open', () => ({
    fileName: '简历.pdf',
    filePath: '',
    fileSize: 8,
    fileBase64: btoa('%PDF-1.7'),
  }));
  signInOn(server, phone);
  // Comes after the sign-in, which puts the user into the store; the storage helpers need this id.
  userId = useAuthStore.getState().user?.id ?? '';
}

/**
 * Stands for the pages outside the first steps. It shows the address as text and keeps the
 * navigation's state in an attribute, so that a test can read where it was led and with what.
 */
function Elsewhere() {
  const { pathname, search, state } = useLocation();
  return <output data-state={JSON.stringify(state)}>{`at ${pathname}${search}`}</output>;
}

function launch(at = '/'): void {
  // Removes the launch before, whose texts the queries would find otherwise. The count goes up
  // before rendering, since the gate may ask for the boot id at once.
  cleanup();
  launches += 1;
  const gated = (
    <OnboardingGate>
      <Elsewhere />
      <OnboardingReminderBanner />
    </OnboardingGate>
  );
  const children = [
    { path: '/onboarding', element: <OnboardingPage /> },
    { path: '*', element: gated },
    { path: '/', element: gated },
  ];
  openPage(
    [
      {
        element: (
          <GuideProvider>
            <Outlet />
          </GuideProvider>
        ),
        children,
      },
    ],
    at,
  );
}

async function finishParsing(): Promise<void> {
  // The first title is blank on purpose: the position has to come from the second entry.
  const parsedData = { experience: [{ title: ' ' }, { title: '数据分析师' }] };
  const resume = { id: 'r1', fileName: '简历.pdf', parseStatus: 'COMPLETED', parsedData };
  server.steer.always('GET /resumes').answer([resume]);
  // The new answer must be in place before this, which makes the app fetch the list again and
  // learn that the parsing is over.
  await act(readResumesAnew);
}

/**
 * Waits for whichever comes first, a page or a step, and returns its text, so that a failure tells
 * where the user ended up.
 */
const arrival = async () => (await screen.findByText(/^at |^第 \d 步 \//)).textContent;

// A newcomer has four steps on macOS, which are welcome, microphone, résumé and practice. On
// Windows there are three, as the start leads straight to the résumé.
test.each<[string, string, string, PermissionStatus, string]>([
  ['a newcomer on macOS', NEWCOMER, 'darwin', 'not-determined', '第 1 步 / 共 4 步'],
  ['a newcomer on Windows', NEWCOMER, 'win32', 'unknown', '第 1 步 / 共 3 步'],
  ['somebody who has denied the microphone', LOGIN.phone, 'win32', 'denied', '第 1 步 / 共 3 步'],
  ['somebody who is set up', LOGIN.phone, 'win32', 'not-determined', 'at /'],
])('the way home for %s', async (_, phone, platform, status, expected) => {
  microphone = status;
  signIn(phone, platform);
  launch();
  expect(await arrival()).toBe(expected);
});

test('other pages, and guides that are paused, wait for no check', () => {
  signIn(NEWCOMER);
  launch('/jobs');
  // `getByText` doesn't wait, unlike `arrival`, so the page has to be there without any reply.
  expect(screen.getByText('at /jobs')).toBeTruthy();
  saveGuideSettings(localStorage, userId, { pausedAll: true });
  launch();
  expect(screen.getByText('at /')).toBeTruthy();
});

test('a list of résumés that fails or comes late sends nobody to the first steps', async () => {
  signIn(LOGIN.phone, 'win32');
  server.steer.always('GET /resumes').refuse(500);
  launch();
  expect(await arrival()).toBe('at /');

  server.steer.always('GET /resumes').staySilent();
  launch();
  // Time may pass only once the request is out, so that the three seconds count as waiting for the
  // list.
  await waitFor(() => expect(server.log.at(-1)?.request).toBe('GET /resumes'));
  await pass(3000);
  expect(await arrival()).toBe('at /');
});

test('"later" leads home, which reminds in three launches; after a reset the first steps are back', async () => {
  signIn(NEWCOMER);
  launch();
  await press('以后再说');
  expect(await screen.findByText('新手引导还差 3 步')).toBeTruthy();
  // The home page right after "later" is the first of the three launches, so two more remind and
  // the next one doesn't.
  for (const reminds of [true, true, false]) {
    launch();
    // The gate has noted its check for this launch by then. Without this wait a missing banner
    // could just be one that hasn't come yet.
    await waitFor(() =>
      expect(localStorage.getItem('quorvel:guide-setup-checked')).toBe(
        `launch ${launches}|${userId}`,
      ),
    );
    expect(screen.queryByText('新手引导还差 3 步') !== null).toBe(reminds);
  }

  resetGuideProgressForUser(localStorage, userId);
  clearOnboardingReminder(localStorage, userId);
  launch();
  expect(await arrival()).toBe('第 1 步 / 共 4 步');
});

test('a storage that keeps nothing doesn’t lock anybody into the first steps', async () => {
  signIn(NEWCOMER);
  // `localStorage` inherits `setItem` from this prototype, so the spy catches its writes wherever
  // they are made. "Later" can't be remembered then, and must lead home all the same.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {});
  launch();
  await press('以后再说');
  expect(await screen.findByText('at /')).toBeTruthy();
});

test('by keyboard from the welcome into a first practice', async () => {
  signIn(NEWCOMER);
  const track = vi.spyOn(productEvents, 'track');
  launch();
  // Nothing is clicked here: each step has to move the focus to its main button by itself, or the
  // wait fails.
  for (const name of ['开始', '允许麦克风', '下一步', '上传简历']) {
    await waitFor(() => expect(document.activeElement?.textContent).toBe(name));
    await userEvent.keyboard('{Enter}');
  }
  await screen.findByText('正在读简历…');
  expect(document.activeElement?.textContent).toBe('练一场模拟练习');

  await finishParsing();
  await screen.findByText('（从简历读取）');
  // Typed after the title from the résumé, this makes 数据分析师助理, and the space at the end is gone
  // from the prefill below. Enter and Escape in the field must neither start the practice nor
  // leave the steps, as the button is still pressed afterwards.
  await userEvent.type(screen.getByRole('textbox'), '助理 {Enter}{Escape}');
  await press('开始练习');

  const { dataset } = await screen.findByText('at /practice?from=onboarding');
  expect(JSON.parse(dataset.state ?? '')).toEqual({
    prefill: { position: '数据分析师助理', questionCount: 3 },
    autoStart: true,
  });
  expect(loadGuideRecord(localStorage, userId, 'setup').completedVersion).toBe(3);
  // Each call becomes one line: the event's name without its first 11 characters, then the values
  // of its properties in their order. `step_viewed mic 1 4` is thus the second step of four,
  // counted from 0.
  expect(
    track.mock.calls.map(
      ([name, ...props]) => `${name.slice(11)} ${props.flatMap(Object.values).join(' ')}`,
    ),
  ).toEqual([
    'step_viewed welcome 0 4',
    'step_done welcome',
    'step_viewed mic 1 4',
    'permission microphone not-determined',
    'permission microphone granted',
    'step_done mic',
    'step_viewed resume 2 4',
    'step_done resume',
    'step_viewed practice 3 4',
    'step_done practice',
  ]);
});

test('a résumé that arrives late neither ends the next step nor takes what is typed there', async () => {
  signIn(NEWCOMER, 'win32');
  const upload = holdReply('uploadResume');
  launch();
  await press('开始');
  await press('上传简历');
  // The server has taken the upload, but its reply is held back until the user has skipped ahead
  // and begun to type.
  await upload.answered;
  await press('跳过');
  await userEvent.type(screen.getByRole('textbox'), '运营');
  await upload.deliver();
  await screen.findByText('正在读简历…');
  await finishParsing();

  // Goes to whatever has the focus, unlike `type`, which clicks the field first. So it also proves
  // that the late résumé hasn't moved the focus.
  await userEvent.keyboard('专员');
  expect([await arrival(), screen.getByRole<HTMLInputElement>('textbox').value]).toEqual([
    '第 3 步 / 共 3 步',
    '运营专员',
  ]);
});

test('a list of résumés that didn’t load keeps nobody from the first practice', async () => {
  server.steer.always('GET /resumes').refuse(429);
  signIn(LOGIN.phone, 'win32');
  launch('/onboarding?manual=1');
  await press('开始');
  for (const step of [2, 3]) {
    await screen.findByText(new RegExp(`^第 ${step} 步 /`));
    await press('跳过');
  }
  await screen.findByText('开始练习');
  // A list that couldn't be read isn't taken for an empty one, which would send the user back to
  // upload.
  expect(screen.queryByText('先传简历')).toBeNull();
});

test('Escape in a dialog over the first steps is meant for the dialog', async () => {
  signIn(NEWCOMER);
  launch();
  await arrival();
  render(<Dialog open title="帮助改进" />);
  await userEvent.keyboard('{Escape}');
  // Escape on the steps themselves arms the reminder, as the last test shows; here the dialog gets
  // the key.
  expect(readOnboardingReminder(localStorage, userId).armed).toBe(false);
});

test.each([
  [1500, '下一步'],
  [63_000, '去系统设置'],
])('a microphone that is granted in the settings after %i ms', async (delayMs, label) => {
  microphone = 'denied';
  signIn(LOGIN.phone);
  launch();
  await press('开始');
  fireEvent.keyDown(document.body, { key: 'ArrowRight' });
  await pass(0);
  // Moves on in steps of 1500 ms, once for the first row and 42 times for the second. A grant is
  // noticed after the short wait, but after the long one the button still points to the settings.
  for (let passedMs = 0; passedMs < delayMs; passedMs += 1500) await pass(1500);
  microphone = 'granted';
  await pass(1500);
  expect(document.querySelector('.ant-btn-primary')?.textContent).toBe(label);
});

test('a wrong drop uploads nothing, the practice leads back to the résumé, and Escape leaves it for later', async () => {
  signIn(NEWCOMER, 'win32');
  launch();
  await press('开始');
  const files = [new File([''], 'a.pdf'), new File([''], 'b.pdf')];
  fireEvent.drop(screen.getByText(/把简历拖到这里/), { dataTransfer: { files, items: [] } });
  expect((await screen.findByRole('alert')).textContent).toContain('只支持 PDF');
  // The refused drop has left no résumé in the list.
  expect(lastReadResumes()).toEqual([]);

  await press('跳过');
  expect(screen.getByText('已跳过').closest('li')?.textContent).toContain('上传简历');
  await press('先传简历');
  // One step back from the practice, which is the third of three here.
  expect(await arrival()).toBe('第 2 步 / 共 3 步');
  await userEvent.keyboard('{Escape}');
  expect(await screen.findByText('新手引导还差 1 步')).toBeTruthy();
  expect(readOnboardingReminder(localStorage, userId).armed).toBe(true);
});
