import { sleep } from '#shared/time/clock';
import { pageClock } from '../../frame/time/page-clock';

/** C, E and G, entering one after the other. */
const CHORD_HZ = [523.25, 659.25, 783.99];
const NOTE_GAP_S = 0.25;
const CHORD_S = 1.8;
const NOTE_GAIN = 0.22;
const TEST_SOUND_WAIT_MS = 2100;

/** Names for whichever device the system has chosen, beside that device's own. */
const ALIASES = ['default', 'communications'];

/** The page and the capture module know a device by different ids, and by nearly the same name. */
export async function outputSinkIdForLabel(name: string): Promise<string | undefined> {
  const plain = (label: string): string => label.trim().toLowerCase();
  const wanted = plain(name);
  const all = await navigator.mediaDevices?.enumerateDevices().catch(() => []);
  const outputs = (all ?? [])
    .filter(({ kind, deviceId }) => kind === 'audiooutput' && !ALIASES.includes(deviceId))
    .map(({ deviceId, label }) => ({ deviceId, label: plain(label) }))
    .filter(({ label }) => label !== '' && wanted !== '');
  const found =
    outputs.find(({ label }) => label === wanted) ??
    outputs.find(({ label }) => label.includes(wanted) || wanted.includes(label));
  return found?.deviceId;
}

/** Plays on the given output where that is possible, else on the default one. */
export async function playTestSound(sinkId: string | undefined): Promise<{ routed: boolean }> {
  const context = new AudioContext();
  try {
    const routed = sinkId !== undefined && (await routeTo(context, sinkId));
    if (context.state === 'suspended') await context.resume();
    const begin = context.currentTime + 0.05;
    for (const [index, hertz] of CHORD_HZ.entries()) {
      playNote(context, hertz, begin + NOTE_GAP_S * index, begin + CHORD_S);
    }
    await sleep(pageClock, TEST_SOUND_WAIT_MS);
    return { routed };
  } finally {
    void context.close();
  }
}

async function routeTo(
  context: AudioContext & { setSinkId?(id: string): Promise<void> },
  sinkId: string,
): Promise<boolean> {
  if (!context.setSinkId) return false;
  try {
    await context.setSinkId(sinkId);
    return true;
  } catch (error) {
    console.warn('[test-sound] setSinkId failed, falling back to default output:', error);
    return false;
  }
}

/** Faded in and out: a tone that is cut clicks. */
function playNote(context: AudioContext, frequency: number, begin: number, end: number): void {
  const oscillator = new OscillatorNode(context, { frequency });
  const volume = new GainNode(context, { gain: 0 });
  volume.gain
    .setValueAtTime(0, begin)
    .linearRampToValueAtTime(NOTE_GAIN, begin + 0.04)
    .setValueAtTime(NOTE_GAIN, end - 0.3)
    .linearRampToValueAtTime(0, end);
  oscillator.connect(volume).connect(context.destination);
  oscillator.start(begin);
  oscillator.stop(end + 0.05);
}
