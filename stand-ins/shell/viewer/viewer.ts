import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import type { Shell } from '../launch';
import type { DialogAnswer, DialogState } from '../system/dialog';
import type { Copy } from './copied-text';
import type { Deed, Desk } from './desk';
import { PassingFiles } from './files';
import pageScript from './page?script';
import pageMarkup from './page.html?raw';

/** Whoever has the key can use the application as its user, so the address goes nowhere else. */
const HEADERS = {
  'Cache-Control': 'no-store',
  'Referrer-Policy': 'no-referrer',
  'Content-Security-Policy':
    "default-src 'self'; img-src 'self' blob:; style-src 'unsafe-inline'; frame-ancestors 'none'",
};

export { hasDisplay } from '../chromium/chromium';

export interface Viewer {
  /** With its key. */
  readonly url: string;
  close(): void;
}

type Reply = [contentType: string, body: string | Uint8Array];

/** Shows the windows of a running application in any browser on this machine, and lets it use them. */
export async function startViewer(shell: Shell, port = 0): Promise<Viewer> {
  const key = randomBytes(16).toString('hex');
  const files = new PassingFiles();
  const server = createServer(async (request, response) => {
    const [, given = '', ...path] = (request.url ?? '').split('/');
    try {
      const reply = isKey(given, key) ? await replyTo(shell, files, request, path) : undefined;
      if (!reply) return void response.writeHead(404).end();
      response.writeHead(200, { ...HEADERS, 'Content-Type': reply[0] }).end(reply[1]);
    } catch {
      // The window has closed meanwhile, or the application is starting again.
      response.writeHead(409).end();
    }
  });
  await once(server.listen(port, '127.0.0.1'), 'listening');
  const close = (): void => {
    server.close();
    server.closeAllConnections();
    files.remove();
  };
  process.once('exit', close);
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/${key}/`, close };
}

function isKey(given: string, key: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(key)];
  return one.length === other.length && timingSafeEqual(one, other);
}

async function replyTo(
  shell: Shell,
  files: PassingFiles,
  request: IncomingMessage,
  [name, about = '']: string[],
): Promise<Reply | undefined> {
  switch (`${request.method} ${name}`) {
    case 'GET ':
      return ['text/html; charset=utf-8', pageMarkup];
    case 'GET page.js':
      return ['text/javascript; charset=utf-8', pageScript];
    case 'GET desk':
      return ['application/json', JSON.stringify(await readDesk(shell, files, Number(about)))];
    case 'GET picture':
      return ['image/png', await shell.ask('pictureOfWindow', Number(about))];
    case 'GET task':
      return ['image/png', await shell.ask('pictureOfTask')];
    case 'GET file':
      return ['application/octet-stream', await files.handOut(Number(about))];
    case 'POST file':
      return ['text/plain', `${await files.receive(decodeURIComponent(about), request)}`];
    case 'POST deeds':
      for (const deed of (await json(request)) as Deed[]) {
        // One whose window has closed meanwhile keeps none of the others back.
        await perform(shell, files, deed).catch(() => {});
      }
      return ['application/json', JSON.stringify(await newCopy(shell, Number(about)))];
  }
}

async function readDesk(shell: Shell, files: PassingFiles, knownCopy: number): Promise<Desk> {
  const [windows, tray, dialog, notifications, shortcuts, links, copied] = await Promise.all([
    shell.ask('listWindows'),
    shell.ask('readTray'),
    openDialog(shell),
    shell.ask('listNotifications'),
    shell.ask('listShortcuts'),
    shell.ask('listOpenedForPerson'),
    newCopy(shell, knownCopy),
  ]);
  const height = (window: (typeof windows)[number]): number =>
    (window.alwaysOnTop ? 2 : 0) + Number(window.focused);
  return {
    windows: windows
      .filter(({ visible }) => visible)
      .sort((one, other) => height(one) - height(other))
      .map(({ id, bounds, opacity }) => ({ id, bounds, opacity })),
    tray,
    dialog,
    exports: files.exports(),
    copied,
    notifications,
    shortcuts,
    links,
  };
}

async function newCopy(shell: Shell, known: number): Promise<Copy | null> {
  const copy = await shell.ask('lastCopy').catch(() => undefined);
  return copy && copy.id !== known ? copy : null;
}

async function openDialog(shell: Shell): Promise<Desk['dialog']> {
  const dialogs = await shell.ask('listDialogs');
  const id = dialogs.findIndex(({ answer }) => answer === null);
  return dialogs[id] && { ...dialogs[id], id };
}

async function perform(shell: Shell, files: PassingFiles, deed: Deed): Promise<unknown> {
  switch (deed.kind) {
    case 'input':
      return shell.ask('useWindow', deed.windowId, deed.input);
    case 'move':
      return shell.ask('moveWindow', deed.windowId, { x: deed.x, y: deed.y });
    case 'tray':
      return shell.ask('pickFromTray', deed.label);
    case 'dialog': {
      const dialog = await openDialog(shell);
      // It was answered before, and a second press would answer the next one.
      if (dialog?.id !== deed.id) return;
      return shell.ask('answerDialog', answerTo(dialog, files, deed.answer));
    }
    case 'notification':
      return shell.ask('clickNotification', deed.title);
    case 'shortcut':
      return shell.ask('pressShortcut', deed.keys);
  }
}

/** No path comes from outside. */
function answerTo(
  { kind, defaultPath }: DialogState,
  files: PassingFiles,
  answer: string | number[],
): DialogAnswer {
  if (typeof answer === 'string') return kind === 'message' ? answer : 'cancel';
  return kind === 'save' ? files.placeForExport(defaultPath) : answer.map((id) => files.pathOf(id));
}
