/*
 * Holds its children back on the way home until it is settled whether the user belongs in the
 * first steps. A trial with empty facts settles the cheap case at once. Otherwise SetupCheck
 * gathers the facts behind the boot view and reports one answer through decide. That answer is
 * marked in the storage and in memory, under launch and user together, so another user in the same
 * launch is checked afresh.
 */
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { Navigate, useLocation } from 'react-router-dom';
import { create } from 'zustand';
import type { GuideFacts } from '#shared/guides/engine';
import { occasionKey } from '#shared/guides/occasion';
import { readOnboardingReminder, reminderSuppressesGate } from '#shared/guides/onboarding-reminder';
import { GUIDE_IDS, getGuide } from '#shared/guides/registry';
import {
  SETUP_GATE_TIMEOUT_MS,
  setupGateMode,
  setupGateShouldRedirect,
} from '#shared/guides/setup';
import { isSetupCheckedForLaunch, markSetupCheckedForLaunch } from '#shared/guides/store';
import { BootView } from '../../frame/root/boot-view';
import { pageClock } from '../../frame/time/page-clock';
import { type GuideEnv, guideContext, useGuideEnv } from '../guide-env';
import { useOnboardingFacts } from './use-onboarding-facts';

/** With a full storage no mark is kept, and every way home would lead to the first steps again. */
const useChecked = create<{ mark?: string }>(() => ({}));

/** Once a launch, on the way home: sends whoever lacks a microphone or a résumé to the first steps. */
export function OnboardingGate({ children }: { children?: ReactNode }) {
  const env = useGuideEnv();
  const { storage, launchId, userId } = env;
  const [isRedirecting, setRedirecting] = useState(false);
  const mark = `${launchId} ${userId}`;
  const isChecked =
    useChecked().mark === mark || isSetupCheckedForLaunch(storage, launchId, userId);
  const isDue = setupGateMode(useLocation().pathname, isChecked) === 'check';
  // Whoever wouldn't be sent there if everything were missing needn't wait for the facts.
  const needsFacts = isDue && shouldRedirect(env, {});

  function decide(redirects: boolean): void {
    markSetupCheckedForLaunch(storage, launchId, userId);
    setRedirecting(redirects);
    useChecked.setState({ mark });
  }
  // Closes the check for somebody who needs no facts. It waits for the launch id, since the mark
  // is made of it.
  const pass = useEffectEvent(() => decide(false));
  useEffect(() => {
    if (isDue && !needsFacts && launchId) pass();
  }, [isDue, needsFacts, launchId]);

  // After a decision to redirect, isRedirecting alone keeps the children back and Navigate
  // mounted.
  if (!needsFacts && !isRedirecting) return children;
  return (
    <>
      <BootView />
      {isRedirecting ? <Navigate to="/onboarding" replace /> : <SetupCheck onDecided={decide} />}
    </>
  );
}

function SetupCheck({ onDecided }: { onDecided(redirects: boolean): void }) {
  const env = useGuideEnv();
  const { facts, resumesArrived } = useOnboardingFacts();
  const decide = useEffectEvent(() => {
    // A résumé list that hasn't arrived counts as a résumé: hasResume false with resumesArrived
    // false becomes true, so a slow server alone sends nobody away.
    const known = facts && { ...facts, hasResume: facts.hasResume || !resumesArrived };
    onDecided(known !== undefined && shouldRedirect(env, known));
  });

  useEffect(() => {
    // When time runs out, the decision falls with whatever is known by then. Without facts it is
    // false, and the user goes on home.
    const timer = pageClock.setTimeout(() => decide(), SETUP_GATE_TIMEOUT_MS);
    return () => pageClock.clearTimeout(timer);
  }, []);
  useEffect(() => {
    if (facts && env.launchId) decide();
  }, [facts, env.launchId]);
  return null;
}

function shouldRedirect(env: GuideEnv, facts: GuideFacts): boolean {
  if (reminderSuppressesGate(readOnboardingReminder(env.storage, env.userId))) return false;
  const context = guideContext(env, occasionKey.launch(env.launchId), facts);
  return setupGateShouldRedirect(
    getGuide(GUIDE_IDS.setup),
    env.readRecord(GUIDE_IDS.setup),
    context,
  );
}
