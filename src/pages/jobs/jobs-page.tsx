/*
 * Puts the board or the schedule on the page, with the dialog for a new job and the drawer for an
 * open one beside them. The page owns what these share: the filter, the open job, the purpose of
 * the dialog and the wish for the schedule. Other pages send their wishes as router state, which
 * is turned into the same local state once. Changes in the drawer come back up and cause the board
 * and the capabilities to be read again.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { Navigate, useLocation, useNavigate } from 'react-router-dom';
import { hasDescription, type JobTarget } from '#shared/jobs/job-target';
import { type JobsPageState, readJobsPageState } from '#shared/jobs/page-state';
import type { SchedulePanelIntent } from '#shared/schedule/intent';
import { t } from '#shared/text/i18n';
import { useJobTargetCapabilities } from '../frame/hooks/use-job-target-capabilities';
import { useRecalledForm } from '../frame/session/form-memory';
import { LoadErrorCard } from '../frame/widgets/load-error-card';
import { Page, PageHeader } from '../frame/widgets/page';
import { SchedulePanel } from '../schedule/index';
import { AddJobDialog } from './add/add-job-dialog';
import { NEW_JOB_FORM, type Purpose } from './add/use-add-job';
import { type BoardFilter, JobBoard } from './board/job-board';
import { JobsPageSkeleton } from './board/jobs-page-skeleton';
import { useBoardJobs } from './board/use-board-jobs';
import { JobDetailDrawer, type JobTab, type OpenJob } from './drawer/job-detail-drawer';
import { useJobsTab } from './use-jobs-tab';

export function JobsPage() {
  const { visible, boardVisible, scheduleVisible, caps, isKnown, ready, refresh } =
    useJobTargetCapabilities();
  const board = useBoardJobs(boardVisible);
  const newJob = useRecalledForm(NEW_JOB_FORM)?.state;
  // A new job recalled from form memory opens the dialog again. It counts at the first render
  // only, so closing the dialog later isn't undone.
  const [addingFor, setAddingFor] = useState<Purpose | null>(newJob?.purpose ?? null);
  const [openJob, setOpenJob] = useState<OpenJob | null>(null);
  /** It outlives a look at the schedule. */
  const [filter, setFilter] = useState<BoardFilter>({ query: '', showsEnded: false });
  const { showsSchedule, turnToSchedule, switcher } = useJobsTab(scheduleVisible);
  const [intent, setIntent] = useState<SchedulePanelIntent>();
  // Waits until the capabilities are known, so nobody is sent home while they still load.
  const isClosed = isKnown && !boardVisible;

  useArrival(!isClosed, ({ openJobId, openJobTab, addJobForResumeId, scheduleIntent }) => {
    // Has to come first, since it closes the drawer: with both wishes sent, the job set after it
    // stays open.
    if (scheduleIntent) askSchedule(scheduleIntent);
    if (openJobId) setOpenJob({ jobId: openJobId, tab: openJobTab ?? 'match' });
    if (addJobForResumeId) setAddingFor({ resumeId: addJobForResumeId });
  });

  function open(jobId: string, tab: JobTab = visible ? 'match' : 'record'): void {
    // What wasn't available may be by now.
    refresh();
    setOpenJob({ jobId, tab });
  }

  // The schedule would otherwise come up behind the open drawer.
  function askSchedule(wish: SchedulePanelIntent): void {
    setOpenJob(null);
    turnToSchedule();
    setIntent(wish);
  }

  // A job with a description opens at tailor if it was added for a résumé, and at match if from
  // the board. Without a description, or without the AI part, it opens at record.
  function showCreated(job: JobTarget): void {
    const baseId = addingFor === 'board' ? undefined : addingFor?.resumeId;
    const firstStep = baseId ? 'tailor' : 'match';
    const tab = visible && hasDescription(job) ? firstStep : 'record';
    setOpenJob({ jobId: job.id, tab, baseId });
    setAddingFor(null);
  }

  function readAnew(): void {
    void board.reload();
    refresh();
  }

  // Stands before the other checks, so whoever has no board goes home whether or not there are
  // capabilities to show.
  if (isClosed) return <Navigate to="/" replace />;
  if (!ready) return <JobsPageSkeleton />;
  // Ready but without capabilities: loading them has failed, and trying again asks for them anew.
  if (!caps) {
    return (
      <Page width={1200}>
        <PageHeader title={t('jobs.board.title')} />
        <LoadErrorCard title={t('jobs.loadFailed')} onRetry={refresh} />
      </Page>
    );
  }
  return (
    <>
      {showsSchedule ? (
        <SchedulePanel
          caps={caps?.schedule}
          switcher={switcher}
          intent={intent}
          onIntentDone={() => setIntent(undefined)}
          onOpenJob={open}
          onCapsRefresh={refresh}
        />
      ) : (
        <JobBoard
          board={board}
          filter={filter}
          onFilter={setFilter}
          offersAi={visible}
          switcher={switcher}
          onAdd={() => setAddingFor('board')}
          onOpen={open}
        />
      )}
      <AddJobDialog
        purpose={addingFor}
        manualOnly={!visible}
        onClose={() => setAddingFor(null)}
        onCreated={showCreated}
      />
      <JobDetailDrawer
        openJob={openJob}
        caps={caps}
        onClose={() => setOpenJob(null)}
        onChanged={readAnew}
        onAskSchedule={askSchedule}
      />
    </>
  );
}

/** Does once what another page has asked for: going back or reloading doesn't repeat it. */
function useArrival(staysHere: boolean, act: (wish: JobsPageState) => void): void {
  const { state, pathname } = useLocation();
  const navigate = useNavigate();
  // As an effect event it sees the latest act and pathname, though the effect doesn't depend on
  // them. Navigating without state empties the entry, so the effect finds nothing at its next run.
  const take = useEffectEvent((sent: unknown) => {
    act(readJobsPageState(sent));
    void navigate(pathname, { replace: true });
  });
  useEffect(() => {
    if (state && staysHere) take(state);
  }, [state, staysHere]);
}
