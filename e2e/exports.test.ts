/*
 * Takes one account export through two kills: the first after the server made the job but its
 * reply was lost, the second with the ZIP still under a temporary name. Server and user data
 * outlive each instance, so a new start must go on from what is on the disk. `quorvel` and `page`
 * are replaced at each start, and whatever uses them must read the current ones.
 */
import { mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { goTo } from './page-verbs';
import { type Quorvel, startQuorvel } from './quorvel';
import { signIn } from './sign-in';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const requestsLike = ({ server }: Quorvel, start: string) =>
  server.log.filter(({ request }) => request.startsWith(start));

test('an export of the account outlives a kill before its reply and one during its write', async () => {
  let quorvel = await startQuorvel();
  const { server, userData } = quorvel;
  const downloads = join(userData, 'downloads');
  const file = join(downloads, 'mine.zip');
  mkdirSync(downloads, { recursive: true });

  // The text passed in must have been written before the kill, or the next start would have
  // nothing to go on from. Callers have to take the page returned, as the old one ended with its
  // process.
  async function killAndStartAgain(writtenPart: string): Promise<Page> {
    await quorvel.killOnceWritten(writtenPart);
    quorvel = await startQuorvel({ server, userData });
    const page = await quorvel.mainWindow();
    await page.getByRole('main').waitFor();
    await goTo(page, '/settings');
    return page;
  }

  let page = await quorvel.mainWindow();
  await signIn(page);
  await goTo(page, '/settings');
  server.steer.always('POST /user/exports').dropReply();
  await press(page, '申请账户导出');
  await press(page, '确认申请');
  const job = await quorvel.until('a job', async () => server.areas.exports.jobs()[0]);

  // The application never learned the job's id, so the request key is what it has to find the job
  // again.
  page = await killAndStartAgain(job.requestKey);
  server.steer.always('POST /user/exports').work();
  await page.getByText('结果待确认').waitFor();
  await press(page, '查询原申请');
  await page.getByText(/有效期至/).waitFor();
  const creations = requestsLike(quorvel, 'POST /user/exports');
  // The repeated request has the same body as the first, which lets the server answer with the
  // existing job instead of making a second.
  expect(creations.at(-1)).toMatchObject({ status: 200, body: creations[0]?.body });
  server.areas.exports.finishPacking();
  await page.getByText('可下载').waitFor();

  // The job is read by the page, before the dialog, before the download and before the rename.
  for (let read = 0; read < 3; read++) server.steer.next('GET /user/exports/{id}').work();
  // The fourth read, the one before the rename, gets no reply. That holds the export where the
  // temporary file exists and the final name isn't taken yet.
  server.steer.next('GET /user/exports/{id}').staySilent();
  const gets = () => requestsLike(quorvel, 'GET /user/exports/').length;
  // The download's address begins like that of the reads, so 4 reads + 1 download make 5.
  const allFive = gets() + 5;
  await quorvel.shell.ask('answerDialog', [file]);
  await press(page, '下载并保存 ZIP');
  await quorvel.until('four reads and the download', async () => gets() === allFive);
  expect(readdirSync(downloads)).toEqual([expect.stringMatching(/^\.quorvel-export-/)]);

  page = await killAndStartAgain(job.id);
  // The new start clears away the temporary file by itself, before anybody asks for the download
  // again.
  await quorvel.until('a clean folder', async () => readdirSync(downloads).length === 0);
  await quorvel.shell.ask('answerDialog', [file]);
  await press(page, '下载并保存 ZIP');
  await page.getByText('已保存到所选位置。').waitFor();

  const saved = new Uint8Array(readFileSync(file));
  // The list has a single entry, so two creation requests led to one job.
  expect(server.areas.exports.jobs().map(({ zip }) => zip)).toEqual([saved]);
  // Windows has no such mark on a file.
  if (process.platform !== 'win32') expect(statSync(file).mode & 0o777).toBe(0o600);
  expect(strFromU8(unzipSync(saved)['interviews.json'] ?? new Uint8Array())).toContain('云杉智造');
});
