/* Runs in a page's own world: the core decides who hears the system, as in the real shell. */

declare class MediaStreamTrackProcessor {
  constructor(init: { track: MediaStreamTrack; maxBufferSize: number });
  readonly readable: ReadableStream<AudioData>;
}
declare class MediaStreamTrackGenerator extends MediaStreamTrack {
  constructor(init: { kind: 'audio' });
  readonly writable: WritableStream<AudioData>;
}

/** Base64 of the samples that the loudspeakers play, empty for nothing; null refuses. */
type Grant = string | null;

const RECORDING = { format: 's16', sampleRate: 16_000, numberOfChannels: 1 } as const;
/** A minute of them, for a page that is held up. */
const KEPT_BEATS = 6000;

const globals = globalThis as unknown as {
  standInShellAskSound(id: string): void;
  standInShellGrantSound(id: number, grant: Grant): void;
};

const waiting: ((grant: Grant) => void)[] = [];

/**
 * The loudspeakers begin with the next microphone that is opened, and keep time with it. The played
 * one falls behind on a busy machine, and on two clocks two people would talk over each other.
 */
let playAlong: ((microphone: MediaStreamTrack) => void) | undefined;

/** For each beat as much of a recording, and silence after its end. */
function playing(bytes: string): TransformStream<AudioData, AudioData> {
  let at = 0;
  return new TransformStream({
    transform(beat, played) {
      const numberOfFrames = Math.round((beat.duration * RECORDING.sampleRate) / 1e6);
      const data = new Uint8Array(2 * numberOfFrames).map(() => bytes.charCodeAt(at++) || 0);
      const { timestamp } = beat;
      played.enqueue(new AudioData({ ...RECORDING, numberOfFrames, timestamp, data }));
      beat.close();
    },
  });
}

async function getDisplayMedia(): Promise<MediaStream> {
  const grant = await new Promise<Grant>((resolve) => {
    globals.standInShellAskSound(String(waiting.push(resolve) - 1));
  });
  if (grant === null) throw new DOMException('Permission denied', 'NotAllowedError');
  const loopback = new MediaStreamTrackGenerator({ kind: 'audio' });
  const recording = playing(atob(grant));
  playAlong = (track) => {
    const beats = new MediaStreamTrackProcessor({ track, maxBufferSize: KEPT_BEATS }).readable;
    // It fails when the page lets the loopback go.
    beats
      .pipeThrough(recording)
      .pipeTo(loopback.writable)
      .catch(() => {});
  };
  return new MediaStream([loopback]);
}

function playDevices(devices: MediaDevices): void {
  globals.standInShellGrantSound = (id, grant) => waiting[id]?.(grant);
  const getUserMedia = devices.getUserMedia.bind(devices);
  devices.getUserMedia = async (wanted) => {
    const stream = await getUserMedia(wanted);
    const [microphone] = stream.getAudioTracks();
    if (microphone) playAlong?.(microphone);
    playAlong = undefined;
    return stream;
  };
  devices.getDisplayMedia = getDisplayMedia;
}

if (navigator.mediaDevices) playDevices(navigator.mediaDevices);
