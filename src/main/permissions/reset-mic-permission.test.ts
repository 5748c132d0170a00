/*
 * Lets the tool fail in three ways and checks the result, the exact command and the single log
 * line. The failures imitate what `execFile` reports for a process that was killed, ended with a
 * code or never started.
 */
import { expect, test } from 'vitest';
import { resetOwnMicPermission } from './reset-mic-permission';
import type { RunTool } from './run-tool';

test.each([
  [{ killed: true, signal: 'SIGTERM', code: null }, 'timeout'],
  [{ killed: false, code: 64 }, 'exit-nonzero'],
  [{ code: 'ENOENT' }, 'spawn-failed'],
])('a reset that fails with %j is logged as %s', async (failure, kind) => {
  const lines: unknown[] = [];
  const log = (line: string) => lines.push(line);
  const asked: unknown[] = [];
  const run: RunTool = async (file, args) => {
    asked.push([file, ...args]);
    throw failure;
  };
  expect(await resetOwnMicPermission(run, 'com.quorvel.app', log)).toBe(false);
  expect(asked).toEqual([['/usr/bin/tccutil', 'reset', 'Microphone', 'com.quorvel.app']]);
  expect(lines).toEqual([`[permission] reset mic failed ${kind}`]);
});
