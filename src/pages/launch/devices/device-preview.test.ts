/*
 * Drives `DevicePreview` without any component, against a fake core that records what it is asked
 * and a clock that is moved by hand. The tests cover which devices a start asks for, the way back
 * to the default when a switch fails, late answers, hidden windows, the meter and the test sound.
 * Most begin with `showPicker`, which leaves a preview that has listed its devices and asked for
 * capture; what they check is then the requests heard by the core and the contents of the store.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { ambientLeases } from '#shared/ambient/leases';
import type { AudioState } from '#shared/audio/capture';
import { meterFraction } from '#shared/audio/level-display';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { FakeCore } from '../../frame/testing/fake-core';
import { startWindowVisibility } from '../../frame/window-visibility';
import { DevicePreview } from './device-preview';

const BUILT_IN = { uid: 'built-in', name: '内置', isDefault: true };
const HEADSET = { uid: 'headset', name: '耳机', isDefault: false };
const prefs = usePreferencesStore.getState;

let core: FakeCore;
let clock: FakeClock;
/**
 * What the core says about a capture being under way; read at the time of asking, so a test can
 * change it midway.
 */
let running: boolean;

beforeEach(() => {
  core = new FakeCore('win32');
  clock = new FakeClock();
  running = true;
  core.answer('audio:devices', () => ({ input: [BUILT_IN, HEADSET], output: [BUILT_IN, HEADSET] }));
  core.answer('audio:start-preview', () => ({ ok: true }));
  core.answer('audio:state', () => ({ running }) as AudioState);
  for (const level of ['log', 'warn'] as const)
    vi.spyOn(console, level).mockImplementation(() => {});
});

async function showPicker(): Promise<DevicePreview> {
  // No second argument, so hearing both sides has no effect in tests that use this helper.
  const preview = new DevicePreview(clock);
  onTestFinished(preview.start());
  // Moves no time, but lets the pending promises of the listing and the start settle.
  await clock.advance(0);
  return preview;
}

/**
 * What was sent along with each request of this name, in order.
 */
const asked = (name: string) =>
  core.heard.flatMap(([heard, what]) => (heard === name ? [what] : []));

test('the default is heard in place of a chosen device that is off, but an empty list tells of none', async () => {
  const audio = { inputDeviceUid: 'usb', outputDeviceUid: 'tv' };
  void prefs().update({ audio });
  core.answer('audio:devices', () => ({ input: [], output: [BUILT_IN] }));
  await showPicker();
  // The empty input list proves nothing about 'usb', which is asked for as it is. The output list
  // has a device but not 'tv', so the default, an empty uid, is asked for.
  expect(asked('audio:start-preview')).toEqual([{ inputUid: 'usb', outputUid: '' }]);
  expect(prefs().audio).toMatchObject(audio);
});

test('a device that another window has chosen since the last listing is kept', async () => {
  const { store } = await showPicker();
  const plugged = { uid: 'usb', name: 'USB', isDefault: false };
  // Changed after the first listing, so the preview still holds a list without 'usb' when the
  // choice arrives. It has to list again before it can tell.
  core.answer('audio:devices', () => ({ input: [BUILT_IN, plugged], output: [BUILT_IN] }));
  prefs().applyRemote({ audio: { inputDeviceUid: 'usb' } });
  await clock.advance(0);
  expect([prefs().audio.inputDeviceUid, store.getState().error]).toEqual(['usb', null]);
});

describe('a device that can not be opened', () => {
  test.each([
    [true, /已改用系统默认设备$/],
    [false, /^音频预览未能启动/],
  ])('is not kept; the default opens: %s', async (defaultOpens, message) => {
    // The headset is refused in both cases; whether the default opens is what differs.
    core.answer('audio:switch-device', ({ deviceUid }) => ({ ok: !deviceUid && defaultOpens }));
    const preview = await showPicker();
    await preview.choose('input', HEADSET);
    expect(asked('audio:switch-device')).toMatchObject([
      { deviceUid: 'headset' },
      { deviceUid: '' },
    ]);
    // The choice was stored before the switch was tried, so the last update must take it back,
    // name included.
    expect(asked('prefs:update').at(-1)).toEqual({
      audio: { inputDeviceUid: null, inputLabel: null },
    });
    expect(preview.store.getState().error?.message).toMatch(message);
  });

  test('is not blamed when no capture ran at all', async () => {
    core.answer('audio:switch-device', () => ({ ok: false }));
    const preview = await showPicker();
    // Set after the first start, so the refused switch finds no capture. The preview then starts
    // one with the headset instead of falling back, and the choice survives.
    running = false;
    await preview.choose('output', HEADSET);
    expect(asked('audio:start-preview').at(-1)).toEqual({ inputUid: '', outputUid: 'headset' });
    expect([prefs().audio.outputLabel, preview.store.getState().error]).toEqual(['耳机', null]);
  });
});

test('a hidden window does not listen, and what it had asked for is no longer heard', async () => {
  const failure = { kind: 'input', code: 'X', message: '太晚了' } as const;
  // Replaced when the preview asks to start. Calling it later delivers the failure of a start that
  // has been given up.
  let answerLate = (): void => {};
  core.answer(
    'audio:start-preview',
    () =>
      new Promise((resolve) => {
        answerLate = () => resolve({ ok: false, error: failure });
      }),
  );
  const { store } = await showPicker();
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(asked('audio:stop-preview')).toHaveLength(1);

  hidden.mockRestore();
  // The second start succeeds at once. The old failure is then released and must not show up as an
  // error of the new capture.
  core.answer('audio:start-preview', () => ({ ok: true }));
  document.dispatchEvent(new Event('visibilitychange'));
  answerLate();
  await clock.advance(0);
  expect([asked('audio:start-preview').length, store.getState().error]).toEqual([2, null]);
});

test('a window in the tray stops listening, though its document says that it is visible', async () => {
  core.answer('app:on-screen', () => true);
  await showPicker();
  // Tracking begins after the picker has started, so the picker has to follow changes that come
  // later.
  onTestFinished(startWindowVisibility());
  core.tell('app:on-screen-changed', false);
  await clock.advance(0);
  const counts = () => [asked('audio:start-preview').length, asked('audio:stop-preview').length];
  // One start and one stop; coming back on screen adds a second start and no further stop.
  expect(counts()).toEqual([1, 1]);

  core.tell('app:on-screen-changed', true);
  await clock.advance(0);
  expect(counts()).toEqual([2, 1]);
});

test('the meter holds a peak over three levels; ten dead seconds bring the banner', async () => {
  const { store } = await showPicker();
  const hear = async (rms: number, afterMs: number) => {
    await clock.advance(afterMs);
    core.tell('audio:input-level', { rms, ts: 0 });
    const { input, hearsNothing } = store.getState().levels;
    return hearsNothing ? 'banner' : meterFraction(input);
  };
  // Pairs of a level and the wait before it, so they arrive at 0, 49, 50, 100, 10050, 10100 and
  // 10150 ms. From 50 ms on there is silence: the meter has dropped to 0 at 10050 and the banner
  // is up at 10100. The 0.1 at the end takes it away again.
  const levels: [number, number][] = [
    [0.1, 0],
    [0.2, 49],
    [0, 1],
    [0, 50],
    [0, 9950],
    [0, 50],
    [0.1, 50],
  ];
  const shown = [];
  for (const [rms, afterMs] of levels) shown.push(await hear(rms, afterMs));
  expect(shown).toEqual([0.5, 0.5, 0.5, 0.5, 0, 'banner', 0.5]);
});

describe('the test sound', () => {
  let sinks: string[];
  let notes: number;

  beforeEach(() => {
    [sinks, notes] = [[], 0];
    // Stands in for any audio node: `gain` is read as a property and gives the chain itself, while
    // other names give a function that returns it, so calls can be strung together at will.
    const chain: Record<string, unknown> = new Proxy(
      {},
      { get: (_, name) => (name === 'gain' ? chain : () => chain) },
    );
    const node = (onMade = () => {}) =>
      function construct() {
        onMade();
        return chain;
      };
    vi.stubGlobal(
      'OscillatorNode',
      node(() => notes++),
    );
    vi.stubGlobal('GainNode', node());
    vi.stubGlobal(
      'AudioContext',
      class {
        setSinkId = async (id: string) => void sinks.push(id);
        close() {}
      },
    );
    // The 'default' entry bears the headset's exact name, yet the sound is expected at 'sink',
    // whose label merely contains it.
    const outputs = [
      ['default', '耳机'],
      ['sink', ' 耳机 (USB)'],
    ];
    const enumerateDevices = async () =>
      outputs.map(([deviceId, label]) => ({ kind: 'audiooutput', deviceId, label }));
    // Must be configurable, or defining it again before the next case would throw.
    Object.defineProperty(navigator, 'mediaDevices', {
      value: { enumerateDevices },
      configurable: true,
    });
    vi.useFakeTimers();
  });
  afterEach(() => vi.useRealTimers());

  test.each([
    ['headset', 0.002, ['sink'], /^✓/],
    [null, 0.001, [], /^试听已播放，但没收到/],
    ['built-in', 0.002, [], /^未能把试听声音定向到「内置」/],
  ])('on %s, coming back at %d', async (outputDeviceUid, rms, routedTo, result) => {
    void prefs().update({ audio: { outputDeviceUid } });
    const preview = await showPicker();
    void preview.testOutput();
    // The second call comes while the first is playing and must do nothing: three notes are
    // counted, not six.
    void preview.testOutput();
    await vi.advanceTimersByTimeAsync(2000);
    // Sent while the sound still plays, so it counts towards the peak. The 0.002 passes as
    // captured and the 0.001 does not.
    core.tell('audio:output-level', { rms, ts: 0 });
    expect([notes, sinks, ambientLeases.count()]).toEqual([3, routedTo, 1]);

    await vi.advanceTimersByTimeAsync(100);
    expect(preview.store.getState().test).toMatchObject({ text: expect.stringMatching(result) });
    expect(ambientLeases.count()).toBe(0);
  });
});

test('the sound test is passed once each side has been louder than its noise', async () => {
  const passed = vi.fn();
  onTestFinished(new DevicePreview(clock, passed).start());
  const hear = (kind: 'input' | 'output', rms: number) =>
    core.tell(`audio:${kind}-level`, { rms, ts: 0 });
  hear('input', 0.1);
  // A quiet level must not undo the input's earlier peak of 0.1. The output then fails at 0.0015
  // and passes at 0.002.
  hear('input', 0);
  hear('output', 0.0015);
  expect(passed).not.toHaveBeenCalled();
  hear('output', 0.002);
  expect(passed).toHaveBeenCalledOnce();
});
