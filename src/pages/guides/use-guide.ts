import { useMemo } from 'react';
import { useStore } from 'zustand';
import { type GuideFacts, resumePosition } from '#shared/guides/engine';
import { type GuideRecord, hasUnfinishedRun } from '#shared/guides/record';
import { type GuideId, getGuide } from '#shared/guides/registry';
import { useLatest } from '../frame/hooks/use-latest';
import { pageClock } from '../frame/time/page-clock';
import { guideContext, useGuideEnv } from './guide-env';
import {
  createGuideRunner,
  type GuideActions,
  type GuideRunStep,
  type RunState,
} from './guide-runner';

/** Its actions stay the same functions from render to render. */
export interface GuideRun extends GuideActions, Omit<RunState, 'phase'> {
  /** Not while it is paused. */
  open: boolean;
  paused: boolean;
  step: GuideRunStep | undefined;
  total: number;
  isLast: boolean;
  record: GuideRecord;
  hasUnfinished: boolean;
  resumePosition: { index: number; total: number };
}

interface GuideOptions {
  guideId: GuideId;
  occasionKey: string;
  facts?: GuideFacts | undefined;
}

/** Runs a guide for whatever shows it: a dialog, a tour, a page. */
export function useGuide({ guideId, occasionKey, facts = {} }: GuideOptions): GuideRun {
  const env = useGuideEnv();
  const guide = getGuide(guideId);
  const latest = useLatest({ env, occasionKey, facts });
  const runner = useMemo(() => createGuideRunner(guide, pageClock, latest), [guide, latest]);
  const { phase, ...state } = useStore(runner.store);
  const record = useMemo(() => env.readRecord(guideId), [env, guideId]);
  return {
    ...runner.actions,
    ...state,
    open: phase === 'open',
    paused: phase === 'paused',
    step: state.steps[state.current],
    total: state.steps.length,
    isLast: state.current >= state.steps.length - 1,
    record,
    hasUnfinished: hasUnfinishedRun(record, occasionKey),
    resumePosition: resumePosition(guide, record, guideContext(env, occasionKey, facts)),
  };
}
