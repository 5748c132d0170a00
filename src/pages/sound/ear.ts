import type { DeviceKind } from '#shared/audio/capture';
import { devicesOf, SOUND_RATE } from '#shared/audio/sound-page';
import type { Clock } from '#shared/time/clock';
import type { Chunk } from './chunker';
import chunkerAddress from './chunker?worker&url';

/** The core tells echo from speech itself, and needs both sides as they really are for that. */
const UNTOUCHED = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };

/** No chunk is that long on its way: the audio clock has stood still, as in a sleep. */
const LONGEST_DELAY_SECONDS = 0.5;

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
  // Without a sink of its own, the context would stop with the loudspeakers that it never uses.
  const context = new AudioContext({
    sampleRate: SOUND_RATE,
    sinkId: { type: 'none' },
  } as AudioContextOptions);
  const listening = new AbortController();
  const close = (): void => {
    listening.abort();
    for (const track of stream.getTracks()) track.stop();
    void context.close();
  };
  try {
    const [track] = stream.getAudioTracks();
    if (track?.readyState !== 'live') throw new Error('the system gave no sound');
    track.addEventListener('ended', listener.onEnd, listening);
    if (side === 'output') await followDefaultOutput(listener.onEnd, listening.signal);

    await context.audioWorklet.addModule(chunkerAddress);
    const chunker = new AudioWorkletNode(context, 'chunker', {
      numberOfOutputs: 0,
      channelCount: 1,
      channelCountMode: 'explicit',
    });
    const timeOf = captureTimes(clock);
    chunker.port.onmessage = ({ data }: MessageEvent<Chunk>) =>
      listener.onChunk(data.pcm, timeOf(data.endSeconds));
    context.createMediaStreamSource(stream).connect(chunker);
    return close;
  } catch (error) {
    close();
    throw error;
  }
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
  const compare = async () => (await defaultOutput()) !== heard && !signal.aborted && onChange();
  navigator.mediaDevices.addEventListener('devicechange', compare, { signal });
}

/** Lays the audio clock onto the computer's, by the chunk that came quickest. */
function captureTimes(clock: Clock): (audioSeconds: number) => number {
  let origin = Number.POSITIVE_INFINITY;
  return (audioSeconds) => {
    const latest = clock.now() / 1000 - audioSeconds;
    if (latest < origin || latest - origin > LONGEST_DELAY_SECONDS) origin = latest;
    return origin + audioSeconds;
  };
}
