/*
 * Finds the element on the page that the current step points at, with the side for the card and
 * the margin of the spotlight. It first looks during render, so that a target already there shows
 * without delay; otherwise an effect waits for it and skips the step if it doesn't come. Undefined
 * means not found yet, or no open run.
 */
import { useEffect, useMemo, useState } from 'react';
import { anchorSelector, type GuideAnchor } from '#shared/guides/anchors';
import { anchorVisible, maskGapOffset, tallPlacement, waitForAnchor } from '#shared/guides/tour';
import { pageClock } from '../../frame/time/page-clock';
import type { GuideRun } from '../use-guide';

/** What a step points at. A step without an anchor has none of it. */
export interface GuideTarget {
  element?: HTMLElement;
  placement?: 'left' | 'right' | undefined;
  gapOffset?: [number, number];
}

/**
 * An empty object and not undefined: a step without an anchor is ready at once, whereas undefined
 * would start the wait and have the step skipped.
 */
const NO_ANCHOR: GuideTarget = {};

function resolveGuideTarget(anchor: GuideAnchor | undefined): GuideTarget | undefined {
  if (!anchor) return NO_ANCHOR;
  const element = document.querySelector<HTMLElement>(anchorSelector(anchor));
  const rect = element?.getBoundingClientRect();
  if (!element || !anchorVisible(rect, innerWidth, innerHeight)) return undefined;
  const placement = tallPlacement(rect, innerWidth, innerHeight);
  return { element, placement, gapOffset: maskGapOffset(rect) };
}

/** The target of the step that is to be shown now. One that doesn't come is passed over. */
export function useStepAnchor({ open, step, skipMissing }: GuideRun): GuideTarget | undefined {
  const shown = open ? step : undefined;
  // Tied to the identity of the step, so other renders don't search the page again.
  const atOnce = useMemo(() => shown && resolveGuideTarget(shown.anchor), [shown]);
  // Kept together with its step, so that a target found late for one step isn't shown for the
  // next.
  const [late, setLate] = useState<{ step: typeof shown; target: GuideTarget | undefined }>();

  useEffect(() => {
    if (!shown || atOnce) return;
    const stopWaiting = waitForAnchor({
      clock: pageClock,
      probe: () => resolveGuideTarget(shown.anchor) !== undefined,
      // Measures again, since the probe only says that there is a target and keeps no position.
      onReady: () => setLate({ step: shown, target: resolveGuideTarget(shown.anchor) }),
      onMissing: skipMissing,
    });
    // Runs when the step changes, the run closes or the component goes. A wait left running could
    // otherwise skip a step that isn't its own.
    return () => {
      stopWaiting();
      setLate(undefined);
    };
  }, [shown, atOnce, skipMissing]);

  return atOnce ?? (late?.step === shown ? late?.target : undefined);
}
