/*
 * Starts small applications, each with a core written in the test, and checks them from three
 * sides: what the page sees, what the core prints, and what `shell.ask` reports or brings about.
 * Functions given to `evaluate` run in the page and get outer values only as arguments, while a
 * core takes them from its command line. Tests that need a second run pass on the `userDataDir` of
 * the first and wait for `exited` where the order of the runs matters. Much happens in other
 * processes, so most expectations are polled, and a step that must come first is awaited before
 * the next one is asked for.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { dirname } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { startApp, startLauncher } from './testing/small-app';

/** What the test's pages publish; see `testing/app/bridge.cjs`. */
declare const small: {
  /**
   * Rejects when the handler fails, when nobody handles the name, and when an argument can't be
   * cloned.
   */
  invoke(name: string, ...args: unknown[]): Promise<unknown>;
  /**
   * Gives nothing back. An answer can only come as a message of its own, which `on` hears.
   */
  send(name: string, ...args: unknown[]): void;
  on(name: string, listener: (...args: unknown[]) => void): () => void;
};

describe('the bridge', () => {
  test('carries copies of values, and failures by their message', async () => {
    const { page } = startApp(({ app, BrowserWindow, ipcMain }) => {
      ipcMain.handle('echo', (_event, value) => value);
      // The page gets this as a new error, whose message names the method before it repeats
      // `NOT_NOW`.
      ipcMain.handle('refuse', () => Promise.reject(new Error('NOT_NOW')));
      ipcMain.on('tell', (event, word) => event.reply('news', `${word} heard`));
      app.whenReady().then(() => {
        const preload = `${app.getAppPath()}/bridge.cjs`;
        new BrowserWindow({ webPreferences: { preload } }).loadFile('index.html');
      });
    });
    const seen = await (await page()).evaluate(async () => {
      // Plain JSON wouldn't do for these: the date would arrive as a string and the bytes as an
      // ordinary object.
      const value = { when: new Date(5), bytes: new Uint8Array([1, 255]), none: undefined };
      // Listens before anything is sent, so the reply can't come too early to be heard.
      const news = new Promise((resolve) => small.on('news', resolve));
      small.send('tell', 'hello');
      // Whether the date belongs to the page's own `Date` has to be judged in here, because the
      // result is copied once more on its way to the test.
      return {
        copy: await small.invoke('echo', value),
        isOwnDate: ((await small.invoke('echo', value)) as typeof value).when instanceof Date,
        refusal: await small.invoke('refuse').catch(String),
        unknown: await small.invoke('nobody').catch(String),
        functions: await small.invoke('echo', () => 1).catch((error) => error.name),
        news: await news,
        frozen: Object.isFrozen(small),
        reach: [typeof require, typeof process, 'ipcRenderer' in window],
      };
    });
    expect(seen).toEqual({
      copy: { when: new Date(5), bytes: new Uint8Array([1, 255]), none: undefined },
      isOwnDate: true,
      refusal: "Error: Error invoking remote method 'refuse': Error: NOT_NOW",
      unknown:
        "Error: Error invoking remote method 'nobody': Error: No handler registered for 'nobody'",
      functions: 'DataCloneError',
      news: 'hello heard',
      frozen: true,
      reach: ['undefined', 'undefined', false],
    });
  });

  test('says which frame asks', async () => {
    const { shell, page } = startApp(({ app, BrowserWindow, ipcMain }) => {
      // Answers with the last part of the frame's address, whether it is the main frame, and
      // whether the main frame is at its top. For `index.html#/at` the last part is `at`.
      ipcMain.handle('who-asks', ({ sender, senderFrame }) => [
        senderFrame?.url.split('/').at(-1),
        senderFrame === sender.mainFrame,
        senderFrame?.top === sender.mainFrame,
      ]);
      app.whenReady().then(() => {
        const preload = `${app.getAppPath()}/bridge.cjs`;
        new BrowserWindow({ webPreferences: { preload } }).loadFile('index.html', { hash: '/at' });
      });
    });
    const own = await (await page()).evaluate(() => small.invoke('who-asks'));
    expect(own).toEqual(['at', true, true]);
    // Plays a request from a frame at a foreign address. It isn't the main frame but lies under
    // it, hence `x`, false, true.
    const foreign = await shell.ask('requestFromFrame', 1, 'https://elsewhere.test/x', 'who-asks');
    expect(foreign).toEqual(['x', false, true]);
  });
});

describe('a window', () => {
  let server: Server;
  let address: string;
  // Collects the paths that really reach the server. The first test below compares the whole list,
  // so it has to run before the one that loads a page from this address.
  const requests: string[] = [];

  beforeAll(async () => {
    // The policy forbids the page's own script, so the title stays `Web` unless the core replaces
    // that header. Port 0 lets the system choose a free one.
    server = createServer((request, response) => {
      requests.push(request.url ?? '');
      response.setHeader('Content-Type', 'text/html');
      response.setHeader('Content-Security-Policy', "script-src 'none'");
      response.end('<title>Web</title><script>document.title = "Script ran"</script>');
    }).listen(0, '127.0.0.1');
    // The port is known only once the server listens.
    await once(server, 'listening');
    address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  afterAll(() => server.close());

  test('keeps its page where the core wants it', async () => {
    const { page, output } = startApp(({ app, BrowserWindow }) => {
      app.whenReady().then(() => {
        const { webContents } = new BrowserWindow();
        webContents.setWindowOpenHandler(({ url }) => {
          console.log('asked for a window at', new URL(url).pathname);
          return { action: 'deny' };
        });
        webContents.on('will-frame-navigate', (event) => {
          console.log('asked for', new URL(event.url).pathname, event.isMainFrame);
          // The main frame may go nowhere, and another frame anywhere but to `/refused`. Of the
          // addresses tried below, only `/frame` is let through.
          if (event.isMainFrame || event.url.endsWith('/refused')) event.preventDefault();
        });
        webContents.on('before-input-event', (event, { key, control }) => {
          if (control && key === 'f') event.preventDefault();
        });
        webContents.loadFile('index.html');
      });
    });
    const opened = await page();
    const before = opened.url();
    // Tries every way out at once: a new window, two frames, and the page's own address.
    await opened.evaluate(async (origin) => {
      open(`${origin}/window`);
      for (const path of ['/refused', '/frame']) {
        const frame = document.createElement('iframe');
        frame.src = origin + path;
        document.body.append(frame);
      }
      location.href = `${origin}/elsewhere`;
    }, address);
    await vi.waitFor(() => expect(output()).toContain('asked for /elsewhere true'));
    // The exact list proves that the refused addresses were never requested, not merely that they
    // weren't shown.
    await vi.waitFor(() => expect(requests).toEqual(['/frame']));
    expect(output()).toContain('asked for a window at /window');
    expect(opened.url()).toBe(before);

    // The handle keeps the array alive in the page, where the listener goes on filling it. It is
    // read only after the keys were pressed.
    const heard = await opened.evaluateHandle(() => {
      const keys: string[] = [];
      addEventListener('keydown', ({ key }) => keys.push(key));
      return keys;
    });
    for (const key of ['Control+f', 'g']) await opened.keyboard.press(key);
    // Control itself arrives, the `f` pressed with it is swallowed by the core, and `g` passes.
    expect(await heard.jsonValue()).toEqual(['Control', 'g']);
  });

  test('lets an animation end that begins as the window is hidden', async () => {
    const { page } = startApp(({ app, BrowserWindow }) => {
      app.whenReady().then(() => new BrowserWindow().loadFile('index.html'));
    });
    const waitsForItsFirstPicture = await (await page()).evaluate(() => {
      // A new animation is pending until its first frame, and no frame comes while this function
      // runs.
      const fading = document.body.animate({ opacity: [1, 0] }, 200);
      // Listeners run before `dispatchEvent` returns. The one in `page-world.ts` gives the
      // animation a start time, which ends its pending state.
      document.dispatchEvent(new Event('visibilitychange'));
      return fading.pending;
    });
    expect(waitsForItsFirstPicture).toBe(false);
  });

  test('puts the headers of the core on what comes from a server', async () => {
    const { page } = startApp(
      ({ app, BrowserWindow, session }) => {
        app.whenReady().then(() => {
          session.defaultSession.webRequest.onHeadersReceived(({ responseHeaders }, pass) => {
            // Header names come in any case. Dropping every policy keeps the server's ban on
            // scripts from applying beside the new one.
            const others = Object.entries(responseHeaders ?? {}).filter(
              ([name]) => !/policy/i.test(name),
            );
            const policy = { 'Content-Security-Policy': ["script-src 'unsafe-inline'"] };
            // The response is held until `pass` is called with the headers that it shall have.
            pass({ responseHeaders: { ...Object.fromEntries(others), ...policy } });
          });
          new BrowserWindow().loadURL(process.argv[2] ?? '');
        });
      },
      { args: [address] },
    );
    const opened = await page();
    // The title changes only if the inline script ran, and the server's own policy would have
    // stopped it.
    await vi.waitFor(async () => expect(await opened.title()).toBe('Script ran'));
  });

  test('closes only if the core lets it, and starts anew after a crash', async () => {
    const { shell, page, output } = startApp(({ app, BrowserWindow }) => {
      app.whenReady().then(() => {
        // The width asked for is below the minimum, so the page should measure 400, not 100.
        const window = new BrowserWindow({ show: false, width: 100, minWidth: 400 });
        window.once('ready-to-show', () => window.show());
        // Objects once only. The first `closeWindow` is refused, and the second, at the end of the
        // test, goes through.
        window.once('close', (event) => event.preventDefault());
        // Stays registered, so the width is printed again after the reload that follows the crash.
        window.webContents.on('did-finish-load', async () => {
          console.log('width:', await window.webContents.executeJavaScript('innerWidth'));
        });
        window.webContents.once('render-process-gone', (_event, { reason }) => {
          console.log('gone:', reason);
          window.reload();
        });
        window.loadFile('index.html');
      });
    });
    await page();
    await vi.waitFor(async () => {
      // The window was created hidden, so this also shows that `ready-to-show` came and the core
      // answered it.
      expect(await shell.ask('listWindows')).toMatchObject([{ visible: true, focused: true }]);
    });
    await shell.ask('closeWindow', 1);
    await shell.ask('crashPage', 1);
    await vi.waitFor(() => {
      expect(output().split('\n')).toEqual(['width: 400', 'gone: crashed', 'width: 400', '']);
    });

    // This time nobody minds, and an application without windows has nothing to live for.
    await shell.ask('closeWindow', 1);
    expect(await shell.exited).toBe(0);
  });
});

test('what a user leaves behind is there again, and secrets are not in the clear', async () => {
  const core = ({ app, BrowserWindow, safeStorage }: typeof import('electron')) => {
    app.whenReady().then(async () => {
      // One core serves both runs: without an argument it seals the secret, and with the sealed
      // text as its argument it opens it.
      const sealed = process.argv[2];
      if (sealed) {
        const opened = await safeStorage.decryptStringAsync(Buffer.from(sealed, 'base64'));
        console.log('opened:', opened.result);
      } else {
        const secret = await safeStorage.encryptStringAsync('s3cret');
        console.log('sealed:', secret.toString('base64'));
      }
      // The window comes after the line about the secret, so a test that has reached the page can
      // look for that line without polling.
      new BrowserWindow().loadFile('index.html');
    });
  };
  const first = startApp(core);
  await (await first.page()).evaluate(() => localStorage.setItem('draft', 'half an answer'));
  await first.shell.ask('quit');
  // The second run uses the same folder, so the first has to be gone before it starts.
  await first.shell.exited;
  const sealed = first.output().match(/sealed: (\S+)/)?.[1] ?? '';
  // Decodes the Base64 first. In its encoded form the secret would go unnoticed even if it were
  // stored as it is.
  expect(Buffer.from(sealed, 'base64').toString()).not.toContain('s3cret');

  const { userDataDir } = first;
  const second = startApp(core, { userDataDir, args: [sealed] });
  expect(await (await second.page()).evaluate(() => localStorage.getItem('draft'))).toBe(
    'half an answer',
  );
  expect(second.output()).toContain('opened: s3cret');
});

test('a core that is killed takes along what the pages have stored since it was written', async () => {
  const core = ({ app, BrowserWindow, ipcMain, session }: typeof import('electron')) => {
    // The only write that the core asks for by itself. What the page stores later has no such call
    // behind it.
    ipcMain.handle('write', () => session.defaultSession.flushStorageData());
    app.whenReady().then(() => {
      const preload = `${app.getAppPath()}/bridge.cjs`;
      new BrowserWindow({ webPreferences: { preload } }).loadFile('index.html');
    });
  };
  const store = (page: Page, key: string) =>
    page.evaluate((k) => localStorage.setItem(k, 'x'), key);
  const first = startApp(core);
  await store(await first.page(), 'before an orderly end');
  // An orderly end keeps the stored data without the core asking for it; this run never calls
  // `write`.
  await first.shell.ask('quit');
  await first.shell.exited;

  const { userDataDir } = first;
  const second = startApp(core, { userDataDir });
  const page = await second.page();
  await store(page, 'before the write');
  await page.evaluate(() => small.invoke('write'));
  // `flushStorageData` returns nothing to wait for, so the answer to `write` doesn't tell that the
  // data is written. Killing the application earlier could lose this key, too.
  await vi.waitFor(async () =>
    expect(await second.shell.ask('writtenPageStorage')).toHaveProperty('before the write'),
  );
  await store(page, 'after it');
  // No orderly end this time, so `after it` must be missing from the third run.
  second.shell.kill();
  await second.shell.exited;

  const third = await startApp(core, { userDataDir }).page();
  // Sorted, because `localStorage` promises no order of its keys.
  expect(await third.evaluate(() => Object.keys(localStorage).sort())).toEqual([
    'before an orderly end',
    'before the write',
  ]);
});

test('a second launch tells the first one and goes, unless the first one is dead', async () => {
  const core = ({ app }: typeof import('electron')) => {
    // The lock goes with the user data folder: all three launches share it, and so compete for the
    // same one.
    const isFirst = app.requestSingleInstanceLock();
    if (!isFirst) app.quit();
    app.on('second-instance', (_event, argv) => console.log('launched with', argv.at(-1)));
    console.log('locked:', isFirst);
  };
  const first = startApp(core);
  await vi.waitFor(() => expect(first.output()).toContain('locked: true'));
  const { userDataDir } = first;
  const second = startApp(core, { userDataDir, args: ['quorvel:link'] });
  // The second launch has to go by itself, and without an error, once it has found the lock taken.
  expect(await second.shell.exited).toBe(0);
  await vi.waitFor(() => expect(first.output()).toContain('launched with quorvel:link'));

  // Killed, the first one can't give its lock back. The third launch has to notice that the holder
  // is dead.
  first.shell.kill();
  await first.shell.exited;
  const third = startApp(core, { userDataDir });
  await vi.waitFor(() => expect(third.output()).toContain('locked: true'));
});

test('a recording of the screen leaves out protected windows', async () => {
  const { shell, page } = startApp(({ app, BrowserWindow, desktopCapturer, ipcMain }) => {
    ipcMain.handle('colours', async () => {
      const thumbnailSize = { width: 192, height: 108 };
      const [source] = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize });
      // On a display of 1920 by 1080 the thumbnail is a tenth of the size, so 20 and 120 stand for
      // 200 and 1200: one point in each window.
      return [20, 120].map((x) => {
        // The bitmap holds blue first and red third, so the values are put in the usual order.
        const [blue, green, red] =
          source?.thumbnail.crop({ x, y: 20, width: 1, height: 1 }).toBitmap() ?? [];
        return [red, green, blue];
      });
    });
    app.whenReady().then(() => {
      for (const x of [0, 1000]) {
        // Windows before 11 22H2 leaves out only what has an opacity of its own.
        const window = new BrowserWindow({ x, y: 0, width: 800, height: 800, opacity: 1 });
        if (x > 0) window.setContentProtection(true);
        window.loadURL('data:text/html,<body style="background:red">');
      }
    });
  });
  await page(1);
  // Both pages must be there first. A second window that is merely not open yet would look just
  // like one left out of the picture.
  await page(2);
  const desktop = [38, 70, 83];
  // Asks until the first window has been painted red. Where the protected one lies, the desktop
  // behind it has to show.
  await vi.waitFor(async () => {
    const colours = await shell.ask('requestFromFrame', 1, '', 'colours');
    expect(colours).toEqual([[255, 0, 0], desktop]);
  });
});

test('a picture that is under way while its window grows puts no old size back', async () => {
  const { shell, page } = startApp(({ app, BrowserWindow }) => {
    app.whenReady().then(() => new BrowserWindow({ width: 400 }).loadFile('index.html'));
  });
  const opened = await page();
  // Not awaited, so that the window grows while this picture is still being taken.
  const underWay = shell.ask('pictureOfWindow', 1);
  await shell.ask('moveWindow', 1, { width: 600 });
  await underWay;
  const picture = await shell.ask('pictureOfWindow', 1);
  // A PNG starts with 8 bytes of signature, then 4 of length and 4 of type, so the width is found
  // at byte 16.
  const widthInHeader = picture.readUInt32BE(16);
  // Compares the picture and the page: either could have fallen back to 400 when the first picture
  // was done.
  expect([widthInHeader, await opened.evaluate(() => innerWidth)]).toEqual([600, 600]);
});

test('a window that is larger than its display opens within it', async () => {
  const { shell } = startApp(({ BrowserWindow, app, screen }) => {
    app.whenReady().then(() => {
      // Opens the window only when the first display is gone, so that it has to find its place on
      // the second.
      screen.once('display-removed', () => new BrowserWindow({ width: 1200, height: 800 }));
    });
  });
  // Plugged in before the other is removed, so there is a display at every moment.
  await shell.ask('plugDisplay', { id: 2, x: 100, y: 0, width: 1366, height: 768 });
  await shell.ask('unplugDisplay', 1);
  // The window is centred across: 100 + (1366 - 1200) / 2 = 183. Its height is cut from 800 to
  // 728, which fits into the display's 768.
  await expect
    .poll(() => shell.ask('listWindows'))
    .toMatchObject([{ bounds: { x: 183, y: 0, width: 1200, height: 728 } }]);
});

/** Elsewhere there is always a display. */
test.runIf(process.platform === 'linux')(
  'whoever names a display that is gone reads how to do without one',
  async () => {
    // Not debuggable, because a debuggable application shows no window on a screen and could do
    // without the display.
    const { shell, output } = startApp(
      ({ app, BrowserWindow }) => {
        app.requestSingleInstanceLock();
        app.whenReady().then(() => new BrowserWindow());
      },
      {
        debuggable: false,
        env: { DISPLAY: ':65000', WAYLAND_DISPLAY: '', XDG_SESSION_TYPE: 'x11' },
      },
    );
    expect(await shell.exited).toBe(1);
    expect(output()).toContain('any browser can show the windows instead: DISPLAY= npm start');
  },
);

test('a utility process answers over the port that it was given, and lives on through Ctrl+C', async () => {
  const { output } = startApp(({ app, MessageChannelMain, utilityProcess }) => {
    app.whenReady().then(() => {
      const child = utilityProcess.fork(`${app.getAppPath()}/worker.js`);
      const { port1, port2 } = new MessageChannelMain();
      port1.on('message', ({ data }) => {
        // The signal is sent only from here, so the child has already done its sum when it comes.
        console.log('sum:', data);
        // Ctrl+C reaches it, too, while the core still works. On Windows `kill` would end it.
        if (process.platform !== 'win32') process.kill(child.pid ?? 0, 'SIGINT');
      });
      // A port holds its messages back until it is started.
      port1.start();
      // Posted before the child has the other end; the message waits in the channel. The sum is 1
      // + 2 + 3.5 = 6.5.
      port1.postMessage(new Float32Array([1, 2, 3.5]));
      child.postMessage('port', [port2]);
      child.on('exit', (code) => console.log('exit:', code));
    });
  });
  await vi.waitFor(() => expect(output()).toContain('exit: 3'));
  expect(output()).toContain('sum: 6.5');
});

test('a debugger finds the core when the application is started with the switch for it', async () => {
  // With port 0 the debugger takes any free port, so parallel runs don't collide.
  const { output } = startApp(({ app }) => void app.whenReady(), { args: ['--inspect=0'] });
  await vi.waitFor(() => expect(output()).toMatch(/Debugger listening on ws:/));
});

test('a call that is missing here fails by its name', async () => {
  const { output } = startApp(({ app, BrowserWindow }) => {
    const attempt = (call: () => unknown) => {
      try {
        call();
      } catch (error) {
        console.log((error as Error).message);
      }
    };
    attempt(() => app.setBadgeCount(1));
    // Waits for readiness, since `BrowserWindow` would otherwise fail for that reason and not for
    // the missing call.
    app.whenReady().then(() => attempt(() => new BrowserWindow().setProgressBar(0.5)));
  });
  // This line is printed last, so once it is there the one about `app` can be checked without
  // polling.
  await vi.waitFor(() => expect(output()).toContain("doesn't offer BrowserWindow.setProgressBar"));
  expect(output()).toContain("doesn't offer app.setBadgeCount");
});

test('a window that gives its page the rights of the core is refused', async () => {
  const { output } = startApp(({ app, BrowserWindow }) => {
    app.whenReady().then(() => {
      // The first three each give up one protection, so each has to be enough for a refusal. The
      // last one spells out the permitted values.
      for (const webPreferences of [
        { nodeIntegration: true },
        { contextIsolation: false },
        { sandbox: false },
        { nodeIntegration: false, contextIsolation: true, sandbox: true },
      ]) {
        try {
          new BrowserWindow({ webPreferences });
          // Reached only if the constructor didn't throw.
          console.log('opened');
        } catch {
          console.log('refused');
        }
      }
    });
  });
  await vi.waitFor(() => expect(output()).toBe('refused\nrefused\nrefused\nopened\n'));
});

/** It takes `ps` and signals to see and to slow other processes. */
describe.skipIf(process.platform === 'win32')('nothing is left running', () => {
  const core = ({ app, BrowserWindow }: typeof import('electron')) => {
    app.whenReady().then(() => new BrowserWindow().loadFile('index.html'));
  };
  // Finds processes by a part of their command line. `parseInt` skips the leading spaces and stops
  // after the first column, so ` 123 node app` gives 123.
  const pidsOf = (argument: string): number[] =>
    execFileSync('ps', ['-eo', 'pid,args'], { encoding: 'utf8' })
      .split('\n')
      .filter((command) => command.includes(argument))
      .map((command) => Number.parseInt(command, 10));

  test('when the application is killed, and its end waits for a slow browser', async () => {
    const { shell, page, userDataDir } = startApp(core);
    await page();
    const browser = pidsOf(`--user-data-dir=${userDataDir}`);
    // A stopped process can't react to the end of the application, which makes the browser as slow
    // as the test needs it.
    for (const pid of browser) process.kill(pid, 'SIGSTOP');
    shell.kill();
    const meanwhile = await Promise.race([shell.exited, wait(500, 'still ending')]);
    // Lets the browser go on before anything is checked. A failed expectation would otherwise
    // leave stopped processes behind, and `exited` would go on waiting.
    for (const pid of browser) process.kill(pid, 'SIGCONT');
    await shell.exited;
    expect(meanwhile).toBe('still ending');
    // Searches for the folder above the user data, to find whatever else was started with a path
    // in it.
    await vi.waitFor(() => expect(pidsOf(dirname(userDataDir))).toEqual([]));
  });

  test('when its launcher is killed', async () => {
    const { launcher, userDataDir } = startLauncher(core);
    // The browser must be running before the launcher is killed, or an empty list would prove
    // nothing.
    await vi.waitFor(() => expect(pidsOf(`--user-data-dir=${userDataDir}`)).not.toEqual([]));
    launcher.kill('SIGKILL');
    await vi.waitFor(() => expect(pidsOf(dirname(userDataDir))).toEqual([]));
  });
});

test('whoever waits for the picture of a window that closes is let go', async () => {
  const { shell, page } = startApp(({ app, BrowserWindow }) => {
    // With a listener for this event the application doesn't quit with its last window, so the
    // refusal comes from the closed page and not from the end of everything.
    app.on('window-all-closed', () => {});
    app.whenReady().then(() => new BrowserWindow().loadFile('index.html'));
  });
  await page();
  // Left pending on purpose, so that the window closes while somebody waits for its picture.
  const picture = shell.ask('pictureOfWindow', 1);
  await shell.ask('closeWindow', 1);
  await expect(picture).rejects.toThrow('The page is gone');
});
