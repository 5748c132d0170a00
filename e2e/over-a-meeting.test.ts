/*
 * Plays a Mac on which a meeting has the screen, and checks which windows come in front of it
 * while an interview starts, runs, fails or ends. The usual course is to bring the application
 * into a state, send its person away with `goToOtherProgram`, let something happen, and read
 * `shape` and `focused` of the main window. Where a start has to fail, a cue holds the server's
 * refusal back until the person has left; given earlier, it would meet a window that is still in
 * front.
 */
import { expect, test } from 'vitest';
import { newCue } from '../stand-ins/server/steering';
import { askCore } from './ask-core';
import { endInterview, fillLaunchForm, startFrom, startInterview } from './in-interview';
import { startQuorvel } from './quorvel';
import { stretchTimeLimits } from './time-limits';

test('on a Mac, with the meeting in full screen, our small windows show and nothing stops to ask', async () => {
  const quorvel = await startQuorvel({ platform: 'darwin' });
  const { shell, server } = quorvel;
  const { main } = await startInterview(quorvel);
  const { id } = await quorvel.windowOf(main);
  // Gives the routes of the windows that are visible over a full screen, in the shell's order: an
  // address with `#/floating` becomes `floating`.
  const overMeeting = async () =>
    (await shell.ask('listWindows'))
      .filter(({ visible, overFullScreen }) => visible && overFullScreen)
      .map(({ url }) => /#\/([a-z-]+)/.exec(url)?.[1]);

  expect(await overMeeting()).toEqual(['floating']);
  await shell.ask('pressShortcut', 'Control+Alt+S');
  await quorvel.until('the overlay', async () => (await overMeeting())[0] === 'screenshot-overlay');

  // The page first hangs and then crashes, and neither may leave a dialog behind.
  await shell.ask('hangPage', id);
  const loads = () => server.log.filter(({ request }) => request === 'GET /user/profile').length;
  // The log also holds earlier loads of the profile, so only a higher count than this one shows
  // that the page has come up again.
  const before = loads();
  await shell.ask('crashPage', id);
  await quorvel.until('the main page again', async () => loads() > before);
  expect(await shell.ask('listDialogs')).toEqual([]);
});

test('on a Mac, a lost login brings no window in front of the meeting, and an end that was asked for does', async () => {
  const quorvel = await startQuorvel({ platform: 'darwin' });
  const { shell } = quorvel;
  const { main, floating } = await startInterview(quorvel);
  const mainWindow = () => quorvel.windowOf(main);
  await shell.ask('goToOtherProgram');

  await askCore(floating, 'interview:drop-login', 'forced');
  await quorvel.until('it closed', async () => floating.isClosed());
  // The main window has its normal shape again, but the other program keeps the focus.
  expect(await mainWindow()).toMatchObject({ shape: 'normal', focused: false });

  // The first floating window is closed by now, so the end has to be asked for in the one that
  // this start brings.
  const next = await startInterview(quorvel);
  await shell.ask('goToOtherProgram');
  await endInterview(quorvel, next.floating);
  expect(await mainWindow()).toMatchObject({ shape: 'normal', focused: true });
});

test.each(['comes in front of the meeting', 'leaves the meeting in front while its person quits'])(
  'on a Mac, a start that fails %s',
  async (what) => {
    const quorvel = await startQuorvel({ platform: 'darwin' });
    const { shell, server } = quorvel;
    const main = await quorvel.signIn();
    const mainWindow = () => quorvel.windowOf(main);
    const refusal = newCue();
    server.steer.next('GET /knowledge/interviews/{id}/recovery-scope').until(refusal).refuse(403);
    // The start is meant to fail. Catching that here keeps the rejection from going unhandled
    // while the test does other things, and makes `started` resolve to undefined.
    const started = startFrom(main, server.url).catch(() => {});
    await quorvel.until('it put away', async () => (await mainWindow()).shape === 'minimized');
    await shell.ask('goToOtherProgram');

    if (what.startsWith('comes')) {
      refusal.give();
      // The entries are evaluated in order, so the window is looked at only after the start has
      // failed.
      expect([await started, await mainWindow()]).toMatchObject([undefined, { focused: true }]);
      return;
    }
    const comesBack: boolean[] = [];
    // The page reports into this array through `note`. Both have to be in place before the quit,
    // or a window that came back would go unnoticed.
    await main.exposeFunction('note', (isOnScreen: boolean) => void comesBack.push(isOnScreen));
    await main.evaluate(`appBridge.on('app:on-screen-changed', note)`);
    await shell.ask('quit');
    // The refusal arrives after the quit was asked for, and must not bring the window back on its
    // way out.
    refusal.give();
    await shell.exited;
    expect(comesBack).toEqual([]);
  },
);

test('on a Mac, a start that fails before the interview is there comes in front of it, too', async () => {
  const quorvel = await startQuorvel({ platform: 'darwin' });
  const { server, shell } = quorvel;
  const main = await quorvel.signIn({ at: '/interview-config' });
  await stretchTimeLimits(main);
  const refusal = newCue();
  // Here the creation of the interview itself is refused, a failure that the page answers with a
  // button to start again.
  server.steer.next('POST /interviews').until(refusal).refuse(503);
  await fillLaunchForm(main);
  await main.getByRole('button', { name: '开始面试 ▶' }).click();
  await shell.ask('goToOtherProgram');
  refusal.give();
  // The button shows that the failure has reached the page; the focus may follow a little later,
  // so it is waited for.
  await main.getByRole('button', { name: '重新开始' }).waitFor();
  await quorvel.until('the failure in front', async () => (await quorvel.windowOf(main)).focused);
});
