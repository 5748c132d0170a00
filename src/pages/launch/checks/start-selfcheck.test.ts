import { expect, test } from 'vitest';
import type { AudioState, DeviceKind } from '#shared/audio/capture';
import type { AppBridge } from '#shared/bridge/app-bridge';
import { selfCheckOutcome, selfCheckRows } from '#shared/launch/start-selfcheck';
import type { PrivacyStatusInput } from '#shared/privacy/privacy-status';
import { fakePrivacy } from '#shared/privacy/testing/fake-privacy';
import { sleep } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { runStartSelfCheck } from './start-selfcheck-run';

interface Computer {
  platform?: string;
  privacy?: Partial<PrivacyStatusInput>;
  /** The side on which the preview fails; a failed output leaves nothing running. */
  broken?: DeviceKind;
  /** No preview gets the microphone, for want of the permission. */
  isRefused?: boolean;
  /** What the meters show, a second after listening began. */
  levels?: Partial<Record<DeviceKind, number>>;
  toneStartsMs?: number;
  coreAnswersMs?: number;
  profile?: () => Promise<object | null>;
  previousActive?: boolean;
  /** The capture as the check finds it. */
  audio?: Partial<AudioState>;
}

async function check(computer: Computer) {
  const {
    platform = 'win32',
    broken,
    isRefused,
    levels = { input: 0.01, output: 0.003 },
  } = computer;
  const clock = new FakeClock(0);
  const log: string[] = [];
  const audio: Partial<AudioState> = { running: false, micIssue: null, ...computer.audio };
  const answers: Record<string, () => unknown> = {
    'interview:prepare-launch': () => ({ active: computer.previousActive ?? false }),
    'privacy:status': () => fakePrivacy({ platform, ...computer.privacy }),
    'audio:state': () => audio,
    'audio:start-preview': () =>
      Object.assign(audio, {
        running: broken !== 'output' && !isRefused,
        micIssue: broken === 'input' ? 'failed' : null,
        lastCaptureError: isRefused
          ? { kind: 'input', permission: 'microphone' }
          : broken && { kind: broken },
      }),
  };
  const invoke = async (name: string) => {
    await sleep(clock, computer.coreAnswersMs ?? 0);
    return answers[name]?.();
  };
  const on = (name: string, hear: (level: object) => void) => {
    const rms = levels[name === 'audio:input-level' ? 'input' : 'output'] ?? 0;
    const timer = clock.setTimeout(() => hear({ rms }), 1000);
    return () => clock.clearTimeout(timer);
  };

  const running = runStartSelfCheck({
    core: { platform, invoke, on } as AppBridge,
    clock,
    async playTestTone() {
      await sleep(clock, computer.toneStartsMs ?? 0);
      return () => log.push(`tone stopped at ${clock.now()}`);
    },
    loadProfile: computer.profile ?? (async () => ({})),
    devices: { inputUid: '', outputUid: 'headset' },
    claimPreview() {
      log.push('preview');
      return true;
    },
  });
  await clock.advance(30_000);
  const result = await running;
  if (result.kind !== 'checked') return { verdict: result.kind, log };
  const rows = selfCheckRows(result.input);
  const states = rows.map(({ state, reason }) => reason ?? state).join(' ');
  return { verdict: `${states}: ${selfCheckOutcome(rows)}`, log };
}

const mac = { platform: 'darwin' };

test.each<[string, Computer, string]>([
  ['all is well', {}, 'pass pass pass: go'],
  [
    'the tone is not captured where a chosen output is off',
    { levels: { output: 0.0029 } },
    'audio-not-heard pass pass: soft',
  ],
  [
    'nor is it on a chosen output',
    { levels: {}, audio: { outputUid: 'headset' } },
    'unknown pass pass: go',
  ],
  ['the output can not be captured', { broken: 'output' }, 'audio-not-heard pass pass: soft'],
  ['the microphone is taken', { broken: 'input' }, 'pass mic-failed pass: soft'],
  [
    'it was, when the preview began',
    { audio: { running: true, mode: 'preview', micIssue: 'failed' } },
    'pass pass pass: go',
  ],
  ['there is none', { privacy: { microphoneDevice: 'missing' } }, 'pass mic-not-found pass: soft'],
  [
    'Windows has switched it off',
    { privacy: { microphone: 'denied' }, broken: 'input' },
    'pass mic-win-privacy pass: soft',
  ],
  [
    'only the capture knows of that, and there is none',
    { isRefused: true, privacy: { microphoneDevice: 'missing' } },
    'unknown mic-win-privacy pass: soft',
  ],
  ['a Mac hears both sides', mac, 'pass pass pass: go'],
  ['a Mac hears nothing yet', { ...mac, levels: {} }, 'audio-mac-silent mic-mac-silent pass: go'],
  [
    'a Mac was never asked',
    { ...mac, privacy: { systemAudio: 'not-determined', microphone: 'not-determined' } },
    'audio-mac-permission mic-mac-permission pass: soft',
  ],
  [
    'the login has expired',
    { profile: () => Promise.reject({ status: 401 }) },
    'pass pass login-expired: hard',
  ],
  ['the server is silent', { profile: () => new Promise(() => {}) }, 'pass pass unknown: go'],
  ['the core is slow', { coreAnswersMs: 4000 }, 'unknown unknown unknown: go'],
  ['the core is silent', { coreAnswersMs: 6000 }, 'unknown unknown pass: go'],
])('%s', async (_case, computer, verdict) => {
  expect((await check(computer)).verdict).toBe(verdict);
});

test.each<[Computer, string, number]>([
  [{}, 'pass', 1000],
  [{ levels: {} }, 'audio-not-heard', 3000],
  [{ toneStartsMs: 2000 }, 'unknown', 2000],
])('the tone stops as soon as it is of no use: %j', async (computer, row, atMs) => {
  const { verdict, log } = await check(computer);
  expect([verdict.split(' ')[0], ...log]).toEqual([row, 'preview', `tone stopped at ${atMs}`]);
});

test('nothing is probed while the last interview still runs', async () => {
  expect(await check({ previousActive: true })).toEqual({ verdict: 'previous-active', log: [] });
});
