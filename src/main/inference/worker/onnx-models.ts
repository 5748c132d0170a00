/*
 * Opens the two ONNX models with the WebAssembly backend and wraps them as `Models`. The wrappers
 * keep no state between runs: what the speech model remembers comes in with each call and goes
 * back to the caller.
 */
import { readFile } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import { env, InferenceSession, Tensor } from 'onnxruntime-web';
import { N_FRAMES, N_MELS } from '#shared/audio/log-mel';
import { SAMPLE_RATE } from '#shared/audio/units';
import { SILERO_VAD_FILE, SMART_TURN_FILE } from '../model-files';
import { type Models, VAD_STATE_SHAPE } from './models';

export async function loadModels(modelsDir: string): Promise<Models> {
  // The call that is being listened to needs the other cores.
  env.wasm.numThreads = 1;
  // The runtime puts file names straight behind this prefix. Joining with `sep` leaves a separator
  // at the end, without which the folder's name would run into the file's.
  env.wasm.wasmPaths = pathToFileURL(join(modelsDir, sep)).href;
  env.logLevel = 'error';
  const open = async (file: string) =>
    InferenceSession.create(await readFile(join(modelsDir, file)), {
      executionProviders: ['wasm'],
      graphOptimizationLevel: 'all',
    });
  const speech = await open(SILERO_VAD_FILE);
  const endOfTurn = await open(SMART_TURN_FILE);
  // Empty dimensions make it a scalar. It doesn't change, so all runs share it.
  const sr = new Tensor('int64', BigInt64Array.of(BigInt(SAMPLE_RATE)), []);

  return {
    async speech(input, state) {
      const result = await speech.run({
        input: new Tensor('float32', input, [1, input.length]),
        state: new Tensor('float32', state, VAD_STATE_SHAPE),
        sr,
      });
      // The copy gives the caller an array of its own: `SpeechMemory` keeps it until the next
      // window and may overwrite it with zeros.
      return { prob: reals(result, 'output')[0] ?? 0, state: reals(result, 'stateN').slice() };
    },
    async endOfTurn(features) {
      const input_features = new Tensor('float32', features, [1, N_MELS, N_FRAMES]);
      // Despite its name, this output is a probability already.
      return reals(await endOfTurn.run({ input_features }), 'logits')[0] ?? 0;
    },
  };
}

function reals(result: InferenceSession.ReturnType, name: string): Float32Array {
  const data = result[name]?.data;
  // Reached for a missing output and for one of another type. The worker reports it as a failed
  // turn or frame and goes on.
  if (!(data instanceof Float32Array)) throw new Error(`The model gives no "${name}"`);
  return data;
}
