import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { createWriteStream, existsSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer, json } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { setTimeout as wait } from 'node:timers/promises';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Shell } from '../launch';
import type { DialogAnswer } from '../system/dialog';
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

const WRITING_PAUSE_MS = 50;

export { hasDisplay } from '../chromium/chromium';

type Reply = [contentType: string, body: string | Uint8Array];

/**
 * Shows the windows of a running application in any browser on this machine, and lets it use them.
 * The address has the key.
 */
export async function startViewer(shell: Shell, port = 0): Promise<string> {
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
  const lines = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request, socket, head) => {
    const [, given = '', , windowId] = (request.url ?? '').split('/');
    if (!isKey(given, key)) return void socket.destroy();
    lines.handleUpgrade(request, socket, head, (line) => {
      // A broken frame closes the line, which is all that matters of it.
      line.on('error', () => {});
      void sendPictures(shell, Number(windowId), line);
    });
  });
  await once(server.listen(port, '127.0.0.1'), 'listening');
  shell.exited.then(() => {
    server.close();
    server.closeAllConnections();
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/${key}/`;
}

function isKey(given: string, key: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(key)];
  return one.length === other.length && timingSafeEqual(one, other);
}

async function replyTo(
  shell: Shell,
  request: IncomingMessage,
  [name, about, fileName = '']: string[],
): Promise<Reply | undefined> {
  switch (`${request.method} ${name}`) {
    case 'GET ':
      return ['text/html; charset=utf-8', pageMarkup];
    case 'GET page.js':
      return ['text/javascript; charset=utf-8', pageScript];
    case 'GET desk':
      return ['application/json', JSON.stringify(await readDesk(shell, about === 'focused'))];
    case 'GET task':
      return ['image/png', await shell.ask('pictureOfTask')];
    case 'POST deeds':
      for (const deed of (await json(request)) as Deed[]) {
        // One whose window has closed meanwhile keeps none of the others back.
        await perform(shell, deed).catch(() => {});
      }
      return ['text/plain', ''];
    case 'POST open': {
      const path = await shell.ask('placeForFile', decodeURIComponent(fileName));
      await pipeline(request, createWriteStream(path));
      await answerDialog(shell, Number(about), [path]);
      return ['text/plain', ''];
    }
    case 'POST drop': {
      const [x = 0, y = 0] = fileName.split(',').map(Number);
      await shell.ask('dropOnWindow', Number(about), x, y, await takeFiles(shell, request));
      return ['text/plain', ''];
    }
    case 'GET save': {
      const path = await shell.ask('placeForFile', decodeURIComponent(fileName));
      await answerDialog(shell, Number(about), [path]);
      // The application gives a file its name last, and none if it fails.
      while (!existsSync(path) && !request.socket.destroyed) await wait(WRITING_PAUSE_MS);
      return ['application/octet-stream', await readFile(path)];
    }
  }
}

/**
 * A picture whenever the window has changed. A browser takes six requests at a time, over all its
 * tabs, and those that wait for a change would keep the keys back. Of such lines it takes many.
 */
async function sendPictures(shell: Shell, windowId: number, line: WebSocket): Promise<void> {
  let seen = '';
  try {
    while (line.readyState === line.OPEN) {
      const next = await shell.ask('nextLook', windowId, seen);
      if (!next) continue;
      seen = next.name;
      line.send(next.picture);
      // Once it is drawn: a slow line would fall behind.
      await once(line, 'message');
    }
  } catch {
    // The window has closed meanwhile, or the application is starting again.
    line.close();
  }
}

/** The files of a form. */
async function takeFiles(shell: Shell, request: IncomingMessage): Promise<string[]> {
  const headers = { 'Content-Type': request.headers['content-type'] ?? '' };
  const form = await new Response(await buffer(request), { headers }).formData();
  return Promise.all(
    (form.getAll('file') as File[]).map(async (file) => {
      const path = await shell.ask('placeForFile', file.name);
      await writeFile(path, file.stream());
      return path;
    }),
  );
}

async function readDesk(shell: Shell, takesCopies: boolean): Promise<Desk> {
  const [windows, tray, dialog, notifications, shortcuts, links, copied] = await Promise.all([
    shell.ask('listWindows'),
    shell.ask('readTray'),
    openDialog(shell),
    shell.ask('listNotifications'),
    shell.ask('listShortcuts'),
    shell.ask('listOpenedForPerson'),
    takesCopies ? shell.ask('takeCopied') : '',
  ]);
  const height = (window: (typeof windows)[number]): number =>
    (window.alwaysOnTop ? 2 : 0) + Number(window.focused);
  return {
    windows: windows
      .filter(({ visible }) => visible)
      .sort((one, other) => height(one) - height(other))
      .map(({ id, bounds, opacity, focused }) => ({ id, bounds, opacity, focused })),
    tray,
    dialog,
    notifications,
    shortcuts,
    links,
    copied,
  };
}

async function openDialog(shell: Shell): Promise<Desk['dialog']> {
  const dialogs = await shell.ask('listDialogs');
  const id = dialogs.findIndex(({ answer }) => answer === null);
  return dialogs[id] && { ...dialogs[id], id };
}

/** Once it has been answered, a second answer would be that of the next one. */
async function answerDialog(shell: Shell, id: number, answer: DialogAnswer): Promise<void> {
  if ((await openDialog(shell))?.id !== id) throw new Error(`Dialog ${id} isn't open`);
  await shell.ask('answerDialog', answer);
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
      return answerDialog(shell, deed.id, deed.answer);
    case 'notification':
      return shell.ask('clickNotification', deed.title);
    case 'shortcut':
      return shell.ask('pressShortcut', deed.keys);
  }
}
