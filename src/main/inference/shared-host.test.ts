/*
 * Takes the module's shared host through failure, recovery and shutdown, with a fake worker that
 * reports ready soon after it is spawned. The check for model files is the real one, run on a
 * temporary folder, so their presence decides whether a start succeeds. The steps share one host
 * and depend on their order.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { missingSttModelFiles } from './model-files';
import {
  disposeSharedInferenceHost,
  getSharedInferenceHost,
  scheduleSttWarmUp,
  warmUpSharedInferenceHost,
} from './shared-host';

/**
 * The number of starts goes up with each ready message, not with each spawn.
 */
const { computer } = vi.hoisted(() => ({ computer: { modelsDir: '', starts: 0 } }));

vi.mock('./worker-process', () => ({
  modelsDirOfThisBuild: () => computer.modelsDir,
  spawnInferenceWorker: () => ({
    post() {},
    // Answers in a microtask, so the supervisor has finished its start and sent init before ready
    // arrives.
    onMessage: (listener: (message: object) => void) =>
      queueMicrotask(() => listener({ t: 'ready', loadMs: ++computer.starts, backend: 'wasm' })),
    onExit() {},
    kill() {},
  }),
}));

test('models that could not be read at first serve whoever begins to listen once they can', async () => {
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
  const folder = mkdtempSync(join(tmpdir(), 'models-'));
  onTestFinished(() => {
    disposeSharedInferenceHost();
    rmSync(folder, { recursive: true });
  });
  // Not created yet, so every model file is reported missing.
  computer.modelsDir = join(folder, 'stt-models');
  await expect(warmUpSharedInferenceHost()).rejects.toThrow('models missing');
  await expect(warmUpSharedInferenceHost()).rejects.toThrow('models missing');

  mkdirSync(computer.modelsDir);
  for (const name of missingSttModelFiles(computer.modelsDir)) {
    // Empty files are enough, as nothing here reads them.
    writeFileSync(join(computer.modelsDir, name), '');
  }
  await warmUpSharedInferenceHost();
  await warmUpSharedInferenceHost();
  expect([getSharedInferenceHost().degraded, computer.starts]).toEqual([false, 1]);

  // Quitting while they load is no failure.
  disposeSharedInferenceHost();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The missing models have already caused warnings, which must not count below.
  vi.mocked(console.warn).mockClear();
  scheduleSttWarmUp();
  vi.runOnlyPendingTimers();
  disposeSharedInferenceHost();
  // Lets the rejected warm-up reach its catch block before the check.
  await vi.advanceTimersByTimeAsync(0);
  expect(console.warn).not.toHaveBeenCalled();
});
