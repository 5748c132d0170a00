import { readFileSync } from 'node:fs';
import { beforeEach, expect, test } from 'vitest';
import { startLevelDisplay, withLevel } from '#shared/audio/level-display';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { PlayedAudioCapture } from './audio-capture';
import { INTERVIEW, type Speaker } from './interview';
import { INTERVIEW_FILES } from './recording';
import { SoundSystem } from './sound-system';

const INTERVIEW_MS = 45_991;
const MICROPHONES = ['built-in-microphone', 'headset-microphone'];

/** Its timers come late, as on a busy machine or one that was asleep. */
class LateClock extends FakeClock {
  lateMs = 0;
  override now(): number {
    return super.now() + this.lateMs;
  }
}

let clock: LateClock;
let system: SoundSystem;
beforeEach(() => {
  clock = new LateClock();
  system = new SoundSystem(clock);
});

/** What a core does with the module, and all that it was given. */
function listener() {
  const capture = new PlayedAudioCapture(system);
  const heard = { microphone: [] as number[], output: [] as number[] };
  const times = { microphone: [] as number[], output: [] as number[] };
  const levels: number[] = [];
  const keep = (side: keyof typeof heard) => (buffer: Buffer, ts: number) => {
    for (let at = 0; at < buffer.length; at += 2) heard[side].push(buffer.readInt16LE(at));
    times[side].push(Math.round(ts * 1000));
  };
  capture.initialize();
  capture.onMicAudioData(keep('microphone'));
  capture.onAudioData(keep('output'));
  capture.onInputLevel((rms) => levels.push(rms));
  return {
    capture,
    heard,
    times,
    levels,
    openMicrophone: (uid = '') => capture.startInputCapture(uid, 0.005, 2000),
    openOutput: (uid = '') => capture.startOutputCapture(uid, 48_000, 1, 16),
  };
}

function recorded(speaker: Speaker, fromMs: number, toMs: number): number[] {
  const samples = readFileSync(INTERVIEW_FILES[speaker] ?? '').subarray(44);
  const length = (toMs - fromMs) * 16;
  return Array.from({ length }, (_, i) => samples.readInt16LE((fromMs * 16 + i) * 2));
}

/** Where the sound departs from the wanted one: `toEqual` takes a second for as many samples. */
function firstDifference(heard: number[], wanted: number[]): number {
  return wanted.findIndex((sample, i) => sample !== heard[i]);
}

test('both sides of the interview arrive whole and in time, then a silent room', async () => {
  const { heard, times, levels, openMicrophone, openOutput } = listener();
  const beginMs = clock.now();
  openMicrophone('headset-microphone');
  openOutput();
  await clock.advance(INTERVIEW_MS + 1000);

  expect(firstDifference(heard.microphone, recorded('candidate', 0, INTERVIEW_MS))).toBe(-1);
  // The speakers run at three times the rate of the recording.
  const everyThird = heard.output.filter((_, i) => i % 3 === 0);
  expect(firstDifference(everyThird, recorded('interviewer', 0, INTERVIEW_MS))).toBe(-1);
  expect(new Set(heard.output.slice(-900 * 48))).toEqual(new Set([0]));
  // After a minute the device picker would ask whether this microphone is allowed, if it were dead.
  const meter = withLevel(startLevelDisplay(0), 'input', levels.at(-1) ?? 0, 60_000);
  expect(meter.hearsNothing).toBe(false);
  expect(times.microphone).toEqual(times.output);
  expect(times.output).toEqual(times.output.map((_, i) => beginMs + (i + 1) * 20));
});

test('an owner that is held up misses nothing, and gets both sides by turns and in no flood', async () => {
  const { capture, heard, times, openMicrophone, openOutput } = listener();
  const microphoneChunksBefore: number[] = [];
  capture.onAudioData(() => microphoneChunksBefore.push(times.microphone.length));
  openMicrophone('headset-microphone');
  openOutput();
  await clock.advance(6000);
  for (const lateMs of [40, 3_600_000]) {
    clock.lateMs += lateMs;
    await clock.advance(20);
  }
  expect(heard.microphone).toHaveLength((6000 + 60 + 100) * 16);
  expect(firstDifference(heard.microphone, recorded('candidate', 0, 6160))).toBe(-1);
  expect(times.microphone.at(-1)).toBe(clock.now());
  expect(microphoneChunksBefore).toEqual(times.microphone.map((_, at) => at));
});

test('the script says when each line is heard', () => {
  const spoken = (['interviewer', 'candidate'] as const).flatMap((speaker) =>
    stretchesOfSound(recorded(speaker, 0, INTERVIEW_MS)).map((stretch) => ({
      speaker,
      ...stretch,
    })),
  );
  spoken.sort((a, b) => a.beginMs - b.beginMs);

  expect(spoken.map(({ speaker }) => speaker)).toEqual(INTERVIEW.map(({ speaker }) => speaker));
  for (const [i, { beginMs, endMs }] of INTERVIEW.entries()) {
    expect(Math.abs((spoken[i]?.beginMs ?? 0) - beginMs)).toBeLessThan(50);
    expect(Math.abs((spoken[i]?.endMs ?? 0) - endMs)).toBeLessThan(50);
  }
});

/** Pauses of less than two seconds are breaths within a line. */
function stretchesOfSound(samples: number[]): { beginMs: number; endMs: number }[] {
  const stretches: { beginMs: number; endMs: number }[] = [];
  for (const [i, sample] of samples.entries()) {
    if (Math.abs(sample) < 150) continue;
    const last = stretches.at(-1);
    if (last && i / 16 - last.endMs < 2000) last.endMs = i / 16;
    else stretches.push({ beginMs: i / 16, endMs: i / 16 });
  }
  return stretches;
}

test('a lost microphone falls silent, and hears the talk go on once it is back', async () => {
  const { capture, heard, openMicrophone, openOutput } = listener();
  openOutput();
  openMicrophone();
  await clock.advance(6000);
  for (const uid of MICROPHONES) system.unplug(uid);
  heard.microphone.length = 0;
  await clock.advance(1000);
  expect(heard.microphone).toEqual([]);
  expect(capture.getInputDevices()).toEqual([]);
  expect(openMicrophone()).toBe(false);

  system.plugIn('headset-microphone');
  await clock.advance(1000);
  expect(heard.microphone).toEqual([]);
  expect(openMicrophone()).toBe(true);
  expect(capture.getInputNativeRate()).toBe(16_000);
  await clock.advance(1000);
  expect(heard.microphone).toEqual(recorded('candidate', 8000, 9000));
});

test('a microphone that is blocked or taken is listed, but does not open', () => {
  const { capture, openMicrophone } = listener();
  system.allowMicrophone(false);
  expect([capture.checkPermissions(), openMicrophone()]).toEqual([{ microphone: false }, false]);
  system.allowMicrophone(true);
  system.occupy('built-in-microphone');
  expect([capture.getInputDevices().length, openMicrophone()]).toEqual([2, false]);
  system.makeDefault('headset-microphone');
  expect(openMicrophone()).toBe(true);
});

test('another recording is heard at once, from its beginning', async () => {
  const { heard, levels, openMicrophone } = listener();
  openMicrophone('headset-microphone');
  await clock.advance(7000);
  expect(Math.max(...levels)).toBeGreaterThan(0.05);
  levels.length = 0;
  system.play({});
  await clock.advance(1000);
  expect(levels).toEqual(Array(10).fill(0));

  system.play(INTERVIEW_FILES);
  heard.microphone.length = 0;
  await clock.advance(7000);
  expect(firstDifference(heard.microphone, recorded('candidate', 0, 7000))).toBe(-1);
});

test('however often devices are opened, nothing runs on once they are closed', async () => {
  const { capture, heard, openMicrophone, openOutput } = listener();
  for (const uid of [...MICROPHONES, '']) {
    openMicrophone(uid);
    openOutput();
    await clock.advance(30);
  }
  expect(clock.waiting).toBe(1);
  capture.stopMicMonitor();
  capture.stopSystemCapture();
  expect(clock.waiting).toBe(0);

  openMicrophone();
  // The owner gives up in the middle of being told something.
  capture.onInputLevel(() => capture.dispose());
  await clock.advance(1000);
  expect(clock.waiting).toBe(0);
  const { length } = heard.microphone;
  await clock.advance(1000);
  expect(heard.microphone).toHaveLength(length);
});
