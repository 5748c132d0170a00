import { clamp } from '#shared/base/clamp';
import { fieldsOf } from '#shared/base/is-record';
import type { PageStorage } from '#shared/base/page-storage';

/** When the main window's background sound may be heard, and how loud. */

const AMBIENT_KEY_PREFIX = 'quorvel:ambient:v1:user:';
const AMBIENT_DEFAULT_VOLUME = 30;
/** The output gain at the default volume. */
const WEB_AMBIENT_GAIN = 0.25;
/** Between two captures in a row the sound must not come up for a moment. */
const AMBIENT_RESUME_DEBOUNCE_MS = 1500;
export const AMBIENT_FADE_MS = 1000;
/** When the page that plays goes away, there is no time for a full fade. */
export const AMBIENT_QUICK_FADE_MS = 200;

export interface AmbientPrefs {
  enabled: boolean;
  /** 0 to 100. */
  volume: number;
}

export const DEFAULT_AMBIENT_PREFS: Readonly<AmbientPrefs> = {
  enabled: false,
  volume: AMBIENT_DEFAULT_VOLUME,
};

function ambientKey(userId: string): string {
  return AMBIENT_KEY_PREFIX + userId;
}

export function normalizeAmbientPrefs(raw: unknown): AmbientPrefs {
  const { enabled, volume } = fieldsOf(raw);
  return { enabled: enabled === true, volume: Math.round(clampVolume(volume)) };
}

export function loadAmbientPrefs(storage: PageStorage | undefined, userId: string): AmbientPrefs {
  if (!storage || userId === '') return { ...DEFAULT_AMBIENT_PREFS };
  try {
    return normalizeAmbientPrefs(JSON.parse(storage.getItem(ambientKey(userId)) ?? 'null'));
  } catch {
    return { ...DEFAULT_AMBIENT_PREFS };
  }
}

export function saveAmbientPrefs(
  storage: PageStorage | undefined,
  userId: string,
  prefs: AmbientPrefs,
): void {
  if (!storage || userId === '') return;
  try {
    storage.setItem(ambientKey(userId), JSON.stringify(normalizeAmbientPrefs(prefs)));
  } catch {
    // A full storage costs the setting, not the sound.
  }
}

export function ambientGain(volume: number): number {
  return (WEB_AMBIENT_GAIN * clampVolume(volume)) / AMBIENT_DEFAULT_VOLUME;
}

function clampVolume(volume: unknown): number {
  if (typeof volume !== 'number' || !Number.isFinite(volume)) return AMBIENT_DEFAULT_VOLUME;
  return clamp(volume, 0, 100);
}

/** Windows of their own, and pages on which a sound would surprise. */
const SILENT_ROUTES = ['/floating', '/screenshot-overlay', '/login', '/onboarding'];

export function isAmbientHostRoute(hash: string): boolean {
  const path = hash.replace(/^#/, '').replace(/[?#].*$/s, '');
  return !SILENT_ROUTES.some((route) => path === route || path.startsWith(`${route}/`));
}

export interface AmbientFacts {
  enabled: boolean;
  captureActive: boolean;
  /** Sounds of this page's own that the ambient sound makes room for. */
  localLeases: number;
  windowVisible: boolean;
  loggedIn: boolean;
  /** Infinite when nothing was captured yet. */
  msSinceCaptureEnded: number;
  /** Playing already, or fading in. */
  playing: boolean;
  hostAllowed?: boolean;
}

export interface AmbientDecision {
  action: 'mute-hard' | 'fade-out' | 'fade-in' | 'stay';
  /** Nothing will change by then but the time: ask again. */
  retryInMs?: number;
}

export function decideAmbient(facts: AmbientFacts): AmbientDecision {
  if (facts.captureActive || facts.localLeases > 0 || facts.hostAllowed === false) {
    return { action: 'mute-hard' };
  }
  if (!facts.enabled || !facts.loggedIn || !facts.windowVisible) {
    return { action: facts.playing ? 'fade-out' : 'stay' };
  }
  if (facts.playing) return { action: 'stay' };
  const retryInMs = AMBIENT_RESUME_DEBOUNCE_MS - facts.msSinceCaptureEnded;
  return retryInMs > 0 ? { action: 'stay', retryInMs } : { action: 'fade-in' };
}
