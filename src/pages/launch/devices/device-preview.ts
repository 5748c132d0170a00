/*
 * Keeps the state behind a device picker and talks to the core for it. `start` attaches the
 * listeners and calls `refresh`, which lists the devices and then starts the capture; `choose`
 * stores a choice and switches a running capture over. Much of this waits for the core, so answers
 * are checked on arrival: a dropped start is known by `#starting`, an overtaken choice by its
 * number in `#choices`. Chosen devices live in the preferences, not here, and other windows may
 * change them. The function returned by `start` has to be called to end it all.
 */
import { createStore } from 'zustand';
import { ambientLeases } from '#shared/ambient/leases';
import type { AudioDevice, DeviceKind } from '#shared/audio/capture';
import {
  type LevelDisplay,
  startLevelDisplay,
  withLevel,
  withoutQuiet,
} from '#shared/audio/level-display';
import { type AudioPeaks, audioTestPassed, windowsTestResult } from '#shared/guides/meeting-audio';
import { t } from '#shared/text/i18n';
import type { Clock } from '#shared/time/clock';
import { chosenDevices, requestAudioPreview } from '../../frame/audio-preview';
import { core, onMac, tryCore } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { isWindowHidden } from '../../frame/window-visibility';
import { outputSinkIdForLabel, playTestSound } from './test-sound';

const KINDS = ['input', 'output'] as const;

type TestSound =
  | { kind: 'idle' | 'playing' }
  /** `uid`: of the output that it was tried on; none for the default. */
  | { kind: 'played'; uid: string | undefined; text: string; wasCaptured: boolean };

interface DevicePreviewState {
  devices: Record<DeviceKind, AudioDevice[]>;
  isListing: boolean;
  error: { kind: DeviceKind; message: string } | null;
  levels: LevelDisplay;
  test: TestSound;
}

/**
 * The default takes the place of a chosen device that is off, until it is on again. An empty list says
 * that listing has failed.
 */
export function isMissing(uid: string | null, listed: readonly AudioDevice[]): boolean {
  // For 'tv' with just 'built-in' listed this is true; for 'tv' with an empty list, or for null,
  // it is false.
  return Boolean(uid) && listed.length > 0 && !listed.some((device) => device.uid === uid);
}

/** What a device picker does while it is shown: it lists, has the core capture, and switches. */
export class DevicePreview {
  readonly store;
  readonly #clock: Clock;
  /**
   * True between `start` and its ending. Work that finishes afterwards looks at it before it
   * starts a capture or reports an error.
   */
  #isShown = false;
  /** The start on its way. Whoever drops it here drops its answer too. */
  #starting: Promise<void> | undefined;
  /**
   * The number of the latest choice on each side, so that choosing an output does not outdate a
   * choice of input.
   */
  readonly #choices = { input: 0, output: 0 };
  /**
   * The loudest level since this preview was made; it does not fall again, so the two sides need
   * not be loud at the same time.
   */
  readonly #peaks: AudioPeaks = { inputPeak: 0, outputPeak: 0 };
  readonly #onBothHeard: (() => void) | undefined;

  /** `onBothHeard` is told once each side has carried sound, and with each new peak after that. */
  constructor(clock: Clock, onBothHeard?: () => void) {
    this.#onBothHeard = onBothHeard;
    this.#clock = clock;
    this.store = createStore<DevicePreviewState>(() => ({
      devices: { input: [], output: [] },
      isListing: true,
      error: null,
      levels: startLevelDisplay(clock.now()),
      test: { kind: 'idle' },
    }));
  }

  /**
   * The listeners are attached before the first listing, so nothing that happens during it is
   * missed. The caller must keep the returned ending and run it once.
   */
  start(): () => void {
    this.#isShown = true;
    // A window that nobody sees has no business listening.
    const followWindow = () => (isWindowHidden() ? this.#stopCapture() : this.#startCapture());
    document.addEventListener('visibilitychange', followWindow);
    const ends = [
      ...KINDS.map((kind) => core().on(`audio:${kind}-level`, ({ rms }) => this.#hear(kind, rms))),
      usePreferencesStore.subscribe(({ audio }, before) => {
        // Another window may have chosen a device that has come since the last listing.
        const isNew = (kind: DeviceKind) =>
          audio[`${kind}DeviceUid`] !== before.audio[`${kind}DeviceUid`];
        // Needs both: the choice has just changed, and the current list lacks it. While a listing
        // runs there is no need for another, as the start that follows reads the preferences
        // afresh.
        if (!this.store.getState().isListing && this.#missing().some(isNew)) void this.refresh();
      }),
    ];
    void this.refresh();
    return () => {
      this.#isShown = false;
      document.removeEventListener('visibilitychange', followWindow);
      for (const end of ends) end();
      this.#stopCapture();
    };
  }

  /** Lists anew and tries again. What was wrong before goes once capture runs. */
  async refresh(): Promise<void> {
    // Remembered before the wait, so that the start clears this error and not one that has come up
    // in the meantime.
    const { error } = this.store.getState();
    this.store.setState({ isListing: true });
    try {
      this.store.setState({ devices: await core().invoke('audio:devices') });
    } catch (failure) {
      console.warn('[AudioDevicePicker] listDevices failed:', failure);
    }
    this.store.setState({ isListing: false });
    // The picker may have been closed during the listing; starting now would leave a capture that
    // nobody stops.
    if (this.#isShown) await this.#startCapture(error);
  }

  /** Null is the system's default. */
  async choose(kind: DeviceKind, device: AudioDevice | null): Promise<void> {
    // Stores the choice before anything is awaited, so the select follows at once.
    const isWanted = this.#decide(kind, device);
    console.log(`[AudioDevicePicker] switching the ${kind} to '${device?.uid ?? 'default'}'`);
    // Lets a start on its way finish first, since it was asked for with the devices of before.
    await this.#starting;
    this.store.setState({ error: null });

    const answer = await switchTo(kind, device?.uid);
    if (!answer) console.warn(`[AudioDevicePicker] the ${kind} switch got no answer`);
    // A missing answer is not taken for a refusal: the choice then stays, with a warning in the
    // log.
    if (answer?.ok !== false) return;
    const capture = await tryCore('audio:state');
    if (!isWanted()) return;
    // With no capture running, the refusal says nothing about the device. A fresh start takes up
    // the stored choice.
    if (!capture?.running) return this.#startCapture();

    // Stored directly and not through `#decide`, which would raise the number and make `isWanted`
    // false for this very call. If the headset is refused and the default opens, the text says so;
    // if both are refused, or the default was what had been chosen, it says that the preview did
    // not start.
    storeChoice(kind, null);
    const hasFallenBack = device !== null && (await switchTo(kind))?.ok;
    const text = hasFallenBack
      ? (`audio.picker.${kind}OpenFailed` as const)
      : 'audio.previewStartFailed';
    // Asked again, since the second switch was another wait in which a newer choice may have come.
    if (isWanted()) this.store.setState({ error: { kind, message: t(text) } });
  }

  /** Plays a chord on the chosen output, and says whether it came back. */
  async testOutput(): Promise<void> {
    const { test, devices } = this.store.getState();
    if (test.kind === 'playing') return;
    this.store.setState({ test: { kind: 'playing' } });
    // Undefined for the default and for a chosen output that is off; the sound then plays without
    // being routed.
    const device = devices.output.find(({ uid }) => uid === storedChoice('output'));
    const end = (text: string, wasCaptured = false): void =>
      this.store.setState({ test: { kind: 'played', uid: device?.uid, text, wasCaptured } });

    // Counted from zero for this test, as the lasting peaks may stem from earlier sound.
    let peak = 0;
    const stopListening = core().on('audio:output-level', ({ rms }) => {
      peak = Math.max(peak, rms);
    });
    const endSilence = ambientLeases.acquire('test-sound');
    try {
      const { routed } = await playTestSound(device && (await outputSinkIdForLabel(device.name)));
      // The route comes first: a sound that went to some other output proves nothing about the
      // chosen one, however loud it came back.
      if (device && !routed) end(t('audio.picker.previewRouteFailed', { name: device.name }));
      else if (onMac()) end(t('audio.picker.previewPlayedSelf'));
      else if (windowsTestResult(peak) === 'ok') end(t('audio.picker.previewOk'), true);
      else end(t('audio.picker.previewNotCaptured'));
    } catch (failure) {
      console.warn('[AudioDevicePicker] the test sound failed:', failure);
      end(t('audio.picker.previewFailed'));
    } finally {
      // Runs after success and failure alike, or the lease would be held and the listener stay on.
      endSilence();
      stopListening();
    }
  }

  async #startCapture(outdated?: DevicePreviewState['error']): Promise<void> {
    // One start at a time: whoever asks meanwhile waits for the one on its way. A hidden window
    // gets none.
    if (this.#starting || isWindowHidden()) return this.#starting;
    const devices = chosenDevices(usePreferencesStore.getState().audio);
    // Replaced in the request alone. The stored choice stays, which is how a headset is used again
    // once it is listed.
    for (const kind of this.#missing()) devices[`${kind}Uid`] = '';
    const starting = requestAudioPreview(core().invoke, devices).then((failure) => {
      // `#stopCapture` may have let go of this start, and a newer one may have taken its place;
      // its answer then belongs to nobody.
      if (this.#starting !== starting) return;
      this.#starting = undefined;
      // A new failure wins. Without one, the outdated error is cleared and any other stays; when
      // `outdated` is left out it is undefined, which equals neither null nor an error.
      this.store.setState(({ error, levels }) => ({
        error: failure ?? (error === outdated ? null : error),
        levels: withoutQuiet(levels),
      }));
    });
    this.#starting = starting;
    return starting;
  }

  #stopCapture(): void {
    // Forgotten at once, so that a window shown again can start anew without waiting for the old
    // answer.
    this.#starting = undefined;
    void tryCore('audio:stop-preview');
  }

  #hear(kind: DeviceKind, rms: number): void {
    if (rms > this.#peaks[`${kind}Peak`]) {
      this.#peaks[`${kind}Peak`] = rms;
      // Looked at just when a peak rises, since a lower level can not change the outcome.
      if (audioTestPassed(this.#peaks)) this.#onBothHeard?.();
    }
    const { levels } = this.store.getState();
    const shown = withLevel(levels, kind, rms, this.#clock.now());
    // The same object back means that there is nothing new to show, and subscribers are left
    // alone.
    if (shown !== levels) this.store.setState({ levels: shown });
  }

  /** Tells whether nobody has chosen anew since. */
  #decide(kind: DeviceKind, device: AudioDevice | null): () => boolean {
    const choice = ++this.#choices[kind];
    storeChoice(kind, device);
    return () => this.#isShown && choice === this.#choices[kind];
  }

  #missing(): DeviceKind[] {
    const { devices } = this.store.getState();
    return KINDS.filter((kind) => isMissing(storedChoice(kind), devices[kind]));
  }
}

/** Without a device, to the system's default. */
function switchTo(kind: DeviceKind, deviceUid = '') {
  return tryCore('audio:switch-device', { kind, deviceUid });
}

const storedChoice = (kind: DeviceKind): string | null =>
  usePreferencesStore.getState().audio[`${kind}DeviceUid`];

/**
 * Uid and name are written together, so a label can not be left over from another device. Null
 * clears both.
 */
function storeChoice(kind: DeviceKind, device: AudioDevice | null): void {
  const { uid = null, name = null } = device ?? {};
  const audio =
    kind === 'input'
      ? { inputDeviceUid: uid, inputLabel: name }
      : { outputDeviceUid: uid, outputLabel: name };
  void usePreferencesStore.getState().update({ audio });
}
