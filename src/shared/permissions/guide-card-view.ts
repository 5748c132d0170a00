import { type TextKey, t } from '#shared/text/i18n';
import {
  type DemoClip,
  demoClipFor,
  GUIDE_CARDS,
  type GuideAction,
  type GuideCardId,
  type HelpTarget,
  helpFor,
  type JumpTarget,
  type PromptKind,
} from './guide-cards';
import type { PermissionGuideStatus } from './permission';
import { canRetryPrompt, macScreenName, type RowGuide } from './permission-guide';

/** A text of the cards, by what follows "privacy.permGuide.card." in its key. */
type CardText = Below<TextKey>;
type Below<Key> = Key extends `privacy.permGuide.card.${infer Name}` ? Name : never;

const STEPS: Readonly<Record<Exclude<GuideCardId, 'pre-jump'>, readonly CardText[]>> = {
  'screen-first': [...threeSteps('screen-first'), 'screen-first.step4'],
  'screen-denied': threeSteps('screen-denied'),
  'screen-not-listed': [...threeSteps('screen-not-listed'), 'screen-not-listed.step4'],
  'screen-relaunch': ['screen-relaunch.step1', 'screen-relaunch.step2'],
  'screen-wrong-copy': threeSteps('screen-wrong-copy'),
  'mac-mic': threeSteps('mac-mic'),
  'win-mic': [...threeSteps('win-mic'), 'win-mic.step4'],
  'prompt-pending': [],
  'prompt-missed': threeSteps('prompt-missed'),
  'win-volume': threeSteps('win-volume'),
  'output-device': threeSteps('output-device'),
  'mic-busy': threeSteps('mic-busy'),
};

const JUMP_STEPS: Readonly<Record<JumpTarget, readonly CardText[]>> = {
  screen: ['pre-jump.screenStep1', 'pre-jump.step2', 'pre-jump.screenStep3'],
  microphone: ['pre-jump.macMicStep1', 'pre-jump.step2'],
  'win-mic': ['pre-jump.winStep1', 'pre-jump.winStep2'],
};

/** From macOS 15 on the setting has two lists; these steps say what to open in each. */
const TWO_COLUMN_STEPS: readonly CardText[] = ['screen-first.step3', 'screen-denied.step2'];

export interface GuideCardFacts extends RowGuide {
  guide: PermissionGuideStatus | undefined;
  promptKind: PromptKind;
  jumpTarget: JumpTarget;
  /** Where the application lies, as the core shows it. */
  appPath: string | undefined;
  /** A restart after a visit to the settings didn't help: the entry there has to be made anew. */
  removeReadd: boolean;
  interviewActive: boolean;
}

interface GuideStep {
  text: string;
  note?: string;
  appPath?: string;
}

interface GuideCardView {
  title: string;
  description: string | undefined;
  /** "missing" for a card that has a place for a film and no film. */
  clip: DemoClip | 'missing' | undefined;
  /** Above the steps, and below them. */
  leads: string[];
  steps: GuideStep[];
  notes: string[];
  offersNotListed: boolean;
  offersMicReset: boolean;
  actions: GuideAction[];
  primaryAction: GuideAction | undefined;
  help: HelpTarget;
}

export function guideCardView(facts: GuideCardFacts): GuideCardView {
  const { card, guide, jumpTarget, notDetected } = facts;
  const platform = guide?.platform ?? 'darwin';
  const isReadd = facts.removeReadd && card === 'screen-denied';
  const isFirstMicAsk = card === 'mac-mic' && canRetryPrompt(guide, 'microphone');
  const clip = isReadd ? 'M-8' : (demoClipFor(card, platform, jumpTarget) ?? 'missing');
  const actions = cardActions(facts);
  return {
    ...heading(facts),
    clip: card === 'prompt-pending' ? undefined : clip,
    leads: [
      ...(card === 'prompt-pending'
        ? [text('prompt-pending.tip1'), text('prompt-pending.tip2')]
        : []),
      ...(isFirstMicAsk ? [text('mac-mic.firstTimeNote')] : []),
    ],
    steps: [
      ...(card === 'pre-jump' ? JUMP_STEPS[jumpTarget] : STEPS[card]),
      ...(isReadd ? (['screen-denied.readdStep'] as const) : []),
    ].map((name) => step(name, facts)),
    notes: notes(facts),
    offersNotListed: card === 'screen-denied' || (card === 'screen-first' && notDetected),
    offersMicReset: card === 'mac-mic' && !isFirstMicAsk && !guide?.fromChecks,
    actions: notDetected && !actions.includes('recheck') ? ['recheck', ...actions] : actions,
    primaryAction: actions[0],
    help: isReadd ? { page: 'mac', anchor: 'remove-readd' } : helpFor(card, platform, jumpTarget),
  };
}

function heading({ card, guide }: GuideCardFacts): Pick<GuideCardView, 'title' | 'description'> {
  if (card === 'screen-wrong-copy' && !guide?.staleCopy) {
    return { title: text(`${card}.titleNotInApps`), description: text(`${card}.descNotInApps`) };
  }
  const description = card === 'prompt-pending' ? undefined : text(`${card}.desc`);
  return { title: text(`${card}.title`), description };
}

function step(name: CardText, { guide, appPath }: GuideCardFacts): GuideStep {
  if (name === 'screen-not-listed.step2') {
    const hasPath = appPath && !guide?.fromChecks;
    return hasPath ? { text: text(name), appPath } : { text: text(`${name}NoPath`) };
  }
  const major = guide?.macOSMajor ?? null;
  const screenName = t(`privacy.permGuide.screenName.${macScreenName(major)}`);
  const hasTwoLists = major !== null && major >= 15 && TWO_COLUMN_STEPS.includes(name);
  return {
    text: t(`privacy.permGuide.card.${name}`, { screenName }),
    ...(hasTwoLists && { note: t('privacy.permGuide.twoColumnNote') }),
  };
}

function notes({ card, guide, jumpTarget }: GuideCardFacts): string[] {
  if (card === 'win-mic') return [text('win-mic.note')];
  const namesSetting =
    card === 'screen-denied' ||
    card === 'screen-not-listed' ||
    (card === 'pre-jump' && jumpTarget === 'screen');
  return namesSetting && !guide?.macOSMajor ? [t('privacy.permGuide.screenNameNote')] : [];
}

function cardActions({ card, guide, promptKind, interviewActive }: GuideCardFacts): GuideAction[] {
  if (card === 'prompt-missed') {
    const settings = promptKind === 'screen' ? 'open-screen-settings' : 'open-mic-settings';
    return canRetryPrompt(guide, promptKind) ? [settings, 'retry-prompt'] : [settings];
  }
  return GUIDE_CARDS[card].actions.filter((action) => {
    if (action === 'relaunch') return !interviewActive;
    return !guide?.fromChecks || (action !== 'copy-location' && action !== 'reveal-in-finder');
  });
}

function threeSteps<Card extends GuideCardId>(card: Card) {
  return [`${card}.step1`, `${card}.step2`, `${card}.step3`] as const;
}

function text(name: CardText): string {
  return t(`privacy.permGuide.card.${name}`);
}
