/*
 * Asks the candidate before a practice is ended or its page is left, and shows the dialogs for an
 * unsaved answer and for a takeover. A confirmed end goes through endAndGoOn. Navigation that
 * LeaveGuard has blocked is kept as the run's wish, to be continued or dropped later. When the
 * store holds an unsaved answer or an outcome, LeaveGuard draws nothing, so two questions don't
 * stand on top of each other.
 */
import { Button } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useBlocker, useNavigate } from 'react-router-dom';
import type { DeviceClass } from '#shared/api/interview';
import { takenOverCopySuffix } from '#shared/interview/takeover';
import { isOver } from '#shared/practice/flow';
import { t } from '#shared/text/i18n';
import { ConfirmDialog, Dialog } from '../../../frame/widgets/dialog';
import { hasAnsweredNothing } from '../answer-in-hand';
import { endAndGoOn } from '../ending';
import { needsPage, useRun, useRunState } from '../run';

/** Title, text, the deed, and the way back. */
const QUESTIONS = {
  end: ['endTitle', 'endContent', 'end', 'continue'],
  leave: ['leaveTitle', 'leaveContent', 'leave', 'continue'],
  nothingAnswered: ['zeroEndTitle', 'zeroEndContent', 'endAnyway', 'keepPracticing'],
} as const;

/**
 * The result is spread into a dialog as props, so its names must match them. For "leave", the
 * title is practice.session.leaveTitle and the cancel label practice.session.continue.
 */
function textsOf(question: keyof typeof QUESTIONS) {
  const [title, children, confirmLabel, cancelLabel] = QUESTIONS[question];
  return {
    title: t(`practice.session.${title}`),
    children: t(`practice.session.${children}`),
    confirmLabel: t(`practice.session.${confirmLabel}`),
    cancelLabel: t(`practice.session.${cancelLabel}`),
  };
}

export function EndDialog({ onClose }: { onClose(): void }) {
  const run = useRun();
  // Takes the focus when the dialog has opened, so that Enter keeps the practice going.
  const keepOn = useRef<HTMLButtonElement>(null);
  // The microphone is still on, and the buttons must not change places under the pointer.
  const [isEmpty] = useState(() => hasAnsweredNothing(run.get()));
  if (!isEmpty) {
    return (
      <ConfirmDialog
        open
        {...textsOf('end')}
        onConfirm={() => endAndGoOn(run)}
        onCancel={onClose}
      />
    );
  }

  // The labels are taken out because this footer is built by hand, with keeping on as the primary
  // button and ending as the plain one.
  const { confirmLabel, cancelLabel, ...texts } = textsOf('nothingAnswered');
  return (
    <Dialog
      open
      {...texts}
      width={420}
      onClose={onClose}
      afterOpenChange={() => keepOn.current?.focus()}
      footer={
        <>
          <Button onClick={() => endAndGoOn(run, 'zero-end-confirm')}>{confirmLabel}</Button>
          <Button ref={keepOn} type="primary" onClick={onClose}>
            {cancelLabel}
          </Button>
        </>
      }
    />
  );
}

/** A practice can't go on without its page, so whoever leaves is asked first. */
export function LeaveGuard() {
  const run = useRun();
  // After a confirmed end the flow is over but its phase may not be "ended" yet. The dialog then
  // stays and shows that it is busy.
  const closing = useRunState(({ flow }) => isOver(flow));
  const isEmpty = useRunState(hasAnsweredNothing);
  const showsOther = useRunState(({ unsaved, outcome }) => Boolean(unsaved || outcome));
  // Asked at the moment of navigation, so it reads the run as it is then. A change of query or
  // hash alone passes, and so does leaving while loading, after the end, or when somebody else has
  // signed in.
  const blocker = useBlocker(
    ({ currentLocation: from, nextLocation: to }) =>
      from.pathname !== to.pathname && run.isHere() && needsPage(run),
  );
  const isBlocked = blocker.state === 'blocked';
  useEffect(() => {
    // Keeps proceed and reset within reach of code outside this component, and clears them once
    // nothing is blocked. The wish stays even while another dialog hides this one.
    run.wish = blocker.state === 'blocked' ? blocker : undefined;
  }, [run, blocker]);

  if (!isBlocked || showsOther) return null;
  return (
    <ConfirmDialog
      open
      {...textsOf(isEmpty ? 'nothingAnswered' : 'leave')}
      busy={closing}
      onConfirm={() => endAndGoOn(run, 'leave')}
      onCancel={blocker.reset}
    />
  );
}

/** An end that was asked for waits here, for what was promised to be saved would be lost. */
export function UnsavedAnswerDialog() {
  const unsaved = useRunState((state) => state.unsaved);
  if (!unsaved) return null;
  // The end waits for decide, so both forms lead to it. When a retry is possible it has the focus;
  // otherwise the single button gives up, which lets the end go on.
  const { mayRetry, decide } = unsaved;
  return (
    <Dialog
      open
      title={t('practice.session.unsavedTitle')}
      width={420}
      footer={
        mayRetry ? (
          <>
            <Button onClick={() => decide('give up')}>{t('practice.session.endAnyway')}</Button>
            <Button type="primary" autoFocus onClick={() => decide('again')}>
              {t('interview.config.retry')}
            </Button>
          </>
        ) : (
          <Button type="primary" autoFocus onClick={() => decide('give up')}>
            {t('practice.session.gotIt')}
          </Button>
        )
      }
    >
      {t(mayRetry ? 'practice.session.unsavedContent' : 'practice.session.refusedContent')}
    </Dialog>
  );
}

/**
 * The only button leads to the start page, and the text depends on the class of the device that
 * took over.
 */
export function TakenOverDialog({ by }: { by: DeviceClass }) {
  const navigate = useNavigate();
  return (
    <Dialog
      open
      uninvited
      width={420}
      title={t('practice.session.takenOverTitle')}
      footer={
        <Button type="primary" onClick={() => navigate('/')}>
          {t('practice.session.gotIt')}
        </Button>
      }
    >
      {t(`practice.session.${takenOverCopySuffix(by)}`)}
    </Dialog>
  );
}
