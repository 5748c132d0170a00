import { app } from 'electron';
import { systemClock } from '../time/system-clock';
import { runSttSelftest } from './selftest';
import { modelsDirOfThisBuild, spawnInferenceWorker } from './worker-process';

export const STT_SELFTEST_FLAG = '--stt-selftest';

/** Runs in place of the application: one line of JSON, and an exit code. */
export async function runSttSelftestCli(): Promise<void> {
  if (process.platform === 'darwin') app.dock?.hide();
  const result = await runSttSelftest({
    modelsDir: modelsDirOfThisBuild(),
    clock: systemClock,
    spawn: spawnInferenceWorker,
  });
  process.stdout.write(`${JSON.stringify(result)}\n`, () => app.exit(result.ok ? 0 : 1));
}
