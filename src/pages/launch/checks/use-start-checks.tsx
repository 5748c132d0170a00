/*
 * Creates one self-check for the launch page, ties it to the component's lifetime and to window
 * focus, and draws its dialog from the check's own store. The check reaches back into the page
 * through `host`, which joins the caller's callbacks with notices, ways out and the relaunch.
 */
import { App } from 'antd';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { t } from '#shared/text/i18n';
import { useLatest } from '../../frame/hooks/use-latest';
import { useOnWindowFocus } from '../../frame/hooks/use-on-window-focus';
import { pageClock } from '../../frame/time/page-clock';
import { useAudioOkMark } from '../../guides/index';
import { relaunchWithRetry } from '../privacy/relaunch';
import { useWaysOut } from '../use-ways-out';
import { type SelfCheckHost, StartSelfCheck } from './self-check';
import { StartSelfCheckDialog } from './self-check-dialog';

/**
 * In seconds, the unit in which antd's `message` takes its duration.
 */
const PREVIOUS_ENDED_NOTICE_S = 4;

type StartChecksOptions = Pick<
  SelfCheckHost,
  'onPreviousActive' | 'onBeforeRelaunch' | 'onCancelled'
>;

/** The self-check of one launch page, and its dialog while that is open. */
export function useStartChecks(options: StartChecksOptions) {
  const { message } = App.useApp();
  const { relogin, contactSupport } = useWaysOut();
  // These callbacks are made anew in each render, while the check is given `host` once;
  // `useLatest` bridges the two.
  const host = useLatest<SelfCheckHost>({
    ...options,
    onPreviousCleared: () =>
      message.info(t('interview.config.previousEndedAuto'), PREVIOUS_ENDED_NOTICE_S),
    onStillChecking: () => message.info(t('privacy.selfCheck.stillChecking')),
    onMeetingAudioPassed: useAudioOkMark(),
    onRelogin: relogin,
    onContact: contactSupport,
    relaunch: () => relaunchWithRetry(message),
  });
  // The initializer belongs to the first render, so later renders keep the same check and its
  // state.
  const [check] = useState(() => new StartSelfCheck(pageClock, host));
  useEffect(() => check.start(), [check]);
  useOnWindowFocus(() => check.onWindowFocus());

  const dialog = useStore(check.store, (state) => state.dialog);
  return { check, modal: dialog && <StartSelfCheckDialog check={check} dialog={dialog} /> };
}
