/*
 * Runs a small Node script in place of the application, to see what runDesktopShell does when it
 * asks for a restart. The script tells its first run from the second by whether the diary exists,
 * and writes its arguments there.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { runDesktopShell } from './desktop-shell';

/** Restarts itself once. Each run notes what it was started with. */
const APPLICATION = `
  const { appendFileSync, existsSync } = require('node:fs');
  const [, , diary, ...args] = process.argv;
  const isFirst = !existsSync(diary);
  appendFileSync(diary, args.join(' ') + '\\n');
  process.exit(isFirst ? Number(process.env.QUORVEL_RESTART_EXIT_CODE) : 3);
`;

test('an application that restarts is started again, without the link that it has followed', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'desktop-shell-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // The diary must not exist yet, or the first run would take itself for the second.
  const [entry, diary] = [join(folder, 'application.cjs'), join(folder, 'diary')];
  writeFileSync(entry, APPLICATION);

  const application = runDesktopShell(process.execPath, [
    entry,
    diary,
    '--large',
    'quorvel://jobs',
  ]);

  // Only the second run ends with 3, so this is the final exit and not the restart.
  expect(await application.exited).toBe(3);
  expect(readFileSync(diary, 'utf8')).toBe('--large quorvel://jobs\n--large\n');
});
