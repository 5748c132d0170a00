import { describe, expect, test } from 'vitest';
import type { SelfCheckRow } from '#shared/launch/start-selfcheck';
import { type GuideCardFacts, guideCardView } from './guide-card-view';
import { helpUrl } from './guide-cards';
import type { PermissionGuideStatus, PermissionStatus } from './permission';
import { type GuideFlow, guideStatusFromChecks, resolveRowGuide } from './permission-guide';

function mac(
  screen: PermissionStatus,
  more: Partial<PermissionGuideStatus> = {},
): PermissionGuideStatus {
  return {
    platform: 'darwin',
    macOSMajor: 15,
    screen: { status: screen },
    microphone: { status: 'denied', inUse: null, hasDevice: null },
    inApplications: true,
    staleCopy: false,
    ...more,
  };
}

function windows(desktopApps: boolean, muted: boolean | null = null): PermissionGuideStatus {
  const microphone = { inUse: null, hasDevice: null, windowsDesktopApps: desktopApps };
  return mac('granted', {
    platform: 'win32',
    microphone: { status: 'granted', ...microphone },
    windowsOutput: { hasDevice: null, muted, volumeLow: null },
  });
}

const action = 'recheck';
const ROWS = {
  audio: { key: 'meetingAudio', state: 'fail', reason: 'audio-mac-permission', action },
  quiet: { key: 'meetingAudio', state: 'warn', reason: 'audio-mac-silent' },
  heard: { key: 'meetingAudio', state: 'pass' },
  tone: { key: 'meetingAudio', state: 'fail', reason: 'audio-not-heard', action },
  macMic: { key: 'microphone', state: 'fail', reason: 'mic-mac-permission', action },
  winMic: { key: 'microphone', state: 'fail', reason: 'mic-win-privacy', action },
  noMic: { key: 'microphone', state: 'fail', reason: 'mic-not-found', action },
} satisfies Record<string, SelfCheckRow>;
const micPrompt = { kind: 'microphone', phase: 'pending' } as const;

test.each<[keyof typeof ROWS, PermissionGuideStatus | undefined, GuideFlow, string | undefined]>([
  ['audio', mac('not-determined'), { prompt: micPrompt }, 'screen-first'],
  ['audio', mac('not-determined'), { removeReadd: true }, 'screen-denied'],
  ['audio', mac('not-determined'), { removeReadd: true, notListed: true }, 'screen-not-listed'],
  ['audio', mac('denied'), { visited: ['screen'] }, 'screen-denied, not detected'],
  ['audio', mac('denied'), { notListed: true }, 'screen-not-listed'],
  ['audio', mac('restricted'), {}, undefined],
  ['audio', mac('denied', { staleCopy: true }), { visited: ['screen'] }, 'screen-wrong-copy'],
  ['audio', mac('denied'), { prompt: { kind: 'screen', phase: 'missed' } }, 'prompt-missed'],
  ['quiet', mac('granted'), { needsRelaunch: true, visited: ['screen'] }, 'screen-relaunch'],
  [
    'quiet',
    mac('granted', { inApplications: false }),
    { needsRelaunch: true },
    'screen-wrong-copy',
  ],
  ['heard', mac('denied'), { needsRelaunch: true }, undefined],
  ['macMic', mac('granted'), {}, 'mac-mic'],
  ['macMic', mac('granted'), { prompt: micPrompt }, 'prompt-pending'],
  ['macMic', mac('granted'), { prompt: micPrompt, jump: 'microphone' }, 'pre-jump'],
  ['winMic', windows(false), { prompt: micPrompt, jump: 'microphone' }, 'win-mic'],
  ['winMic', windows(false), { jump: 'win-mic' }, 'pre-jump'],
  ['winMic', windows(true), {}, undefined],
  ['tone', windows(true), {}, 'output-device'],
  ['tone', windows(true, true), {}, 'win-volume'],
  ['noMic', windows(true), { visited: ['win-mic'] }, 'mic-busy'],
  ['noMic', undefined, {}, undefined],
])('the card under the row "%s", case %#', (row, guide, flow, expected) => {
  const found = resolveRowGuide(ROWS[row], guide, flow);
  expect(found?.notDetected ? `${found.card}, not detected` : found?.card).toBe(expected);
});

test('two plain checks stand in for the status, as long as one says something', () => {
  const denied = { granted: false, status: 'denied' } as const;
  expect(guideStatusFromChecks('darwin', denied, undefined, '14.5')).toMatchObject({
    macOSMajor: 14,
    screen: { status: 'not-determined' },
    fromChecks: true,
  });
  expect(guideStatusFromChecks('win32', undefined, undefined, '10.0')?.macOSMajor).toBeNull();
  expect(guideStatusFromChecks('darwin', undefined, undefined, '14.5')).toBeUndefined();
});

describe('a card', () => {
  const view = (facts: Partial<GuideCardFacts>) =>
    guideCardView({
      card: 'screen-denied',
      notDetected: false,
      guide: mac('denied'),
      promptKind: 'screen',
      jumpTarget: 'screen',
      appPath: undefined,
      removeReadd: false,
      interviewActive: false,
      ...facts,
    });

  test.each([
    [26, '录屏与系统录音', true, 0],
    [15, '屏幕与系统音频录制', true, 0],
    [14, '屏幕录制', false, 0],
    [null, '录屏与系统录音', false, 1],
  ])('names the setting as macOS %s does', (macOSMajor, name, hasTwoLists, notes) => {
    const card = view({ guide: mac('denied', { macOSMajor }) });
    expect(card.steps[0]?.text).toContain(`「${name}」`);
    expect([Boolean(card.steps[1]?.note), card.notes.length]).toEqual([hasTwoLists, notes]);
  });

  test.each<[Partial<GuideCardFacts>, string[], string]>([
    [{ interviewActive: true, notDetected: true }, ['recheck', 'open-screen-settings'], 'M-5'],
    [{ card: 'prompt-missed', promptKind: 'microphone' }, ['open-mic-settings'], 'V7'],
    [
      { card: 'prompt-missed', guide: mac('not-determined') },
      ['open-screen-settings', 'retry-prompt'],
      'V7',
    ],
    [
      { card: 'screen-not-listed', guide: mac('denied', { fromChecks: true }) },
      ['open-screen-settings'],
      'M-6',
    ],
    [{ card: 'pre-jump', jumpTarget: 'microphone' }, ['confirm-jump'], 'missing'],
    [{ card: 'output-device' }, ['change-output-device'], 'M-11'],
  ])('offers what can be done: case %#', (facts, actions, clip) => {
    expect(view(facts)).toMatchObject({ actions, clip });
  });

  test('adds the way out of a stale entry after a restart that did not help', () => {
    const { steps, clip, help } = view({ removeReadd: true });
    expect([steps.length, clip]).toEqual([4, 'M-8']);
    expect(helpUrl(help)).toMatch(/\/mac-permissions\/#remove-readd$/);
  });

  test('shows where the application lies, or says how to copy that', () => {
    const second = (appPath?: string) => view({ card: 'screen-not-listed', appPath }).steps[1];
    expect(second('/Applications/Quorvel.app')?.appPath).toBe('/Applications/Quorvel.app');
    expect(second()?.text).toContain('复制 App 位置');
  });
});
