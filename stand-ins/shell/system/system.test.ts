/*
 * Checks the system's side of the shell in two ways. Two tests start a small application, steer it
 * by shell.ask or let it fetch from a TLS server, and compare what it prints. The third calls
 * askPerson directly, with the window module mocked and a plain object in the place of the person.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startServer } from '../../server/server';
import { startApp } from '../testing/small-app';
import type { DialogState } from './dialog';
import { askPerson } from './person';

/** Somebody in front of the windows, who takes what is proposed. */
const person = {
  prompt: (_question: string, proposal: string): string => proposal,
  confirm: (_question: string): boolean => true,
};
/**
 * askPerson sends source text such as prompt("…", "…"). It runs here with person as its global
 * object, so a test that replaces person.prompt changes the next answer.
 */
const executeJavaScript = async (script: string) => runInNewContext(script, person);
// vi.mock is moved above the imports, which is fine as executeJavaScript is first read when fromId
// is called.
vi.mock('../windows/browser-window', () => ({
  BrowserWindow: { fromId: () => ({ webContents: { executeJavaScript } }) },
}));

test('the core hears of sleep, of a click on its notification and of the shutdown', async () => {
  const { shell, output } = startApp(({ app, Notification, powerMonitor }) => {
    app.whenReady().then(() => {
      powerMonitor.on('suspend', () => console.log('asleep'));
      powerMonitor.on('resume', () => console.log('awake'));
      powerMonitor.on('shutdown', () => console.log('shutdown'));
      const notification = new Notification({ title: '二面', body: '十分钟后开始' });
      notification.on('click', () => console.log('clicked'));
      notification.show();
    });
  });
  // Once the notification is listed, the listeners above are in place; a 'sleep' asked for earlier
  // could go unheard.
  await expect
    .poll(() => shell.ask('listNotifications'))
    .toEqual([{ title: '二面', body: '十分钟后开始', silent: false }]);

  await shell.ask('sleep');
  await shell.ask('wake');
  await shell.ask('clickNotification', '二面');
  await shell.ask('shutDown');

  // No listener prevents the shutdown, so the application quits by itself.
  expect(await shell.exited).toBe(0);
  expect(output()).toBe('asleep\nawake\nclicked\nshutdown\n');
});

test.each([
  { trusted: true, outcome: '200' },
  { trusted: false, outcome: 'net::ERR_CERT_AUTHORITY_INVALID' },
])(
  'a server whose authority is trusted ($trusted) gives $outcome',
  async ({ trusted, outcome }) => {
    const server = await startServer({ tls: true });
    onTestFinished(() => server.close());

    const { output } = startApp(
      ({ app, net }) => {
        // The server's address comes in as an argument and is read from process.argv.
        app
          .whenReady()
          .then(() => net.fetch(`${process.argv[2]}/auth/providers`))
          .then(({ status }) => console.log(status))
          .catch((error) => console.log(error.message));
      },
      {
        args: [server.url],
        ...(trusted && { trustedCertificates: server.caCertificate.path }),
      },
    );

    // The line is printed some time after the start, so the check is repeated until it holds.
    await vi.waitFor(() => expect(output()).toBe(`${outcome}\n`));
  },
);

test('files are saved to and opened from the home folder, and none is replaced unasked', async () => {
  const ask = (kind: DialogState['kind'], defaultPath = '') =>
    askPerson({
      kind,
      defaultPath,
      title: '',
      message: '',
      detail: '',
      buttons: [],
      windowId: 1,
      answer: null,
    });
  const inHome = (name: string) => [join(homedir(), name)];
  // This test's own file surely exists, so saving to it brings up the question about replacing.
  const taken = import.meta.filename;

  expect(await ask('save', '面试.json')).toEqual(inHome('面试.json'));
  expect(await ask('save', taken)).toEqual([taken]);

  // Four answers for five prompts. The two opens take one each, the second without a confirm; the
  // first save takes the existing file, is refused and asks again, which uses up the last; the
  // second save gets an empty reply and so cancels.
  const typed = ['~/Documents/resume.docx', taken, taken, 'resume.pdf'];
  person.prompt = () => typed.shift() ?? '';
  person.confirm = () => false;
  expect(await ask('open')).toEqual(inHome('Documents/resume.docx'));
  expect(await ask('open')).toEqual([taken]);
  expect(await ask('save')).toEqual(inHome('resume.pdf'));
  expect(await ask('save')).toBe('cancel');
});
