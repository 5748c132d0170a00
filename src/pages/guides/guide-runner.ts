/*
 * Drives the runs of one guide as a small state machine in a zustand store: closed, open or
 * paused, with the steps and the index of the current one. Starting a run asks the engine whether
 * the guide may show, fixes the texts of its steps and opens it; the other actions move through
 * the steps or close the run. What must outlast a run goes into the guide's record through the
 * environment, and most actions also push an event. The surroundings come from a function called
 * at each use, so the runner can outlive any one environment.
 */
import { createStore } from 'zustand';
import type { GuideAnchor } from '#shared/guides/anchors';
import { renderGuideText } from '#shared/guides/copy';
import { type GuideFacts, shouldShow, type VisibleStep, visibleSteps } from '#shared/guides/engine';
import type { GuideDismissal, GuideSwitchPlace } from '#shared/guides/events';
import {
  type GuideRecord,
  markCompleted,
  markDontRemind,
  markInterrupted,
  markOccasion,
  markReenabled,
  markShown,
  markStepSeen,
  resumeIndexById,
  setRecordExtra,
} from '#shared/guides/record';
import type { GuideDefinition, GuideHotspot } from '#shared/guides/registry';
import { type GuideDirection, type InterruptCause, missingStepTarget } from '#shared/guides/tour';
import { t } from '#shared/text/i18n';
import type { Clock } from '#shared/time/clock';
import { type GuideEnv, guideContext } from './guide-env';

export interface GuideRunStep {
  id: string;
  title: string;
  body: string;
  isNew: boolean;
  anchor: GuideAnchor | undefined;
  hotspot: GuideHotspot | undefined;
  required: boolean;
}

export interface RunState {
  phase: 'closed' | 'open' | 'paused';
  /** Fixed when the run starts. They outlast it, for whatever is still fading out. */
  steps: readonly GuideRunStep[];
  /**
   * Index into steps, from 0. It keeps its last value after the run has closed, which is why
   * events pushed after closing can still name the step.
   */
  current: number;
  manual: boolean;
}

interface Surroundings {
  env: GuideEnv;
  occasionKey: string;
  facts: GuideFacts;
}

export type GuideActions = ReturnType<typeof createGuideRunner>['actions'];

/** The runs of one guide, one after the other. Each change reads the record anew and writes it at once. */
export function createGuideRunner(
  guide: GuideDefinition,
  clock: Clock,
  latest: () => Surroundings,
) {
  const { id: guideId, version } = guide;
  const store = createStore<RunState>(() => ({
    phase: 'closed',
    steps: [],
    current: 0,
    manual: false,
  }));
  // The way of the last move, 1 or -1. A missing step is passed over in this direction, so that
  // going back doesn't throw the user forward again.
  let direction: GuideDirection = 1;
  let startedAtMs = 0;

  const events = () => latest().env.events;
  const current = (): number => store.getState().current;
  const stepId = (): string => store.getState().steps[current()]?.id ?? '';
  const close = (): void => store.setState({ phase: 'closed' });

  // Reads the record just before it writes, so that changes made since the run began, by another
  // window for instance, aren't overwritten with an old copy.
  function change(next: (record: GuideRecord) => GuideRecord): void {
    const { env } = latest();
    env.writeRecord(guideId, next(env.readRecord(guideId)));
  }

  function logStep(): void {
    const total = store.getState().steps.length;
    events().push('guide_step_viewed', { guideId, stepId: stepId(), index: current(), total });
  }

  // Returns false, with nothing changed or logged, if the guide isn't to be shown now. Resuming
  // counts as manual too, in the check, in the state and in the event.
  function start(how: { manual?: boolean; resume?: boolean } = {}): boolean {
    const { env, occasionKey, facts } = latest();
    const manual = Boolean(how.manual || how.resume);
    const context = { ...guideContext(env, occasionKey, facts), manual };
    const record = env.readRecord(guideId);
    if (!shouldShow(guide, record, context)) return false;

    const steps = visibleSteps(guide, record, context).map((step) => runStep(step, env));
    // A resumed run finds its place by step id and not by a stored index, since the list of
    // visible steps may differ from last time.
    const first = how.resume
      ? resumeIndexById(
          record,
          steps.map(({ id }) => id),
        )
      : 0;
    // The state has to be set before the record is written: stepId() below reads the first step
    // from the store.
    store.setState({ phase: 'open', steps, current: first, manual });
    direction = 1;
    startedAtMs = clock.now();

    // Taking up a run again marks the occasion without counting as another showing.
    const begun = how.resume
      ? markOccasion(record, occasionKey)
      : markShown(record, occasionKey, startedAtMs);
    env.writeRecord(guideId, markStepSeen(begun, stepId()));
    // One new step among those shown is enough for 'delta'. The event carries this only if the
    // user didn't ask for the run.
    const unasked = steps.some(({ isNew }) => isNew) ? 'delta' : 'full';
    events().push('guide_shown', {
      guideId,
      version,
      occasionType: guide.occasion,
      mode: manual ? 'manual' : unasked,
      surface: env.surface,
    });
    logStep();
    return true;
  }

  /** Past the last step, the run is complete. */
  function goTo(index: number): void {
    // With 4 steps, index 4 completes the run, index 3 shows the last step, and -1, from going
    // back at the first, does nothing.
    if (index >= store.getState().steps.length) complete();
    else if (index >= 0) {
      // The direction must be worked out before the store changes, while current() is still the
      // old index. The step is marked as seen after that, when stepId() gives the new one.
      direction = index < current() ? -1 : 1;
      store.setState({ current: index });
      change((record) => markStepSeen(record, stepId()));
      logStep();
    }
  }

  function complete({ dontRemindNext = false } = {}): void {
    // Both marks go into one write, so other windows don't get to see the completion without the
    // wish for no more reminders.
    change((record) => {
      const completed = markCompleted(record, version);
      return dontRemindNext ? markDontRemind(completed, clock.now()) : completed;
    });
    close();
    events().push('guide_completed', { guideId, version, durationMs: clock.now() - startedAtMs });
    if (dontRemindNext) events().push('guide_dont_remind', { guideId, from: 'bubble' });
  }

  const actions = {
    start,
    goTo,
    complete,
    close,
    next: (): void => goTo(current() + 1),
    back: (): void => goTo(current() - 1),

    /** Writes nothing: the occasion stays used, and there is nothing to take up again. */
    skip(via: GuideDismissal): void {
      close();
      events().push('guide_dismissed', { guideId, stepId: stepId(), via });
    },

    // The event comes first, while the missing step is still the current one. If the target lies
    // past the end, goTo completes the run.
    skipMissing(): void {
      events().push('guide_step_skipped', { guideId, stepId: stepId(), reason: 'anchor_missing' });
      goTo(missingStepTarget(current(), direction).index);
    },

    interrupt(cause: InterruptCause): void {
      // Happenings keep coming in when no run is on. Without this check they would mark the record
      // as interrupted again and again.
      if (store.getState().phase === 'closed') return;
      change((record) => markInterrupted(record, current(), stepId()));
      close();
      events().push('guide_interrupted', { guideId, stepId: stepId(), cause });
    },

    // Works without an open run as well: the help panel offers it at any time.
    dontRemind(from: GuideSwitchPlace): void {
      change((record) => markDontRemind(record, clock.now()));
      close();
      events().push('guide_dont_remind', { guideId, from });
    },

    reenable(from: GuideSwitchPlace): void {
      change(markReenabled);
      events().push('guide_reenabled', { guideId, from });
    },

    setPaused(isPaused: boolean): void {
      // A closed run stays closed. Otherwise the end of a pause would open it.
      if (store.getState().phase !== 'closed')
        store.setState({ phase: isPaused ? 'paused' : 'open' });
    },

    setExtra: (key: string, value: boolean): void =>
      change((record) => setRecordExtra(record, key, value)),
  };
  return { store, actions };
}

/**
 * Translates and fills in the texts once, at the start of the run. A shortcut changed meanwhile
 * shows up in the next run.
 */
function runStep({ step, isNew }: VisibleStep, { copy }: GuideEnv): GuideRunStep {
  const { id, anchor, hotspot, required = false } = step;
  const title = renderGuideText(t(step.title), copy);
  return { id, title, body: renderGuideText(t(step.body), copy), isNew, anchor, hotspot, required };
}
