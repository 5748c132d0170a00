import { join } from 'node:path';
import type { AudioDevice } from '#shared/audio/capture';
import type { EchoProcessor } from '../evidence/echo-processor';

const MODULE_FILE = 'native/build/Release/quorvel_audio_capture.node';
/** Processors of other versions mean something else by the same fields. */
const ECHO_EVIDENCE_VERSION = 8;

/** The native module answers at once, the shell's own capture later. Callers wait for either. */
type Answer<T> = T | Promise<T>;

/** Mono 16-bit samples at the device's rate, and when the last was captured, in seconds. */
export type DataHandler = (buffer: Uint8Array, ts: number | undefined) => void;
export type LevelHandler = (rms: number, ts: number) => void;

/**
 * One capture of the computer's sound. The empty uid is the system's default device, also when that
 * becomes another one.
 */
export interface AudioCapture {
  initialize(): Answer<boolean>;
  /** On Windows, where the shell can't tell. */
  checkPermissions?(): Answer<{ microphone?: boolean } | undefined>;
  getInputDevices(): Answer<AudioDevice[] | undefined>;
  getOutputDevices(): Answer<AudioDevice[] | undefined>;
  startInputCapture(uid: string, silenceThreshold: number, silenceTimeout: number): Answer<boolean>;
  startOutputCapture(uid: string, rate: number, channels: number, bits: number): Answer<boolean>;
  getInputNativeRate?(): Answer<number>;
  getOutputNativeRate?(): Answer<number>;
  onMicAudioData(handler: DataHandler): void;
  onAudioData(handler: DataHandler): void;
  onInputLevel(handler: LevelHandler): void;
  onOutputLevel(handler: LevelHandler): void;
  onMicStatus(handler: (status: { volume: number }) => void): void;
  stopMicMonitor(): Answer<void>;
  stopSystemCapture(): Answer<void>;
  getLoopbackDiagnostics?(): Answer<unknown>;
  dispose(): Answer<void>;
}

export interface NativeModule {
  readonly AudioCapture: new () => AudioCapture;
  readonly EchoEvidence?: (new () => EchoProcessor) & { readonly evidenceVersion?: number };
}

/** A place where the module may lie. Loading fails where it doesn't. */
export interface ModuleCandidate {
  readonly path: string;
  load(): NativeModule;
}

export interface LoadedCapture {
  readonly capture: AudioCapture;
  readonly makeEchoProcessor: (() => EchoProcessor) | undefined;
}

/** In the order of trying. An installed application never loads code that its environment names. */
export function nativeModulePaths(build: {
  isPackaged: boolean;
  resourcesPath: string;
  coreFolder: string;
  env: NodeJS.ProcessEnv;
}): string[] {
  const beside = ['../..', '..'].map((up) => join(build.coreFolder, up, MODULE_FILE));
  if (build.isPackaged) return [join(build.resourcesPath, MODULE_FILE), ...beside];
  return build.env.NATIVE_MODULE_PATH ? [...beside, build.env.NATIVE_MODULE_PATH] : beside;
}

export function loadCapture(candidates: readonly ModuleCandidate[]): LoadedCapture | undefined {
  for (const { path, load } of candidates) {
    try {
      const module = load();
      const capture = new module.AudioCapture();
      console.log('[AudioPipeline] Loaded native module from:', path);
      return { capture, makeEchoProcessor: echoProcessorFactory(module) };
    } catch {
      // It lies in one of the places at most.
    }
  }
  console.error('[AudioPipeline] Native module not found');
  return undefined;
}

function echoProcessorFactory({ EchoEvidence }: NativeModule): LoadedCapture['makeEchoProcessor'] {
  if (EchoEvidence?.evidenceVersion !== ECHO_EVIDENCE_VERSION) return undefined;
  return () => {
    const processor = new EchoEvidence();
    if (typeof processor.evaluate === 'function') return processor;
    processor.dispose();
    throw new Error('native echo evidence lacks cold-reference validation');
  };
}
