/*
 * Finds the folder that holds the speech models and tells which of the four files kept there are
 * absent.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';

export const SILERO_VAD_FILE = 'silero_vad.onnx';
export const SMART_TURN_FILE = 'smart-turn-v3.2-cpu.onnx';

/** The two models, then the engine that runs them and its loader. */
const STT_MODEL_FILES = [
  SILERO_VAD_FILE,
  SMART_TURN_FILE,
  'ort-wasm-simd-threaded.wasm',
  'ort-wasm-simd-threaded.mjs',
];

export function resolveSttModelsDir(env: {
  isPackaged: boolean;
  resourcesPath: string;
  appPath: string;
}): string {
  return join(env.isPackaged ? env.resourcesPath : join(env.appPath, 'resources'), 'stt-models');
}

export function missingSttModelFiles(dir: string): string[] {
  // Looks at existence alone, so an empty file counts as present. A folder that doesn't exist
  // gives all four names.
  return STT_MODEL_FILES.filter((name) => !existsSync(join(dir, name)));
}
