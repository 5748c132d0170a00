/*
 * These tests run whole captures on a simulated computer: they unplug, plug in or occupy devices,
 * advance the clock by hand, and then read the messages told, the meters and the pipeline's state.
 * Time stands still between steps, so each wait is chosen to let the repeated look at the devices
 * happen, or to stay ahead of it. The uid in use and what is heard are checked apart, because the
 * default may stand in for a chosen device and a silent device may still be the one in use.
 */
import { assert, describe, expect, test, vi } from 'vitest';
import { playedComputer } from '../testing/played-computer';

// Vitest lifts this above the imports, so whatever the pipeline takes from Electron comes from an
// empty module.
vi.mock('electron', () => ({}));

const BUILT_IN = 'built-in-microphone';
const HEADSET = 'headset-microphone';
/**
 * An issue is told only when it changes, so a list of these shows each change once, however many
 * looks find the same state.
 */
const LOST = { issue: 'not-found', recovered: false };
const FAILED = { issue: 'failed', recovered: false };
const BACK = { issue: null, recovered: true };

/** Whether a side's meter moves, which it does only while a device is open. */
async function isHeard({ told, clock }: ReturnType<typeof playedComputer>, kind: string) {
  const before = told(`audio:${kind}-level`).length;
  // This moves the time for everything else too. Levels come every 100 ms from an open device, so
  // 200 ms is enough to see one.
  await clock.advance(200);
  return told(`audio:${kind}-level`).length > before;
}

test('the only microphone is pulled out and put back, while the interviewer is heard on', async () => {
  const computer = playedComputer();
  const { pipeline, sound, clock, told } = computer;
  // With this microphone left in, the default would take over and the list would never be empty.
  sound.unplug(BUILT_IN);
  await pipeline.start({ inputDeviceUid: HEADSET });
  sound.unplug(HEADSET);
  await clock.advance(3000);
  expect(told('audio:mic-issue')).toEqual([LOST]);
  expect(await isHeard(computer, 'output')).toBe(true);
  sound.plugIn(HEADSET);
  await clock.advance(3000);
  expect(told('audio:mic-issue')).toEqual([LOST, BACK]);
  // An empty list opens nothing, so the uid never left the headset. It is opened again because the
  // side is closed, not because the uid in use differs from the choice.
  expect([await isHeard(computer, 'input'), pipeline.state.inputUid]).toEqual([true, HEADSET]);
});

test.each([HEADSET, ''])('the microphone in use (%j) is pulled out beside another', async (uid) => {
  const computer = playedComputer();
  const { pipeline, sound, clock, told } = computer;
  // For the empty uid, this makes the headset the device that is really open.
  sound.makeDefault(HEADSET);
  await pipeline.start({ inputDeviceUid: uid });
  sound.unplug(HEADSET);
  await clock.advance(3000);
  // One look can tell both: it sets the issue when it misses the device, then clears it once the
  // default opens.
  expect(told('audio:mic-issue')).toEqual([LOST, BACK]);
  expect([await isHeard(computer, 'input'), pipeline.state.inputUid]).toEqual([true, '']);
});

const DEVICES = { input: HEADSET, output: 'headset' } as const;
const CHOSEN = { inputDeviceUid: HEADSET, outputDeviceUid: 'headset' };

/**
 * Practice has no row for the output, since it opens the microphone only and merely records a
 * chosen output. A preview has none, since its devices aren't looked after.
 */
const CASES = [
  ['stt', 'input'],
  ['stt', 'output'],
  ['practice', 'input'],
] as const;

describe.each(CASES)('in %s, a chosen %s', (mode, kind) => {
  const device = DEVICES[kind];
  const heardOn = async (computer: ReturnType<typeof playedComputer>) =>
    (await isHeard(computer, kind)) && computer.pipeline.state[`${kind}Uid`];

  test('that dies gives way to the default, until it is there again', async () => {
    const computer = playedComputer();
    const { pipeline, sound, clock } = computer;
    await pipeline.start({ mode, ...CHOSEN });
    await clock.advance(1000);
    // The second round shows that the absence was noted: a device counts as newly there only if
    // the list before lacked it.
    for (const _ of [1, 2]) {
      expect(await heardOn(computer)).toBe(device);
      sound.unplug(device);
      await clock.advance(3000);
      expect(await heardOn(computer)).toBe('');
      sound.plugIn(device);
      await clock.advance(3000);
    }
    expect(await heardOn(computer)).toBe(device);
  });

  test.each(['unplug', 'occupy'] as const)(
    'that can not be had at the start (%s) costs neither the start nor a moment after it',
    async (how) => {
      const computer = playedComputer();
      const { pipeline, sound, clock, told } = computer;
      sound[how](device);
      expect(await pipeline.start({ mode, ...CHOSEN })).toBe(true);
      await clock.advance(30_000);
      // 30,000 ms with a level every 100 ms make 300. Each new try of the chosen device would
      // silence the default and leave fewer.
      expect(told(`audio:${kind}-level`)).toHaveLength(300);
      expect(['stt:error', 'audio:mic-issue', 'practice:capture-error'].flatMap(told)).toEqual([]);

      sound.release(device);
      // Being free again is not enough, as only a device that newly appears is tried. The wait
      // lets a look see the list without it first.
      sound.unplug(device);
      await clock.advance(3000);
      sound.plugIn(device);
      await clock.advance(3000);
      expect(await heardOn(computer)).toBe(device);
    },
  );
});

test('an interview without any output says so at once, and hears the next that there is', async () => {
  const { pipeline, sound, clock, told } = playedComputer();
  await pipeline.start();
  for (const device of ['built-in-speakers', 'headset']) sound.unplug(device);
  await clock.advance(4000);
  // The look finds an empty list, opens nothing and notes the output as lost. Looks that find the
  // same add no second message.
  expect(told('audio:interviewer-frames')).toEqual([{ flowing: false }]);
  sound.plugIn('headset');
  await clock.advance(4000);
  expect(told('audio:interviewer-frames')).toEqual([{ flowing: false }, { flowing: true }]);
});

// The look that first misses the microphone stays quiet, and the error goes out only when a later
// one finds it already failed. 3000 ms leave no room for that second look, 6000 ms do. In both
// cases the microphone is still opened once it is back.
test.each([
  [3000, []],
  [6000, [{ code: 'INPUT_CAPTURE_FAILED' }]],
])('a practice without any microphone for %d ms tells %j', async (lostForMs, errors) => {
  const computer = playedComputer();
  const { pipeline, sound, clock, told } = computer;
  sound.unplug(BUILT_IN);
  await pipeline.start({ mode: 'practice' });
  sound.unplug(HEADSET);
  await clock.advance(lostForMs);
  sound.plugIn(HEADSET);
  await clock.advance(3000);
  expect([told('practice:capture-error'), await isHeard(computer, 'input')]).toEqual([
    errors,
    true,
  ]);
});

test('a microphone that is put back before anybody misses it is heard again, without a warning', async () => {
  const computer = playedComputer();
  const { pipeline, sound, clock, told } = computer;
  await pipeline.start({ inputDeviceUid: HEADSET });
  await clock.advance(1000);
  sound.unplug(HEADSET);
  // No look sees a list without the headset, and the uid in use is still the chosen one. So it is
  // opened again only once the side, having fallen silent, no longer counts as open.
  sound.plugIn(HEADSET);
  await clock.advance(5000);
  expect([await isHeard(computer, 'input'), pipeline.state.inputUid]).toEqual([true, HEADSET]);
  expect(told('audio:mic-issue')).toEqual([]);
});

test('an output that has moved to the new default by itself is not opened again', async () => {
  const { pipeline, sound, system, clock, told } = playedComputer();
  // As the desktop shell does, which can hear no other output.
  system.module = (capture) =>
    Object.assign(capture, {
      getOutputDevices: () => sound.list('output').filter(({ isDefault }) => isDefault),
    });
  await pipeline.start();
  // Set after the start, so that the first opening isn't counted.
  const opened = vi.spyOn(sound, 'open');
  await clock.advance(1000);
  sound.makeDefault('headset');
  await clock.advance(6000);
  expect(opened).not.toHaveBeenCalled();
  // 1000 and 6000 ms give 70 levels without a gap. Sound heard within the last 200 ms keeps the
  // side from counting as missed, although the list no longer shows the old default.
  expect(told('audio:output-level')).toHaveLength(70);
});

test.each([
  ['stt', 'output', 'headset'],
  ['stt', 'output', ''],
  ['preview', 'input', HEADSET],
  ['practice', 'input', HEADSET],
] as const)(
  'in %s, an %s (%j) that was pulled out and put back is opened by choosing it',
  async (mode, kind, uid) => {
    const computer = playedComputer();
    const { pipeline, sound, clock } = computer;
    const device = uid || 'built-in-speakers';
    await pipeline.start({ mode, [`${kind}DeviceUid`]: uid });
    await clock.advance(3000);
    sound.unplug(device);
    await clock.advance(500);
    sound.plugIn(device);
    await clock.advance(2000);
    // In an interview or a practice the looks would bring it back in time, so the check comes
    // before they do. A preview would stay silent.
    expect(await isHeard(computer, kind)).toBe(false);
    // The uid is already the one in use. Only because the device isn't alive does the switch open
    // it instead of answering at once.
    expect(await pipeline.switchDevice(kind, uid)).toBe(true);
    expect(await isHeard(computer, kind)).toBe(true);
  },
);

test('an interview starts without a microphone that is taken, and keeps trying it', async () => {
  const { pipeline, sound, clock, told, recognition } = playedComputer();
  sound.occupy(BUILT_IN);
  // Only an output that can't be opened ends the start of an interview.
  expect(await pipeline.start()).toBe(true);
  await clock.advance(6000);
  // The error is told once, at the start. The looks that try again report through the microphone
  // issue alone.
  expect(told('stt:error')).toMatchObject([{ code: 'INPUT_CAPTURE_FAILED' }]);
  expect(recognition().noteDeviceUnavailable).toHaveBeenLastCalledWith('me', true);

  sound.release(BUILT_IN);
  await clock.advance(3000);
  // The issue is a failure and not a loss, since the list still has microphones in it.
  expect(told('audio:mic-issue')).toEqual([FAILED, BACK]);
  expect(recognition().noteDeviceUnavailable).toHaveBeenLastCalledWith('me', false);
  expect(pipeline.state.lastCaptureError).toBeNull();
});

test('a module that throws at the microphone has failed to open it, and no more', async () => {
  const computer = playedComputer();
  const { pipeline, system, told } = computer;
  system.module = (capture) => {
    // Rejects one call only. The default is the sole candidate here, so no second try follows
    // within the start.
    vi.mocked(capture.startInputCapture).mockRejectedValueOnce(new Error('no such format'));
    return capture;
  };
  expect(await pipeline.start()).toBe(true);
  expect([await isHeard(computer, 'output'), told('audio:mic-issue')]).toEqual([true, [FAILED]]);
});

test("a microphone's failure is not held against the next interview", async () => {
  const { pipeline, sound, live, recognition } = playedComputer();
  sound.occupy(BUILT_IN);
  await pipeline.start();
  await pipeline.stop();
  sound.release(BUILT_IN);
  live.set('token', 'next');
  await pipeline.start();
  // A failure carried over would make the first good opening report to the new recognition that
  // the microphone is available again.
  expect(recognition().noteDeviceUnavailable).not.toHaveBeenCalled();
});

test.each([
  ['input', HEADSET],
  ['output', 'headset'],
] as const)(
  'an %s that refuses gives way to the default, and can be chosen again',
  async (kind, uid) => {
    const computer = playedComputer();
    const { pipeline, sound, told } = computer;
    await pipeline.start();
    sound.occupy(uid);
    // The default is heard, yet the answer is no, because it isn't the device that was asked for.
    expect(await pipeline.switchDevice(kind, uid)).toBe(false);
    expect([await isHeard(computer, kind), pipeline.state[`${kind}Uid`]]).toEqual([true, '']);
    // A microphone that is heard leaves no issue, even if it is the default in place of the
    // choice.
    expect(told('audio:mic-issue')).toEqual([]);
    sound.release(uid);
    expect(await pipeline.switchDevice(kind, uid)).toBe(true);
    expect([await isHeard(computer, kind), pipeline.state[`${kind}Uid`]]).toEqual([true, uid]);
  },
);

test('starting a preview again opens a microphone that had refused, or was pulled out', async () => {
  const computer = playedComputer();
  const { pipeline, sound } = computer;
  const refresh = () => pipeline.start({ mode: 'preview', inputDeviceUid: '' });
  sound.occupy(BUILT_IN);
  await refresh();
  sound.release(BUILT_IN);
  await refresh();
  expect(await isHeard(computer, 'input')).toBe(true);
  expect(pipeline.state).toMatchObject({ lastCaptureError: null, micIssue: null });
  sound.unplug(BUILT_IN);
  await refresh();
  // The clock hasn't moved since the unplugging, so this is the work of the new start. The headset
  // is the microphone left for the default.
  expect(await isHeard(computer, 'input')).toBe(true);
});

test.each(['stop', 'practice'])(
  'what a preview said of its devices is forgotten at the %s that follows',
  async (next) => {
    const { pipeline, sound, live } = playedComputer();
    sound.unplug('headset');
    await pipeline.start({ mode: 'preview', outputDeviceUid: 'headset' });
    // The default output does open, but a preview also records that it isn't the chosen one.
    expect(pipeline.state.lastCaptureError).toMatchObject({ code: 'OUTPUT_CAPTURE_FAILED' });
    live.dropLogin();
    await (next === 'stop' ? pipeline.stop() : pipeline.start({ mode: 'practice' }));
    expect(pipeline.state.lastCaptureError).toBeNull();
  },
);

test('a preview whose microphone refuses says so, and the practice that runs goes on', async () => {
  const computer = playedComputer();
  const { pipeline, sound, told } = computer;
  await pipeline.start({ mode: 'practice' });
  sound.occupy(HEADSET);
  await pipeline.start({ mode: 'preview', inputDeviceUid: HEADSET, outputDeviceUid: 'headset' });
  expect(pipeline.state).toMatchObject({
    running: true,
    mode: 'practice',
    lastCaptureError: { kind: 'input', code: 'INPUT_CAPTURE_FAILED' },
  });
  // The default stands in for the refused microphone. The output stays closed, since practice only
  // records which one was chosen.
  expect([await isHeard(computer, 'input'), await isHeard(computer, 'output')]).toEqual([
    true,
    false,
  ]);
  expect(told('practice:capture-error')).toEqual([]);

  // A switch to a device that is already open and alive opens nothing, but still clears the error
  // of its side.
  await pipeline.start({ mode: 'preview', inputDeviceUid: '' });
  expect(pipeline.state.lastCaptureError).toBeNull();
});

test('a list of devices that fails to come costs no word of a microphone that works', async () => {
  const { pipeline, captures, runs, clock, told } = playedComputer();
  await pipeline.start();
  const [capture, me] = [captures[0], runs.pipelineOf('me')];
  assert(capture && me);
  // Set after the start, so it is a look that gets no list. That look ends before it notes
  // anything, or the microphone would seem gone now and new at the next look.
  vi.spyOn(capture, 'getInputDevices').mockReturnValueOnce(undefined);
  const chunks = vi.spyOn(me, 'push');
  await clock.advance(6000);
  // A chunk every 20 ms makes 300 in 6000 ms, so the microphone was never closed and opened again.
  expect([chunks.mock.calls.length, told('audio:mic-issue')]).toEqual([300, []]);
});
