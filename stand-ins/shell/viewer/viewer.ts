import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import type { Shell } from '../launch';
import type { Deed, Desk } from './desk';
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
  const server = createServer(async (request, response) => {
    const [, given = '', ...path] = (request.url ?? '').split('/');
    try {
      const reply = isKey(given, key) ? await replyTo(shell, request, path) : undefined;
      if (!reply) return void response.writeHead(404).end();
      response.writeHead(200, { ...HEADERS, 'Content-Type': reply[0] }).end(reply[1]);
    } catch {
      // The window has closed meanwhile, or the application is starting again.
      response.writeHead(409).end();
    }
  });
  await once(server.listen(port, '127.0.0.1'), 'listening');
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/${key}/`,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

function isKey(given: string, key: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(key)];
  return one.length === other.length && timingSafeEqual(one, other);
}

async function replyTo(
  shell: Shell,
  request: IncomingMessage,
  [name, windowId]: string[],
): Promise<Reply | undefined> {
  switch (`${request.method} ${name}`) {
    case 'GET ':
      return ['text/html; charset=utf-8', pageMarkup];
    case 'GET page.js':
      return ['text/javascript; charset=utf-8', pageScript];
    case 'GET desk':
      return ['application/json', JSON.stringify(await readDesk(shell))];
    case 'GET picture':
      return ['image/png', await shell.ask('pictureOfWindow', Number(windowId))];
    case 'GET task':
      return ['image/png', await shell.ask('pictureOfTask')];
    case 'POST deed':
      await perform(shell, (await json(request)) as Deed);
      return ['text/plain', ''];
  }
}

async function readDesk(shell: Shell): Promise<Desk> {
  const [windows, tray, dialogs, notifications, shortcuts, links] = await Promise.all([
    shell.ask('listWindows'),
    shell.ask('readTray'),
    shell.ask('listDialogs'),
    shell.ask('listNotifications'),
    shell.ask('listShortcuts'),
    shell.ask('listOpenedForPerson'),
  ]);
  const height = (window: (typeof windows)[number]): number =>
    (window.alwaysOnTop ? 2 : 0) + Number(window.focused);
  return {
    windows: windows
      .filter(({ visible }) => visible)
      .sort((one, other) => height(one) - height(other))
      .map(({ id, bounds, opacity }) => ({ id, bounds, opacity })),
    tray,
    dialog: dialogs.find(({ answer }) => answer === null),
    notifications,
    shortcuts,
    links,
  };
}

function perform(shell: Shell, deed: Deed): Promise<unknown> {
  switch (deed.kind) {
    case 'input':
      return shell.ask('useWindow', deed.windowId, deed.input);
    case 'move':
      return shell.ask('moveWindow', deed.windowId, { x: deed.x, y: deed.y });
    case 'tray':
      return shell.ask('pickFromTray', deed.label);
    case 'dialog':
      return shell.ask('answerDialog', deed.answer);
    case 'notification':
      return shell.ask('clickNotification', deed.title);
    case 'shortcut':
      return shell.ask('pressShortcut', deed.keys);
  }
}
