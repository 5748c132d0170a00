/*
 * Turns the state of the current step into the label, icon and deed of its main button. It is a
 * pure choice: the result only names a deed, and the caller looks the function up in its own
 * table. NEXT is the base that most other answers are spread from, and also the answer for a step
 * without a case here.
 */
import type { PermissionAction } from '#shared/guides/setup';
import type { TextKey } from '#shared/text/i18n';

export type Deed =
  | 'advance'
  | 'skip'
  | 'requestMic'
  | 'openMicSettings'
  | 'upload'
  | 'backToResume'
  | 'startPractice';

export interface PrimaryAction {
  label: TextKey;
  /** Without one the button is disabled: something is under way. */
  deed?: Deed;
  icon: 'arrow' | 'upload' | 'busy';
}

interface StepFacts {
  stepId: string | undefined;
  micAction: PermissionAction;
  /** It was uploaded on this page, or somebody who has one has come here to look. */
  resumeDone: boolean;
  uploading: boolean;
  noResume: boolean;
  hasResumeStep: boolean;
  parsing: boolean;
}

const NEXT: PrimaryAction = { label: 'guide.next', deed: 'advance', icon: 'arrow' };

const MIC_ACTIONS: Readonly<Record<PermissionAction, PrimaryAction>> = {
  done: NEXT,
  request: { ...NEXT, label: 'onboarding.v3.allowMic', deed: 'requestMic' },
  'open-settings': { ...NEXT, label: 'onboarding.v3.goSystemSettings', deed: 'openMicSettings' },
  blocked: { ...NEXT, deed: 'skip' },
};

/** What the gold button of a step says and does. */
export function primaryAction(facts: StepFacts): PrimaryAction {
  switch (facts.stepId) {
    case 'welcome':
      return { ...NEXT, label: 'onboarding.v3.start' };
    case 'mic':
      return MIC_ACTIONS[facts.micAction];
    case 'resume': {
      // Comes before the look at uploading, so a further upload doesn't block the button once the
      // step is done.
      if (facts.resumeDone) return NEXT;
      const label = 'onboarding.action.uploadResume';
      return facts.uploading ? { label, icon: 'busy' } : { label, deed: 'upload', icon: 'arrow' };
    }
    case 'practice':
      return practiceAction(facts);
    default:
      return NEXT;
  }
}

function practiceAction({ noResume, hasResumeStep, parsing }: StepFacts): PrimaryAction {
  const icon = noResume ? 'upload' : 'arrow';
  // Without a résumé step in the run there is nowhere to go back to, so practice may then start
  // without a résumé.
  if (noResume && hasResumeStep)
    return { label: 'onboarding.v3.uploadResumeFirst', deed: 'backToResume', icon };
  if (parsing) return { label: 'onboarding.v3.readingResume', icon: 'busy' };
  return { label: 'onboarding.v3.startPractice', deed: 'startPractice', icon };
}
