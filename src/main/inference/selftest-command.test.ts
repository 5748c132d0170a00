/*
 * Checks that the self-test command exits from the callback of its write to standard output, with
 * Electron and the self-test itself mocked.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { runSttSelftestCli } from './selftest-command';

const { exit, result } = vi.hoisted(() => ({ exit: vi.fn(), result: { ok: true, turnP: 0.5 } }));

vi.mock('electron', () => ({ app: { exit, getAppPath: () => '/app' } }));
vi.mock('./selftest', () => ({ runSttSelftest: async () => result }));

test('a passed self-test exits with 0, but not before its line is through the pipe', async () => {
  // This write never calls back by itself, so the test decides when the line counts as written.
  const write = vi.spyOn(process.stdout, 'write').mockReturnValue(false);
  onTestFinished(() => write.mockRestore());
  await runSttSelftestCli();
  const [line, onWritten] = write.mock.lastCall as unknown as [string, () => void];
  expect([line, exit.mock.calls]).toEqual(['{"ok":true,"turnP":0.5}\n', []]);
  onWritten();
  expect(exit.mock.calls).toEqual([[0]]);
});
