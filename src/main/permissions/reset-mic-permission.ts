/*
 * Resets one bundle's microphone decision through `tccutil`; a tool that fails gives false and a
 * logged kind of failure instead of a rejection.
 */
import type { RunTool } from './run-tool';

const TCCUTIL_PATH = '/usr/bin/tccutil';
const RESET_MIC_SERVICE = 'Microphone';

function resetMicArgs(bundleId: string): string[] {
  return ['reset', RESET_MIC_SERVICE, bundleId];
}

/** Makes macOS forget what was decided about this application's microphone, so it asks again. */
export async function resetOwnMicPermission(
  run: RunTool,
  bundleId: string,
  log: (line: string) => void = console.info,
): Promise<boolean> {
  try {
    await run(TCCUTIL_PATH, resetMicArgs(bundleId));
    log('[permission] reset mic ok');
    return true;
  } catch (error) {
    log(`[permission] reset mic failed ${resetFailureKind(error)}`);
    return false;
  }
}

function resetFailureKind(error: unknown): 'timeout' | 'exit-nonzero' | 'spawn-failed' {
  const { killed, signal, code } = (error ?? {}) as Record<string, unknown>;
  // Tested before the code: a killed process has `code: null`, which would otherwise count as
  // "spawn-failed". A failed start carries a string such as "ENOENT", not a number.
  if (killed === true || signal === 'SIGTERM') return 'timeout';
  return typeof code === 'number' ? 'exit-nonzero' : 'spawn-failed';
}
