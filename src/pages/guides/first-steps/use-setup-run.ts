/*
 * Takes the setup guide from its start to the way out, and reports views, finished steps and
 * skips. A phase goes from checking through running to left: the run begins only from the first,
 * steps end only in the second, and nothing is put off after the third. Every way out passes
 * through leave. Finishing clears the reminder, and putting off arms it.
 */
import { App } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { occasionKey } from '#shared/guides/occasion';
import { armOnboardingReminder, clearOnboardingReminder } from '#shared/guides/onboarding-reminder';
import { GUIDE_IDS } from '#shared/guides/registry';
import type { SetupFacts } from '#shared/guides/setup';
import { t } from '#shared/text/i18n';
import { productEvents } from '../../frame/api/product-events/product-events';
import { onboardingEventStep } from '../../frame/api/product-events/schema';
import { useGuideEnv } from '../guide-env';
import { useGuide } from '../use-guide';

type StepMark = 'done' | 'skipped';

/** The way through the first steps and out of them, with what is counted of it. */
export function useSetupRun(facts: SetupFacts | undefined, manual: boolean) {
  const { storage, userId, launchId } = useGuideEnv();
  const { message } = App.useApp();
  const navigate = useNavigate();
  const run = useGuide({
    guideId: GUIDE_IDS.setup,
    occasionKey: occasionKey.launch(launchId),
    facts,
  });
  const { open, current, total } = run;
  const step = onboardingEventStep(run.step?.id);
  const [marks, setMarks] = useState<Readonly<Record<string, StepMark>>>({});
  // The page stays, and takes keys, until the next one has been loaded.
  const phase = useRef<'checking' | 'running' | 'left'>('checking');

  function leave(to = '/', state?: object): void {
    phase.current = 'left';
    // Replaces the history entry, so going back doesn't land on the first steps again.
    void navigate(to, { replace: true, state });
  }

  const begin = useEffectEvent(() => {
    if (phase.current !== 'checking') return;
    // Set before the start, because leave moves the phase on to left, and setting it afterwards
    // would undo that. A start that returns false sends the user home.
    phase.current = 'running';
    if (!run.start({ manual })) leave();
  });
  useEffect(() => {
    if (facts && launchId) begin();
  }, [facts, launchId]);

  // Coming back to a step counts as another view; a render that changes none of these values
  // doesn't.
  useEffect(() => {
    if (open && step)
      productEvents.track('onboarding.step_viewed', { step, index: current, total });
  }, [open, step, current, total]);

  /** On the last step, or with an address, that is the end of the first steps. */
  function endStep(mark: StepMark, to?: string, state?: object): void {
    if (phase.current !== 'running') return;
    // Marked before the run moves on, while run.step is still the one being ended. A later mark
    // replaces the earlier, so a skipped step can become done.
    setMarks({ ...marks, [run.step?.id ?? '']: mark });
    if (step && mark === 'done') productEvents.track('onboarding.step_done', { step });
    else if (step) productEvents.track('onboarding.step_skipped', { step, via: 'skip' });
    // Starting practice passes an address and so finishes from any step. The last step without an
    // address finishes too, and leave then falls back to '/'.
    if (run.isLast || to) finish(to, state);
    else run.next();
  }

  function finish(to?: string, state?: object): void {
    run.complete();
    clearOnboardingReminder(storage, userId);
    void message.success(t('onboarding.message.done'));
    leave(to, state);
  }

  function later(): void {
    // Also allowed during the checking, when there is no step yet and thus no event, but the
    // reminder is armed all the same.
    if (phase.current === 'left') return;
    if (step) productEvents.track('onboarding.step_skipped', { step, via: 'exit' });
    run.skip('button');
    armOnboardingReminder(storage, userId);
    leave();
  }

  return { run, marks, endStep, later, giveUp: () => leave() };
}
