/*
 * Hands small cores to `startApp`, lets them print what they notice, and compares that text with
 * the expected one. While a core runs, the test reaches it through `shell`, for instance to move a
 * window as a person would. Output arrives at its own pace, so the checks poll for it, and where a
 * silence matters they compare the whole text. The last test looks from outside: it kills a
 * launcher and reads the system's list of processes.
 */
import { execFileSync } from 'node:child_process';
import { dirname } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startApp, startLauncher } from './testing/small-app';

/** Where a core would work here and fail in the real shell, every other test would prove nothing. */

test('a core that hurries, or waits for what never comes, fails', async () => {
  const { output } = startApp(({ app, BrowserWindow, screen, session }) => {
    const attempts = [
      () => new BrowserWindow(),
      () => screen.getAllDisplays(),
      () => session.defaultSession,
      () => app.once('browser-window-blur', () => {}),
    ];
    // Every attempt is caught by itself, so one refusal doesn't keep the next from being tried.
    for (const attempt of attempts) {
      try {
        attempt();
        console.log('worked');
      } catch (error) {
        console.log((error as Error).message);
      }
    }
  });
  // Four lines that each end in a line break split into five pieces, the last one empty.
  await vi.waitFor(() => expect(output().split('\n')).toHaveLength(5));
  expect(output().split('\n')).toEqual([
    "BrowserWindow can't be used before the application is ready",
    "screen can't be used before the application is ready",
    "session can't be used before the application is ready",
    `The stand-in shell never tells of app's "browser-window-blur".`,
    '',
  ]);
});

test('a window tells of the moves of a person alone, and leaving asks no window', async () => {
  const { shell, output } = startApp(({ app, BrowserWindow }) => {
    app.whenReady().then(() => {
      const window = new BrowserWindow({ x: 0, y: 0 });
      window.on('moved', () => console.log('moved to', window.getBounds().x));
      // This would keep the window open if the end of the application asked it, and `closed true`
      // would be missing.
      window.on('close', (event) => event.preventDefault());
      window.on('closed', () => console.log('closed', window.isDestroyed()));
      // The core's own move must stay silent: a `moved to 100` would break the exact comparison
      // below.
      window.setBounds({ x: 100 });
      console.log('ready');
    });
  });
  await vi.waitFor(() => expect(output()).toContain('ready'));
  await shell.ask('moveWindow', 1, { x: 200 });
  await shell.end();
  expect(output()).toBe('ready\nmoved to 200\nclosed true\n');
});

test('a page is loading from the call of the core until all of it is there', async () => {
  const { output } = startApp(({ app, BrowserWindow }) => {
    app.whenReady().then(() => {
      const window = new BrowserWindow();
      const page = window.webContents;
      const tell = (moment: string) => console.log(moment, page.isLoadingMainFrame());
      page.on('did-finish-load', () => tell('finished'));
      page.on('did-stop-loading', () => tell('stopped'));
      // With `on`, every reload would end in another one. Being registered second, it runs after
      // `stopped` is printed.
      page.once('did-stop-loading', () => {
        window.reload();
        tell('again');
      });
      window.loadFile('index.html');
      // Nothing has awaited `loadFile`, so this is the state right after the call.
      tell('called');
    });
  });
  const once = ['finished true', 'stopped false'];
  await vi.waitFor(() => {
    expect(output().split('\n')).toEqual(['called true', ...once, 'again true', ...once, '']);
  });
});

test('a hidden page without scripts becomes a PDF', async () => {
  const { output } = startApp(({ app, BrowserWindow }) => {
    const page = '<title>Plain</title><script>document.title = "Script ran"</script>';
    app.whenReady().then(async () => {
      const webPreferences = { javascript: false, partition: 'print' };
      const window = new BrowserWindow({ show: false, webPreferences });
      await window.loadURL(`data:text/html,${encodeURIComponent(page)}`);
      const pdf = await window.webContents.printToPDF({ pageSize: 'A4' });
      // Latin-1 turns each byte into one character, so the PDF's plain parts can be searched as
      // text.
      console.log(pdf.toString('latin1'));
    });
  });
  await vi.waitFor(() => expect(output()).toContain('%%EOF'));
  expect(output()).toContain('/Title (Plain)');
  // A4 in points.
  expect(output()).toMatch(/MediaBox \[0 0 59\d\S* 84\d/);
});

const testWithPs = test.skipIf(process.platform === 'win32');
testWithPs(
  'nothing is left running when the launcher dies while the application still loads',
  async () => {
    const { launcher, userDataDir } = startLauncher(({ app, BrowserWindow }) => {
      app.whenReady().then(() => new BrowserWindow().loadFile('index.html'));
    });
    const processes = () =>
      execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' })
        .split('\n')
        .filter(
          (command) => command.includes(dirname(userDataDir)) && command.includes('--import'),
        );
    // Polls every 5 ms to catch the application while it still loads.
    await vi.waitFor(() => expect(processes()).toHaveLength(1), { interval: 5 });
    // SIGKILL can't be handled, so the launcher has no chance to clean up.
    launcher.kill('SIGKILL');
    await vi.waitFor(() => expect(processes()).toEqual([]));
  },
);
