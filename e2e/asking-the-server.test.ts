/*
 * Looks at the disk and at the wire instead of the screen: the phone number must leave the user
 * data after a sign-out and one more start, and a request that times out must really be ended. The
 * first test runs three instances in turn on one server and one user data folder. Each quits
 * before the next begins, so the files are searched while no instance is using them.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { expect, test } from 'vitest';
import { json, raw } from '../stand-ins/server/replies';
import { LOGIN } from '../stand-ins/server/seed';
import { startQuorvel } from './quorvel';
import { HOME, signIn } from './sign-in';

/** The files under a folder that hold the text, as UTF-8 or as UTF-16. */
function filesWith(text: string, folder: string): string[] {
  // Chromium's Local Storage writes text beyond Latin-1 as UTF-16, so a search for UTF-8 alone
  // would miss a Chinese name.
  const forms = [Buffer.from(text, 'utf8'), Buffer.from(text, 'utf16le')];
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .filter((path) => forms.some((form) => readFileSync(path).includes(form)))
    .map((path) => relative(folder, path));
}

test('signed out and started once more, the computer no longer knows the phone number', async () => {
  const first = await startQuorvel();
  const { server, userData } = first;
  const envelope = { code: 0, data: { data: [], total: 0, of: LOGIN.phone } };
  const cacheable = { headers: { 'Cache-Control': 'max-age=3600' } };
  // This answer and the picture below both carry the number and may be kept for an hour, so a
  // cache that stores them would leave it on the disk.
  server.steer.always('GET /interviews').answer(json(envelope, cacheable));
  const picture = raw(
    'image/svg+xml',
    `<svg xmlns="http://www.w3.org/2000/svg">${LOGIN.phone}</svg>`,
    cacheable,
  );
  server.steer.always('GET /thumbnails/{link}').answer(picture);
  const main = await first.mainWindow();
  await signIn(main);
  // As the history shows it: the browser asks for it by rules of its own.
  await main.evaluate(
    (src) => Object.assign(new Image(), { src }).decode(),
    `${server.url}/thumbnails/1`,
  );
  await first.quit();
  // The next start compresses what is written by now, which would hide the number and not remove it.
  const inStorage = (text: string) =>
    filesWith(text, userData).filter((path) => path.includes('Local Storage'));
  // Finding the name proves that the search can read this storage. Without that, finding no number
  // would prove nothing.
  expect(inStorage('林知夏')).not.toEqual([]);
  expect(inStorage(LOGIN.phone)).toEqual([]);

  const second = await startQuorvel({ server, userData });
  const page = await second.mainWindow();
  await page.getByText(HOME).waitFor();
  await page.getByRole('button', { name: '林知夏' }).click();
  await page.getByRole('button', { name: '退出登录' }).click();
  // The pattern takes the label with or without a space, as Ant Design may put one between two
  // Chinese characters.
  await page.getByRole('button', { name: /^退\s?出$/ }).click();
  await page.getByPlaceholder('请输入手机号').waitFor();
  await second.quit();

  const third = await startQuorvel({ server, userData });
  await (await third.mainWindow()).getByPlaceholder('请输入手机号').waitFor();
  await third.quit();

  // This time the whole folder is searched, and not only Local Storage.
  expect(filesWith(LOGIN.phone, userData)).toEqual([]);
});

test('a request that has run out of time ends on the wire, too', async () => {
  const quorvel = await startQuorvel();
  const { server } = quorvel;
  // As no reply comes, the request can end only from the application's side.
  server.steer.always('GET /system/health').staySilent();

  await quorvel.until('a request called off', async () =>
    server.log.some(({ request, calledOff }) => request === 'GET /system/health' && calledOff),
  );
});
