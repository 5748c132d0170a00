/*
 * Lets a separate Node process start the server, kills that process, and then polls the server's
 * address until it no longer answers.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { expect, test } from 'vitest';

/** What `npm start` does, at a port that is free. */
const STARTER = `
  import { startServer } from './scripts/surroundings.mjs';
  const { url } = await startServer('--port=0');
  console.log(url);
`;

test('the local server ends with the script that started it, also where that is killed', async () => {
  const starter = spawn(process.execPath, ['--input-type=module', '--eval', STARTER], {
    cwd: join(import.meta.dirname, '..'),
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const [url] = await once(starter.stdout.setEncoding('utf8'), 'data');
  // Any reply counts as there, even one with an error status; only a failed request gives false.
  const isThere = () =>
    fetch(`${url.trim()}/system/health`).then(
      () => true,
      () => false,
    );
  expect(await isThere()).toBe(true);

  // SIGKILL can't be caught, so no exit handler in the script can take the server down.
  starter.kill('SIGKILL');

  await expect.poll(isThere).toBe(false);
});
