import type { DeviceKind } from '#shared/audio/capture';
import { devicesOf } from '#shared/audio/sound-page';
import type { Clock } from '#shared/time/clock';
import { stopwatchMs } from '../frame/time/page-clock';
import { Chunker, type Piece } from './chunker';

declare class MediaStreamTrackProcessor {
  constructor(init: { track: MediaStreamTrack; maxBufferSize: number });
  readonly readable: ReadableStream<AudioData>;
}

/** The core tells echo from speech itself, and needs both sides as they really are for that. */
const UNTOUCHED = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };

/** A minute of them waits for a page that a busy computer holds up: late is better than lost. */
const KEPT_PIECES = 6000;

interface Listener {
  onChunk(pcm: Int16Array, ts: number): void;
  /** The device has gone, or the system plays somewhere else now. */
  onEnd(): void;
}

export async function listDevices() {
  return devicesOf(await navigator.mediaDevices.enumerateDevices());
}

const defaultOutput = async () => (await listDevices()).output[0]?.uid;

/** Hears one side until the returned end is called. Fails when the side can't be opened. */
export async function openEar(
  side: DeviceKind,
  uid: string,
  clock: Clock,
  listener: Listener,
): Promise<() => void> {
  const stream = await (side === 'input' ? microphone(uid) : systemSound(uid));
  const listening = new AbortController();
  const { signal } = listening;
  const close = (): void => {
    listening.abort();
    for (const track of stream.getTracks()) track.stop();
  };
  const ended = (): void => {
    if (!signal.aborted) listener.onEnd();
  };
  try {
    const [track] = stream.getAudioTracks();
    if (track?.readyState !== 'live') throw new Error('the system gave no sound');
    const pieces = piecesOf(track);
    if (side === 'output') await followDefaultOutput(ended, signal);

    const chunker = new Chunker();
    const write = (data: AudioData): void => {
      const [watchMs, nowMs] = [stopwatchMs(), clock.now()];
      for (const { pcm, ageMs } of chunker.take(unpack(data), watchMs)) {
        listener.onChunk(pcm, (nowMs - ageMs) / 1000);
      }
    };
    pieces.pipeTo(new WritableStream({ write }), { signal }).then(ended, ended);
    return close;
  } catch (error) {
    close();
    throw error;
  }
}

/**
 * The track is read as it comes. An audio worklet would run on a second clock, and between the two
 * lies a buffer that drops pieces of words whenever the computer is busy.
 */
function piecesOf(track: MediaStreamTrack): ReadableStream<AudioData> {
  return new MediaStreamTrackProcessor({ track, maxBufferSize: KEPT_PIECES }).readable;
}

function unpack(data: AudioData): Piece {
  const channels = Array.from({ length: data.numberOfChannels }, (_, planeIndex) => {
    const samples = new Float32Array(data.numberOfFrames);
    data.copyTo(samples, { planeIndex, format: 'f32-planar' });
    return samples;
  });
  const piece = { channels, rate: data.sampleRate, beginMs: data.timestamp / 1000 };
  data.close();
  return piece;
}

function microphone(uid: string): Promise<MediaStream> {
  return navigator.mediaDevices.getUserMedia({
    audio: { ...UNTOUCHED, ...(uid && { deviceId: { exact: uid } }) },
  });
}

/** It comes only together with a picture of the screen, which is let go at once. */
async function systemSound(uid: string): Promise<MediaStream> {
  if (uid && uid !== (await defaultOutput())) throw new Error('only the default output is heard');
  const stream = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: UNTOUCHED });
  for (const picture of stream.getVideoTracks()) picture.stop();
  return stream;
}

/** Headphones are plugged in: the stream would go on listening to the silent loudspeakers. */
async function followDefaultOutput(onChange: () => void, signal: AbortSignal): Promise<void> {
  const heard = await defaultOutput();
  const compare = async () => (await defaultOutput()) !== heard && onChange();
  navigator.mediaDevices.addEventListener('devicechange', compare, { signal });
}
