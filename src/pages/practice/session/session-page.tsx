/*
 * Mounts one practice session from the id in the address and draws it. The route obtains the user
 * id, the page creates a single run and starts it in an effect, and the screen below reads that
 * run from context. The run's outcome decides what is drawn: an error or an idle end replaces the
 * whole screen, while a takeover puts a dialog over it. Button clicks and input on the live screen
 * are passed to the run as activity.
 */
import { type MouseEvent, useEffect, useState } from 'react';
import { useNavigate, useParams } from 'react-router-dom';
import { at } from '#shared/api/call';
import { isWithin } from '../../frame/dom-events';
import { useLatest } from '../../frame/hooks/use-latest';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { pageClock, stopwatchMs } from '../../frame/time/page-clock';
import { useIsAsked } from '../../frame/widgets/dialog';
import { Page } from '../../frame/widgets/page';
import { markActivity } from './activity';
import { holdAnswer } from './hearing';
import { keepScreenOn } from './keep-screen-on';
import { createRun, isUnderWay, RunContext, useRun, useRunState } from './run';
import { AnswerPanel } from './screen/answer-panel';
import { LeaveGuard, TakenOverDialog, UnsavedAnswerDialog } from './screen/end-dialogs';
import { ErrorScreen, IdleEndedScreen } from './screen/end-screens';
import { SessionHeader } from './screen/header';
import { InterviewerCard } from './screen/interviewer-card';
import { ProgressStrip, QuestionList } from './screen/progress';
import { startRun } from './start';
import './screen/session.css';

export function PracticeSessionRoute() {
  const { id = '' } = useParams();
  return (
    <PerSignIn subject={id}>
      {(userId) => <PracticeSessionPage sessionId={id} userId={userId} />}
    </PerSignIn>
  );
}

function PracticeSessionPage({ sessionId, userId }: { sessionId: string; userId: string }) {
  const navigate = useLatest(useNavigate());
  // The initialiser runs once per mount, so the effects and the context all hold the same run. A
  // changed prop alone doesn't make a new one.
  const [run] = useState(() =>
    createRun({
      sessionId,
      userId,
      clock: pageClock,
      stopwatchMs,
      // The run outlives the render that made it, so navigate is fetched at the moment the report
      // is shown.
      showReport: (how) => void navigate()(at`/practice/report/${sessionId}`, how),
    }),
  );
  useEffect(() => startRun(run), [run]);
  const isAsked = useIsAsked();
  useEffect(() => (isAsked ? holdAnswer(run) : undefined), [run, isAsked]);
  return (
    <RunContext value={run}>
      <SessionScreen />
    </RunContext>
  );
}

function SessionScreen() {
  const run = useRun();
  const isGoingOn = useRunState(isUnderWay);
  useEffect(() => (isGoingOn ? keepScreenOn() : undefined), [isGoingOn]);
  const outcome = useRunState((state) => state.outcome);
  // Both returns stand below the hooks, which have to run in the same order on every render.
  if (outcome?.kind === 'error') return <ErrorScreen error={outcome.error} />;
  if (outcome?.kind === 'idle-ended') return <IdleEndedScreen answered={outcome.answered} />;

  /** Most buttons make room for another one, and the second half of a double click isn't meant for that. */
  function dropSecondClick(event: MouseEvent): void {
    // The detail of a click counts quick repeats: 1 for the first, 2 for the second. Stopped while
    // still being captured, the second reaches neither the button's handler nor noteClick.
    if (event.detail > 1 && isWithin(event.target, 'button')) event.stopPropagation();
  }
  function noteClick({ target }: MouseEvent): void {
    if (isWithin(target, 'button')) markActivity(run);
  }
  return (
    <Page
      fill
      width={1200}
      className="qv-session"
      onClickCapture={dropSecondClick}
      onClick={noteClick}
      onInput={() => markActivity(run)}
    >
      <SessionHeader />
      <ProgressStrip />
      <div className="qv-session-body">
        <div className="qv-session-talk">
          <InterviewerCard />
          <AnswerPanel />
        </div>
        <QuestionList />
      </div>
      <LeaveGuard />
      <UnsavedAnswerDialog />
      {outcome?.kind === 'taken-over' && <TakenOverDialog by={outcome.byDeviceClass} />}
    </Page>
  );
}
