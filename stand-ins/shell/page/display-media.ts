import type { SoundQuestion } from './messages';

/* Runs in a page's own world: the core decides who hears the system, as in the real shell. */

/** Base64 of what the device plays, empty for nothing; null refuses. */
type Grant = string | null;

const globals = globalThis as unknown as {
  standInShellAskSound(question: string): void;
  standInShellGrantSound(id: number, grant: Grant): void;
};

const waiting: ((grant: Grant) => void)[] = [];
const recordings = new WeakMap<MediaStream, AudioBuffer>();

async function withRecording(device: SoundQuestion['device'], stream: MediaStream) {
  const grant = await new Promise<Grant>((resolve) => {
    const question: SoundQuestion = { id: waiting.push(resolve) - 1, device };
    globals.standInShellAskSound(JSON.stringify(question));
  });
  if (grant === null) throw new DOMException('Permission denied', 'NotAllowedError');
  if (grant === '') return stream;
  const bytes = Uint8Array.from(atob(grant), (character) => character.charCodeAt(0));
  recordings.set(stream, await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes.buffer));
  return stream;
}

function silence(): MediaStream {
  const context = new AudioContext({ sinkId: { type: 'none' } } as AudioContextOptions);
  const loopback = context.createMediaStreamDestination();
  const source = new ConstantSourceNode(context, { offset: 0 });
  source.connect(loopback);
  source.start();
  return loopback.stream;
}

function playDevices(devices: MediaDevices): void {
  globals.standInShellGrantSound = (id, grant) => waiting[id]?.(grant);
  const getUserMedia = devices.getUserMedia.bind(devices);
  devices.getUserMedia = async (wanted) => withRecording('microphone', await getUserMedia(wanted));
  devices.getDisplayMedia = () => withRecording('speakers', silence());

  // A recording plays on the clock of whoever listens. Without a sound card behind them, two clocks
  // drift apart on a busy machine, and a stream between them loses pieces of words.
  const { createMediaStreamSource } = AudioContext.prototype;
  Object.assign(AudioContext.prototype, {
    createMediaStreamSource(this: AudioContext, stream: MediaStream): AudioNode {
      const buffer = recordings.get(stream);
      if (!buffer) return createMediaStreamSource.call(this, stream);
      const source = new AudioBufferSourceNode(this, { buffer });
      source.start();
      return source;
    },
  });
}

if (navigator.mediaDevices) playDevices(navigator.mediaDevices);
