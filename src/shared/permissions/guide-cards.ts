import { WEBSITE } from '#shared/deployment-settings';

/** The cards that lead through a missing permission or a silent device, and their tutorials. */

const TUTORIALS = `${WEBSITE}/tutorial/`;

export type GuideAction =
  | 'request-screen'
  | 'open-screen-settings'
  | 'relaunch'
  | 'copy-location'
  | 'reveal-in-finder'
  | 'request-mic'
  | 'open-mic-settings'
  | 'open-win-mic-settings'
  | 'recheck'
  | 'not-seen-prompt'
  | 'retry-prompt'
  | 'confirm-jump'
  | 'change-output-device'
  | 'change-mic'
  | 'denied-open-settings';

/** A page of the system's settings. */
export type JumpTarget = 'screen' | 'microphone' | 'win-mic';
export type PromptKind = 'screen' | 'microphone';

export interface HelpTarget {
  page: 'mac' | 'windows';
  anchor?: string;
}

/** Each names a short film among the pages' assets. */
export type DemoClip =
  `M-${1 | 2 | 5 | 6 | 7 | 8 | 9 | 11}` | `W-${2 | 3 | 4 | 5}` | 'V7' | 'V7-win';

interface GuideCard {
  /** In the order of their buttons. */
  actions: readonly GuideAction[];
  help: HelpTarget;
  clip?: DemoClip;
}

const mac = (anchor: string): HelpTarget => ({ page: 'mac', anchor });
const windows = (anchor: string): HelpTarget => ({ page: 'windows', anchor });

export const GUIDE_CARDS = {
  'screen-first': { actions: ['request-screen'], help: mac('meeting-audio'), clip: 'M-2' },
  'screen-denied': {
    actions: ['open-screen-settings', 'relaunch'],
    help: mac('denied'),
    clip: 'M-5',
  },
  'screen-not-listed': {
    actions: ['open-screen-settings', 'copy-location'],
    help: mac('not-in-list'),
    clip: 'M-6',
  },
  'screen-relaunch': {
    actions: ['relaunch', 'denied-open-settings'],
    help: mac('relaunch'),
    clip: 'M-7',
  },
  'screen-wrong-copy': { actions: ['reveal-in-finder'], help: mac('duplicate-app'), clip: 'M-9' },
  'mac-mic': {
    actions: ['request-mic', 'open-mic-settings'],
    help: mac('microphone'),
    clip: 'M-1',
  },
  'win-mic': {
    actions: ['open-win-mic-settings', 'recheck'],
    help: windows('microphone'),
    clip: 'W-2',
  },
  'prompt-pending': { actions: ['not-seen-prompt'], help: mac('missed-prompt') },
  'prompt-missed': {
    actions: ['open-screen-settings', 'retry-prompt'],
    help: mac('missed-prompt'),
    clip: 'V7',
  },
  'pre-jump': { actions: ['confirm-jump'], help: mac('denied'), clip: 'M-5' },
  'win-volume': { actions: ['recheck'], help: windows('volume'), clip: 'W-3' },
  'output-device': {
    actions: ['change-output-device'],
    help: windows('output-device'),
    clip: 'W-4',
  },
  'mic-busy': { actions: ['change-mic', 'recheck'], help: windows('mic-busy'), clip: 'W-5' },
} as const satisfies Record<string, GuideCard>;

export type GuideCardId = keyof typeof GUIDE_CARDS;

export function demoClipFor(
  card: GuideCardId,
  platform: string,
  jump: JumpTarget = 'screen',
): DemoClip | undefined {
  const isMac = platform === 'darwin';
  if (card === 'pre-jump' && jump !== 'screen') return jump === 'win-mic' ? 'W-2' : undefined;
  if (card === 'prompt-missed' && !isMac) return 'V7-win';
  if (card === 'output-device' && isMac) return 'M-11';
  const { clip }: GuideCard = GUIDE_CARDS[card];
  return clip;
}

export function helpFor(card: GuideCardId, platform: string, jump?: JumpTarget): HelpTarget {
  if (card === 'output-device' && platform === 'darwin') return mac('output-device');
  if (card === 'mic-busy' && platform === 'darwin') return mac('microphone');
  if (card === 'pre-jump' && jump === 'win-mic') return windows('microphone');
  return GUIDE_CARDS[card].help;
}

/** Without a target, the general page about missing sound. */
export function helpUrl(target?: HelpTarget): string {
  if (!target) return `${TUTORIALS}no-audio/`;
  const page = target.page === 'mac' ? 'mac-permissions/' : 'windows-microphone/';
  return TUTORIALS + page + (target.anchor ? `#${target.anchor}` : '');
}
