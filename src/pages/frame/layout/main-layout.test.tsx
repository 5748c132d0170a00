/*
 * Opens the whole layout against a played server and a fake core, and checks how it reacts to what
 * the core answers and tells. Each test first sets the answers, because the layout asks the core
 * by itself once it is mounted, and then opens the window. From there core.tell plays news that
 * arrives later, and core.heard shows what the window has sent. The stores are the real ones, so
 * the tests read and prepare state through them.
 */
import { act, cleanup, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { defaultPrefsFor } from '#shared/prefs/prefs';
import type { UpdateState } from '#shared/updates/update-state';
import { useAuthStore } from '../session/auth-store';
import { usePreferencesStore } from '../stores/preferences-store';
import { useUpdateStore } from '../stores/update-store';
import { playBrowser } from '../testing/browser';
import { FakeCore } from '../testing/fake-core';
import { serverIsBack } from '../testing/on-the-server';
import { openPage } from '../testing/open-page';
import { playServer } from '../testing/server';
import { signIn } from '../testing/sign-in';
import { MainLayout } from './main-layout';

const INFO = { version: '2.1.0', releaseNotes: null };
/**
 * A plain offer without a download. Tests spread it and override just the fields that they are
 * about.
 */
const OFFERED: UpdateState = {
  stage: 'available',
  info: INFO,
  downloaded: false,
  progress: null,
  error: null,
  errorStage: null,
  forced: null,
  forcedDownloadFailed: null,
};

const server = await playServer();
let core: FakeCore;
beforeEach(() => {
  // A catch-all, so that whatever the layout requests on opening gets an answer without each test
  // having to name it.
  server.steer.always('*').answer({});
  playBrowser();
  // Every test gets a core of its own, since the tests look through everything that it has heard.
  core = new FakeCore('win32');
  signIn('7b0a5f5e-6a43-4a1b-8a8f-0d9b6b1d2c11');
});

/** The layout with a page in it, and the login page beside it. */
const openMainWindow = (): void =>
  openPage([
    { path: '/login', element: <p>login page</p> },
    { element: <MainLayout />, children: [{ path: '/', element: <p>home page</p> }] },
  ]);

test('a login that ends during an interview leads to the login page', async () => {
  openMainWindow();
  core.tell('interview:login-expired', { errorCode: 'SESSION_REPLACED' });
  expect(await screen.findByText('login page')).toBeTruthy();
  expect(useAuthStore.getState().isLoggedIn).toBe(false);
});

test('an interview whose end only the core’s memory holds is no secret', async () => {
  // One end is still pending, and it is also the one counted as volatile. The window has to say so
  // and yet stay on its page.
  const end = { notice: null, pending: 1, invalid: false, volatile: 1 };
  core.answer('interview:settle-ends', () => end);
  openMainWindow();
  expect(await screen.findByText(/结束记录未能保存到本机/)).toBeTruthy();
  expect(screen.getByText('home page')).toBeTruthy();
});

test('ends that found no server are sent once it is back, and lead nobody away', async () => {
  const notice = '3c9d6f0e-52b7-4a55-9d0a-6f1b2c3d4e5f';
  const end = { notice, pending: 0, invalid: false, volatile: 0 };
  // Counts how often the window has asked the core to settle ends, which shows both that it tries
  // again and that it stops.
  const asked = () => core.heard.filter(([name]) => name === 'interview:settle-ends').length;
  core.answer('interview:settle-ends', () => {
    // The first ask fails, the next one brings the end. The return of the server is what has to
    // cause that second ask.
    if (asked() === 1) throw new Error('NATIVE_END_SCOPE_UNAVAILABLE');
    return end;
  });
  openMainWindow();
  await waitFor(() => expect(asked()).toBe(1));
  await act(async () => serverIsBack());
  await waitFor(() => expect(asked()).toBe(2));
  // Nothing is pending after the second ask, so another return of the server must not lead to a
  // third. The count stays at 2, and the home page stays open although the end carried a notice.
  await act(async () => serverIsBack());
  expect([asked(), screen.getByText('home page').isConnected]).toEqual([2, true]);
});

test('changed shortcuts are explained once, after the interview', async () => {
  const { app } = defaultPrefsFor('win32');
  usePreferencesStore.setState({ app: { ...app, shortcutNoticePending: true } });
  // Set before the window opens, so that the very first render already holds the notice back.
  // Otherwise the check right after opening would find it.
  useUpdateStore.getState().setInterviewActive(true);
  openMainWindow();
  expect(screen.queryByText(/快捷键换了一组/)).toBeNull();

  core.tell('interview:active', { active: false });
  expect(await screen.findByText(/标记问题 Ctrl/)).toBeTruthy();
  await userEvent.click(screen.getByRole('button', { name: '知道了' }));
  // Only the one changed field goes to the core, not the whole set of app preferences.
  await waitFor(() =>
    expect(core.heard).toContainEqual(['prefs:update', { app: { shortcutNoticePending: false } }]),
  );
});

test('a shortcut that another program holds is named, also when it was taken before', async () => {
  // With notify set to false the toast would stay away, so it is true here.
  const conflict = { message: 'Ctrl+Alt+H 被别的软件占用了', actions: [], notify: true };
  core.answer('screenshot:shortcut-conflict', () => conflict);
  openMainWindow();
  expect(await screen.findByText(conflict.message)).toBeTruthy();

  // The first conflict was the answer to a question of the window, this one is pushed by the core.
  // Both ways have to end in a toast.
  core.tell('shortcut:conflict', { ...conflict, message: '有 2 个快捷键被占用了' });
  expect(await screen.findByText('有 2 个快捷键被占用了')).toBeTruthy();
});

test('a window that opens late catches up with the core, which sends what it still holds', async () => {
  core.answer('interview:is-active', () => true);
  core.answer('update:state', () => OFFERED);
  openMainWindow();
  await waitFor(() =>
    expect(useUpdateStore.getState()).toMatchObject({ interviewActive: true, info: INFO }),
  );
  const { token, user } = useAuthStore.getState();
  // Read from the store rather than written out, as the replay has to carry the token and the user
  // id of whoever is signed in.
  const login = { token, ownerId: user?.id };
  await waitFor(() => expect(core.heard).toContainEqual(['practice:replay-ends', login]));
});

test('a download that moves while the core is asked hides neither the update nor that it is forced', async () => {
  const progress = { percent: 60, transferred: 6, total: 10, bytesPerSecond: 2 };
  const forced = { version: '2.1.0', minVersion: '2.1.0', reason: '', cta: '', source: '' };
  core.answer('update:state', (): UpdateState => {
    // The progress is told while the question is still being answered, so it reaches the window
    // before the answer does. That answer has progress null from OFFERED. The store must end up
    // with the stage, the forced update and the info of the answer, but keep the 60 percent that
    // it heard in between.
    core.tell('update:progress', progress);
    return { ...OFFERED, stage: 'forced', forced };
  });
  openMainWindow();
  await waitFor(() =>
    expect(useUpdateStore.getState()).toMatchObject({
      stage: 'forced',
      forced,
      info: INFO,
      progress,
    }),
  );
});

test('a download that finished while nobody was signed in is ready after the login', async () => {
  openMainWindow();
  act(() => core.tell('update:available', INFO));
  // Takes the layout away, as a logout would. The update store lives outside React and still holds
  // the offer, so only a new question to the core can bring the stage to 'downloaded'.
  cleanup();

  core.answer('update:state', (): UpdateState => ({ ...OFFERED, stage: 'downloaded' }));
  openMainWindow();
  await waitFor(() => expect(useUpdateStore.getState().stage).toBe('downloaded'));
});
