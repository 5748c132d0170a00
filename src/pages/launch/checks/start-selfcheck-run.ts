import { failureStatus } from '#shared/api/failure-status';
import type { AudioState } from '#shared/audio/capture';
import type { AppBridge } from '#shared/bridge/app-bridge';
import { isAccessMissing, type SelfCheckInput } from '#shared/launch/start-selfcheck';
import type { PermissionStatus } from '#shared/permissions/permission';
import type { PrivacyItem, PrivacyStatus } from '#shared/privacy/privacy-status';
import { type Clock, ifInTime, TIMED_OUT, within } from '#shared/time/clock';

const SELF_CHECK_READ_TIMEOUT_MS = 5000;
/** For all probes together: nobody waits longer for a start. */
const SELF_CHECK_TOTAL_TIMEOUT_MS = 10_000;
export const TEST_TONE_START_TIMEOUT_MS = 1500;
/** How long a level is listened for. */
const TEST_TONE_WAIT_MS = 3000;

const SOUND_HEARD_RMS = 0.003;
const MIC_VOICE_HEARD_RMS = 0.01;

export interface SelfCheckDeps {
  core: Pick<AppBridge, 'platform' | 'invoke' | 'on'>;
  clock: Clock;
  /** Completes once the tone is playing, with what stops it. */
  playTestTone(): Promise<() => void>;
  /** The signed-in user, as the server sees it now. */
  loadProfile(): Promise<object | null>;
  /** Empty for the system's default. */
  devices: { inputUid: string; outputUid: string };
  /** Asked before a preview is started. It runs on after the check: who agrees has to stop it. */
  claimPreview(): boolean;
}

type SelfCheckResult =
  | { kind: 'previous-active' }
  /** `cleared`: the core has just ended an interview that was left hanging. */
  | { kind: 'checked'; cleared: boolean; input: SelfCheckInput };

export async function runStartSelfCheck(deps: SelfCheckDeps): Promise<SelfCheckResult> {
  const earlier = await read(deps, deps.core.invoke('interview:prepare-launch'));
  if (earlier?.active) return { kind: 'previous-active' };
  return { kind: 'checked', cleared: earlier?.cleared === true, input: await boundedProbe(deps) };
}

/** Never fails: what can't be read in time is unknown. */
export async function boundedProbe(deps: SelfCheckDeps): Promise<SelfCheckInput> {
  const input = await ifInTime(deps.clock, SELF_CHECK_TOTAL_TIMEOUT_MS, probeSelfCheck(deps));
  const unread = { access: 'unknown', readFailed: true } as const;
  const { platform } = deps.core;
  return input ?? { platform, meetingAudio: unread, microphone: unread, login: unread };
}

async function probeSelfCheck(deps: SelfCheckDeps): Promise<SelfCheckInput> {
  const { platform } = deps.core;
  const isMac = platform === 'darwin';
  const account = probeAccount(deps);
  const [privacy, audio] = await Promise.all([
    read(deps, deps.core.invoke('privacy:status', { checkDevice: true })),
    readAudio(deps),
  ]);
  const [meetingAudio, login, voiceHeard] = await Promise.all([
    isMac ? listenForMeeting(deps, privacy, audio) : listenForTone(deps, audio),
    account,
    isMac && audio?.running ? listenLevel(deps, 'input', MIC_VOICE_HEARD_RMS) : undefined,
  ]);
  const microphone = microphoneFinding(itemOf(privacy, 'microphone'), audio, voiceHeard);
  return { platform, meetingAudio, microphone, login };
}

async function probeAccount({
  clock,
  loadProfile,
}: SelfCheckDeps): Promise<SelfCheckInput['login']> {
  try {
    const user = await within(clock, SELF_CHECK_READ_TIMEOUT_MS, loadProfile());
    return user === TIMED_OUT ? { readFailed: true } : { expired: !user };
  } catch (error) {
    return failureStatus(error) === 401 ? { expired: true } : { readFailed: true };
  }
}

/** The state of capture, after it has been started if it didn't run: only then do levels arrive. */
async function readAudio(deps: SelfCheckDeps): Promise<AudioState | undefined> {
  const { core, devices } = deps;
  const state = await read(deps, core.invoke('audio:state'));
  // A preview tries a microphone that it couldn't open only when it is asked for again.
  const lacksMicrophone = state?.mode === 'preview' && state.micIssue !== null;
  if (!state || (state.running && !lacksMicrophone) || !deps.claimPreview()) return state;
  const answer = await read(deps, core.invoke('audio:start-preview', devices));
  return answer && read(deps, core.invoke('audio:state'));
}

async function listenForMeeting(
  deps: SelfCheckDeps,
  privacy: PrivacyStatus | undefined,
  audio: AudioState | undefined,
): Promise<SelfCheckInput['meetingAudio']> {
  const access = accessOf(itemOf(privacy, 'systemAudio'));
  if (isAccessMissing(access)) return { access };
  if (!audio?.running) return { access, readFailed: true };
  return { access, heard: await listenLevel(deps, 'output', SOUND_HEARD_RMS) };
}

async function listenForTone(
  deps: SelfCheckDeps,
  audio: AudioState | undefined,
): Promise<SelfCheckInput['meetingAudio']> {
  const access = 'granted';
  const unread = { access, readFailed: true } as const;
  if (!audio?.running) {
    return audio?.lastCaptureError?.kind === 'output' ? { access, heard: false } : unread;
  }

  const listening = listenLevel(deps, 'output', SOUND_HEARD_RMS);
  const tone = deps.playTestTone();
  const isPlaying = await ifInTime(deps.clock, TEST_TONE_START_TIMEOUT_MS, tone);
  const heard = isPlaying && (await listening);
  tone.then(
    (stop) => stop(),
    () => {
      // It never played.
    },
  );
  if (heard === undefined) return unread;
  // The tone plays on the default output: that another one doesn't carry it says nothing.
  return !heard && audio.outputUid ? unread : { access, heard };
}

function microphoneFinding(
  item: PrivacyItem | undefined,
  audio: AudioState | undefined,
  voiceHeard: boolean | undefined,
): SelfCheckInput['microphone'] {
  // Windows may keep desktop programs out, and still call the microphone allowed.
  const isRefused = audio?.lastCaptureError?.permission === 'microphone';
  if (isRefused) return { access: 'denied', issue: 'failed' };
  if (item?.micMissing) return { access: 'granted', issue: 'not-found' };
  const access = accessOf(item);
  if (audio?.running) return { access, issue: audio.micIssue, voiceHeard };
  const failedSide = audio?.lastCaptureError?.kind;
  if (failedSide === 'input') return { access, issue: 'failed' };
  if (failedSide === 'output' && access === 'granted') return { access, issue: null };
  return { access, readFailed: true };
}

/** Whether a level of at least `rms` arrives within the wait. */
async function listenLevel(
  { core, clock }: SelfCheckDeps,
  side: 'input' | 'output',
  rms: number,
): Promise<boolean> {
  let stopListening = (): void => {};
  const reached = new Promise<true>((resolve) => {
    stopListening = core.on(`audio:${side}-level`, (level) => {
      if (level.rms >= rms) resolve(true);
    });
  });
  const heard = await ifInTime(clock, TEST_TONE_WAIT_MS, reached);
  stopListening();
  return heard === true;
}

function itemOf(status: PrivacyStatus | undefined, key: PrivacyItem['key']) {
  return status?.items.find((item) => item.key === key);
}

function accessOf(item: PrivacyItem | undefined): PermissionStatus {
  if (!item || item.level === 'unknown') return 'unknown';
  return item.level === 'attention' ? 'denied' : 'granted';
}

function read<Reply>({ clock }: SelfCheckDeps, request: Promise<Reply>) {
  return ifInTime(clock, SELF_CHECK_READ_TIMEOUT_MS, request);
}
