import type { TextKey } from '#shared/text/i18n';
import { GUIDE_ANCHORS, type GuideAnchor } from './anchors';

export const GUIDE_IDS = {
  setup: 'setup',
  floatingPreview: 'floating-preview',
  floatingLive: 'floating-live',
} as const;

export const GUIDE_GROUP_LABELS = {
  setup: 'guide.occasion.setup',
  main: 'guide.occasion.main',
  floating: 'guide.occasion.floating',
  review: 'guide.occasion.review',
  'whats-new': 'guide.occasion.whatsNew',
} as const satisfies Record<string, TextKey>;

export type GuideId = (typeof GUIDE_IDS)[keyof typeof GUIDE_IDS];
export type GuideGroup = keyof typeof GUIDE_GROUP_LABELS;
export type GuideSurface = 'main' | 'floating';
export type GuidePlatform = 'mac' | 'win';
export type GuideFact = 'seenBefore' | 'micGranted' | 'hasResume' | 'wideWindow';
/** A region in the drawing of the floating window. */
export type GuideHotspot = 'window' | 'transcript' | 'questions' | 'answer' | 'bottom' | 'help';

export interface GuideStep {
  id: string;
  title: TextKey;
  body: TextKey;
  /** The version of the guide that brought it. */
  since: number;
  anchor?: GuideAnchor;
  hotspot?: GuideHotspot;
  /** It only frames the others, and is never shown alone. */
  filler?: true;
  /** As long as it applies, people are sent to its guide at the start. */
  required?: true;
  onlyIf?: readonly GuideFact[];
  /** Whoever asks for the guide sees the step all the same. */
  skipIf?: readonly GuideFact[];
  platform?: GuidePlatform;
}

export interface GuideDefinition {
  id: GuideId;
  /** Raise it with a new step: those who have completed the guide then see that step first. */
  version: number;
  surface: GuideSurface;
  occasion: 'launch' | 'interview';
  group: GuideGroup;
  label: TextKey;
  /** From this version of the application on, it isn't offered any more. */
  retireAfter?: string;
  steps: readonly GuideStep[];
}

type TextsOf<Key> = Key extends `${infer Stem}Body`
  ? `${Stem}Title` extends TextKey
    ? Stem
    : never
  : never;

function step(
  id: string,
  texts: Extract<TextsOf<TextKey>, `guide.${string}`>,
  more: Partial<GuideStep>,
): GuideStep {
  return { id, title: `${texts}Title`, body: `${texts}Body`, since: 1, ...more };
}

/** In the order in which the guide centre lists them. */
export const GUIDE_REGISTRY: readonly GuideDefinition[] = [
  {
    id: GUIDE_IDS.setup,
    version: 3,
    surface: 'main',
    occasion: 'launch',
    group: 'setup',
    label: 'guide.occasion.setup',
    steps: [
      step('welcome', 'guide.setup.welcome', { filler: true, skipIf: ['seenBefore'] }),
      step('mic', 'guide.setup.mic', { required: true, skipIf: ['micGranted'] }),
      step('resume', 'guide.setup.resume', { required: true, skipIf: ['hasResume'] }),
      step('practice', 'guide.setup.practice', { since: 2 }),
    ],
  },
  {
    id: GUIDE_IDS.floatingPreview,
    version: 1,
    surface: 'main',
    occasion: 'interview',
    group: 'floating',
    label: 'guide.tour.title',
    steps: [
      step('window', 'guide.tour.window', { hotspot: 'window' }),
      step('questions', 'guide.tour.questions', { hotspot: 'questions' }),
      step('answer', 'guide.tour.answer', { hotspot: 'answer' }),
      step('keys-1', 'guide.tour.keys', { hotspot: 'bottom' }),
      step('help', 'guide.tour.help', { hotspot: 'help' }),
    ],
  },
  {
    id: GUIDE_IDS.floatingLive,
    version: 1,
    surface: 'floating',
    occasion: 'interview',
    group: 'floating',
    label: 'guide.live.title',
    steps: [
      step('status', 'guide.live.status', { anchor: GUIDE_ANCHORS.fwStatus }),
      step('transcript', 'guide.live.transcript', { anchor: GUIDE_ANCHORS.fwTranscript }),
      step('manual-input', 'guide.live.compose', { anchor: GUIDE_ANCHORS.fwManualInput }),
      step('multi-select', 'guide.live.multi', { anchor: GUIDE_ANCHORS.fwTranscript }),
      step('split', 'guide.live.split', {
        anchor: GUIDE_ANCHORS.fwSplitCol,
        onlyIf: ['wideWindow'],
      }),
      step('questions', 'guide.live.questions', { anchor: GUIDE_ANCHORS.fwQuestions }),
      step('follow-latest', 'guide.live.latest', { anchor: GUIDE_ANCHORS.fwFollowLatest }),
      step('answer', 'guide.live.answer', { anchor: GUIDE_ANCHORS.fwAnswer }),
      step('expand', 'guide.live.expand', { anchor: GUIDE_ANCHORS.fwAnswer }),
      step('screenshot', 'guide.live.screenshot', { anchor: GUIDE_ANCHORS.fwScreenshot }),
      step('settings', 'guide.live.settings', { anchor: GUIDE_ANCHORS.fwSettings }),
      step('hide', 'guide.live.hide', { anchor: GUIDE_ANCHORS.fwHide }),
      step('shortcuts', 'guide.live.keys', { anchor: GUIDE_ANCHORS.fwShortcutBar }),
      step('end', 'guide.live.end', { anchor: GUIDE_ANCHORS.fwEnd }),
      step('help', 'guide.live.help', { anchor: GUIDE_ANCHORS.fwHelp }),
    ],
  },
];

export function getGuide(id: string): GuideDefinition {
  const guide = GUIDE_REGISTRY.find((one) => one.id === id);
  if (!guide) throw new Error(`unknown guide: ${id}`);
  return guide;
}
