import { App } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type LastInterviewConfig, saveLastConfig } from '#shared/launch/last-config';
import { consumeRelaunchResume, peekRelaunchResume } from '#shared/permissions/relaunch-markers';
import { t } from '#shared/text/i18n';
import { core } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { useLatest } from '../../frame/hooks/use-latest';
import { useOnLeaving } from '../../frame/hooks/use-on-leaving';
import { pageClock } from '../../frame/time/page-clock';
import { useFloatingPreviewGate } from '../../guides/index';
import { useStartChecks } from '../checks/use-start-checks';
import { type LaunchOrder, type LaunchOutcome, launchFromForm } from './launch-from-form';
import { usePracticeConflict } from './practice-conflict';
import { IDLE, isUnderWay, type StartOrder, type StartState } from './start-state';

interface StartOptions extends Pick<LaunchOrder, 'form' | 'jobsVisible' | 'scheduleVisible'> {
  userId: string;
  /** What the next form begins with. */
  config: LastInterviewConfig;
  /** Nothing blocks the start. */
  enabled: boolean;
  /** At most the checks of server and account, which still run. */
  enabledSoon: boolean;
  /** Nothing else asks for attention, so a look at the floating window may come first. */
  offersPreview: boolean;
  /** Where an earlier page of this run has left the start; none for the first one. */
  inherited: StartState | undefined;
  onChecksCancelled(): void;
  /** The interview runs: the form has done its work. */
  onStarted(): void;
}

export type Start = ReturnType<typeof useStart>;

/** The way from the press on the button, through the self-check, to the running interview. */
export function useStart(options: StartOptions) {
  const { message } = App.useApp();
  const scope = useAsyncViewScope('interview-config');
  const latest = useLatest(options);
  const [state, setState] = useState(() => firstState(options.inherited));
  // Two presses can come before the next render.
  const current = useRef(state);
  const move = (next: StartState): void => {
    current.current = next;
    setState(next);
  };

  /** That of the start in hand, while its checks run. */
  const [order, setOrder] = useState(state.kind === 'interrupted' ? state.order : {});

  const { showPracticeConflict, conflictDialog } = usePracticeConflict();
  const saveForm = (): void => saveLastConfig(localStorage, options.userId, latest().config);
  const { check, modal } = useStartChecks({
    onPreviousActive: () => move({ kind: 'refused' }),
    onBeforeRelaunch: saveForm,
    onCancelled: options.onChecksCancelled,
  });

  const preview = useFloatingPreviewGate();

  async function launch(takeoverInterviewId: string | undefined): Promise<boolean> {
    const { enabled, form, jobsVisible, scheduleVisible } = latest();
    if (!enabled || current.current.kind === 'launching') return false;
    saveForm();
    let isWithCore = false;
    const isCurrent = scope.capture();
    const outcome = launchFromForm({
      ...{ form, jobsVisible, scheduleVisible, takeoverInterviewId },
      isCurrent,
      onCoreAsked() {
        isWithCore = true;
      },
    });
    move({ kind: 'launching', outcome, canBeCalledOff: () => !isWithCore });
    const { kind } = await outcome;
    // The core itself shows what has come of a start that it was asked for.
    if (kind !== 'started' && !isWithCore && isCurrent()) core().send('window:show');
    return kind === 'started';
  }

  async function begin(given: StartOrder, { resumed = false } = {}): Promise<void> {
    if (!options.enabled || isUnderWay(current.current)) return;
    const { takeoverInterviewId } = given;
    setOrder(given);
    const checking: StartState = { kind: 'checking' };
    const goOn = (): void => {
      setOrder({ takeoverInterviewId });
      preview.request(() => launch(takeoverInterviewId), { eligible: latest().offersPreview });
    };
    move(checking);
    try {
      await check.request(goOn, { resumed });
    } finally {
      if (current.current === checking) move(IDLE);
    }
  }

  const resume = useEffectEvent(() => {
    const waiting = current.current;
    if (waiting.kind !== 'interrupted') return;
    const isDue =
      waiting.by === 'new token' || consumeRelaunchResume(localStorage, pageClock.now());
    if (isDue) void begin(waiting.order, { resumed: true });
    else move(IDLE);
  });
  useEffect(() => {
    if (options.enabled) resume();
  }, [options.enabled]);

  const showOutcome = useEffectEvent(async (outcome: LaunchOutcome) => {
    move(outcome.kind === 'failed' ? outcome : IDLE);
    if (outcome.kind === 'started') {
      options.onStarted();
      void message.success(t('interview.config.started'));
    }
    if (outcome.kind === 'practice runs' && (await showPracticeConflict('live')) === 'ended') {
      void message.info(t('interview.config.canRestart'));
    }
  });
  useEffect(() => {
    if (state.kind !== 'launching') return;
    const isWanted = scope.begin('outcome');
    void state.outcome.then((outcome) => isWanted() && void showOutcome(outcome));
  }, [state, scope]);

  const isBeforeLaunch = state.kind === 'checking' || Boolean(modal) || preview.isOpen;

  useOnLeaving(() => {
    const left = current.current;
    if (left.kind === 'launching' && !left.canBeCalledOff()) {
      void left.outcome.then(({ kind }) => {
        if (kind === 'started') options.onStarted();
        else void message.error(t('interview.config.launchFailed'));
      });
    } else if (isUnderWay(left) || left.kind === 'interrupted' || check.isOpen || preview.isOpen) {
      if (!order.byItself) void message.info(t('interview.config.calledOff'));
    }
  });

  const interrupted: StartState = { kind: 'interrupted', by: 'new token', order };
  const isCutOff = state.kind === 'interrupted' && state.by === 'new token';
  return {
    state,
    isStarting: isBeforeLaunch || (isCutOff && options.enabledSoon) || state.kind === 'launching',
    hasNews: state.kind === 'refused' || state.kind === 'failed',
    modal,
    conflictDialog,
    preview: preview.dialog,
    /** Where a page that takes this one's place goes on. */
    handOver: isBeforeLaunch ? interrupted : state,
    request: (takeoverInterviewId?: string) => void begin({ takeoverInterviewId }),
    /** Closes what is said about the last attempt. */
    dismiss: () => move(IDLE),
  };
}

/** Only a marker that is there from the beginning counts: a later one is for the next run. */
function firstState(inherited: StartState | undefined): StartState {
  if (inherited) return inherited;
  return peekRelaunchResume(localStorage, pageClock.now())
    ? { kind: 'interrupted', by: 'relaunch', order: { byItself: true } }
    : IDLE;
}
