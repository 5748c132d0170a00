import type { MicIssueKind } from '#shared/audio/mic-issue';
import type { PermissionStatus } from '#shared/permissions/permission';

/** What the probes before a start have found. `readFailed`: nothing could be concluded. */
export interface SelfCheckInput {
  platform: string;
  meetingAudio: {
    /** The permission to record the screen, which macOS wants; elsewhere it counts as granted. */
    access: PermissionStatus;
    /** The test tone came back; on macOS, which doesn't capture our own sound, any sound did. */
    heard?: boolean;
    readFailed?: boolean;
  };
  microphone: {
    access: PermissionStatus;
    /** Null for a healthy one. */
    issue?: MicIssueKind | null;
    /** Only macOS listens for it. */
    voiceHeard?: boolean | undefined;
    readFailed?: boolean;
  };
  login: { expired?: boolean; readFailed?: boolean };
}

/** Each reason for which a row fails, and the way out that it offers. */
const FAILURES = {
  'audio-mac-permission': 'open-system-settings',
  'audio-not-heard': 'change-output',
  'mic-win-privacy': 'open-system-settings',
  'mic-mac-permission': 'open-system-settings',
  'mic-not-found': 'recheck',
  'mic-failed': 'change-input',
  'login-expired': 'relogin',
} as const;

export type SelfCheckFailure = keyof typeof FAILURES;
export type SelfCheckAction = (typeof FAILURES)[SelfCheckFailure];
type SelfCheckWarning = 'audio-mac-silent' | 'mic-mac-silent';
export type SelfCheckKey = 'meetingAudio' | 'microphone' | 'login';

type Finding =
  | { state: 'pass' | 'unknown' | 'checking'; reason?: never }
  | { state: 'warn'; reason: SelfCheckWarning }
  | { state: 'fail'; reason: SelfCheckFailure; action: SelfCheckAction };

export type SelfCheckRow = Finding & { key: SelfCheckKey };

/** The start is impossible, has to wait, is possible after a warning, or can go ahead. */
type SelfCheckOutcome = 'hard' | 'checking' | 'soft' | 'go';

export function selfCheckRows(input: SelfCheckInput): [SelfCheckRow, SelfCheckRow, SelfCheckRow] {
  const isMac = input.platform === 'darwin';
  return [
    { key: 'meetingAudio', ...meetingAudio(input.meetingAudio, isMac) },
    { key: 'microphone', ...microphone(input.microphone, input.platform) },
    { key: 'login', ...login(input.login) },
  ];
}

/** What couldn't be read, or is merely quiet, never holds a start back. */
export function selfCheckOutcome(rows: readonly SelfCheckRow[]): SelfCheckOutcome {
  if (rows.some(({ reason }) => reason === 'login-expired')) return 'hard';
  if (rows.some(({ state }) => state === 'checking')) return 'checking';
  return rows.some(({ state }) => state === 'fail') ? 'soft' : 'go';
}

export function isAccessMissing(access: PermissionStatus): boolean {
  return access !== 'granted' && access !== 'unknown';
}

function meetingAudio(found: SelfCheckInput['meetingAudio'], isMac: boolean): Finding {
  if (isMac && isAccessMissing(found.access)) return fail('audio-mac-permission');
  if (found.readFailed) return { state: 'unknown' };
  if (found.heard === undefined) return { state: 'checking' };
  if (found.heard) return { state: 'pass' };
  return isMac ? { state: 'warn', reason: 'audio-mac-silent' } : fail('audio-not-heard');
}

function microphone(found: SelfCheckInput['microphone'], platform: string): Finding {
  const isRefused = found.access === 'denied' || found.access === 'restricted';
  if (isRefused && platform === 'win32') return fail('mic-win-privacy');
  if (isRefused && platform === 'darwin') return fail('mic-mac-permission');
  if (found.readFailed) return { state: 'unknown' };
  if (found.issue === undefined) return { state: 'checking' };
  if (found.issue) return fail(found.issue === 'not-found' ? 'mic-not-found' : 'mic-failed');
  return found.voiceHeard === false
    ? { state: 'warn', reason: 'mic-mac-silent' }
    : { state: 'pass' };
}

function login({ expired, readFailed }: SelfCheckInput['login']): Finding {
  if (readFailed) return { state: 'unknown' };
  if (expired === undefined) return { state: 'checking' };
  return expired ? fail('login-expired') : { state: 'pass' };
}

function fail(reason: SelfCheckFailure): Finding {
  return { state: 'fail', reason, action: FAILURES[reason] };
}
