/*
 * Shows one job in a side drawer whose tabs cover its match, tailoring, preparation and record.
 * The outer component decides whether anything is mounted; the inner one loads the job by its id
 * and hands it to the head and the panels, along with the functions that change it. Closing takes
 * two steps: the parent is asked to clear openJob, and once the drawer has finished closing, its
 * content is unmounted and the focus goes to the job's card. The chosen tab is held above the
 * panels, so a button in one can lead to another.
 */
import { type ReactNode, useState } from 'react';
import type { JobTargetCapabilities } from '#shared/api/capabilities';
import { JOB_TYPE_TEXTS, type JobTarget, type JobTargetDetail } from '#shared/jobs/job-target';
import type { SchedulePanelIntent } from '#shared/schedule/intent';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { leaveFocusedField } from '../../frame/dom-events';
import { useOpening } from '../../frame/hooks/use-opening';
import { Drawer } from '../../frame/widgets/drawer';
import { EmptyView } from '../../frame/widgets/empty-view';
import { LoadErrorCard } from '../../frame/widgets/load-error-card';
import { PageLoadingView } from '../../frame/widgets/page-loading-view';
import { readResumesAnew } from '../../resumes/index';
import { JobRoundsList } from '../../schedule/index';
import { jobCardId } from '../board/job-board-card';
import { TailorPanel } from '../tailor/tailor-panel';
import { DeleteJobButton } from './delete-job-button';
import { JobHead } from './job-head';
import { JobMatchPanel } from './job-match-panel';
import { JobPrepPanel } from './job-prep-panel';
import { JobRecordPanel } from './job-record-panel';
import { useJob } from './use-job';
import './job-detail-drawer.css';

export type JobTab = 'match' | 'tailor' | 'prep' | 'record';

const JOB_DETAIL_TABS: readonly { key: JobTab; label: TextKey; needsAi?: true }[] = [
  { key: 'match', label: 'jobs.detail.tabMatch', needsAi: true },
  { key: 'tailor', label: 'jobs.detail.tabTailor', needsAi: true },
  { key: 'prep', label: 'jobs.detail.tabPrep' },
  { key: 'record', label: 'jobs.detail.tabRecord' },
];

export interface OpenJob {
  jobId: string;
  /** The one that it opens at. */
  tab: JobTab;
  /** The résumé that it is to be tailored from, unless another one is chosen there. */
  baseId?: string | undefined;
}

interface DrawerVerbs {
  onClose: () => void;
  onChanged: () => void;
  /** Leaves for the schedule, which shows a round or adds one. */
  onAskSchedule: (wish: SchedulePanelIntent) => void;
}

interface JobDetailDrawerProps extends DrawerVerbs {
  /** None closes the drawer. */
  openJob: OpenJob | null;
  /**
   * Null still shows the AI tabs, since an explicit visible: false is what hides them, but it
   * leaves out the scheduled rounds and blocks a new match analysis.
   */
  caps: JobTargetCapabilities | null;
}

/** One job. Its tabs stay alive behind each other, so a look at one costs no work in another. */
export function JobDetailDrawer({ openJob, ...rest }: JobDetailDrawerProps) {
  const { subject, key } = useOpening(openJob);
  // Key of the opening that has finished closing. An opening with another key does not equal it,
  // so the drawer can show again without a reset.
  const [goneKey, setGoneKey] = useState<number>();
  if (!subject || key === goneKey) return null;

  function leave(jobId: string): void {
    setGoneKey(key);
    // A job with a new status has a new card, of which the drawer's own way back knows nothing.
    document.getElementById(jobCardId(jobId))?.focus({ preventScroll: true });
  }

  // The subject is rendered even while openJob is null, with open false, so the drawer can finish
  // closing with its content in place. A new key remounts OpenedJob, which drops the tab chosen in
  // the previous opening.
  return (
    <OpenedJob
      key={key}
      {...subject}
      {...rest}
      open={openJob !== null}
      onGone={() => leave(subject.jobId)}
    />
  );
}

interface OpenedJobProps extends OpenJob, Omit<JobDetailDrawerProps, 'openJob'> {
  open: boolean;
  onGone: () => void;
}

function OpenedJob(props: OpenedJobProps) {
  const { jobId, baseId, caps, open, onClose, onChanged, onAskSchedule, onGone } = props;
  const { job, failed, isDeleted, retry, changed, update } = useJob(jobId, onChanged);
  const [wantedTab, setTab] = useState(props.tab);
  const tabs = JOB_DETAIL_TABS.filter(({ needsAi }) => !needsAi || caps?.visible !== false);
  // The wish is kept even if its tab is hidden: with 'match' wanted and caps.visible false, the
  // record tab shows, and 'match' returns once it is allowed. 'record' is a sure fallback because
  // it has no needsAi.
  const current = tabs.some(({ key }) => key === wantedTab) ? wantedTab : 'record';

  /** A tailored résumé is one of the library's too, where the other tabs look for it. */
  function tailored(finalId?: string): void {
    void readResumesAnew();
    // Without a finalId the job keeps the default résumé it has. The updater works on the job
    // handed to it, not on one captured at render.
    void changed((job) => ({ ...job, defaultResumeId: finalId ?? job.defaultResumeId }));
  }

  const rounds = caps?.schedule?.visible && (
    <JobRoundsList
      jobTargetId={jobId}
      onOpen={(openScheduleId) => onAskSchedule({ openScheduleId })}
      onAddRound={(newRound) => onAskSchedule({ newRound })}
    />
  );

  function close(): void {
    // Comes before onClose, while the panels and their fields are still mounted.
    leaveFocusedField();
    onClose();
  }

  // Builds an element for each tab, hidden ones included; those that the filtered list leaves out
  // are not mounted. 'match' and 'tailor' share the same flag, so the way from one to the other
  // does not end at a hidden tab.
  function panelsOf(job: JobTargetDetail): Record<JobTab, ReactNode> {
    return {
      match: (
        <JobMatchPanel
          job={job}
          caps={caps}
          onChanged={changed}
          onTailor={() => setTab('tailor')}
        />
      ),
      tailor: (
        <TailorPanel
          job={job}
          caps={caps}
          proposedBaseId={baseId}
          onChanged={tailored}
          onGoPrep={() => setTab('prep')}
        />
      ),
      prep: <JobPrepPanel job={job} />,
      record: (
        <JobRecordPanel job={job} update={update} rounds={rounds}>
          <DeleteJobButton jobId={jobId} onDeleted={onClose} />
        </JobRecordPanel>
      ),
    };
  }

  const frame = {
    open,
    width: 600,
    onClose: close,
    // Fires at the end of both transitions; only a finished close may call onGone, which unmounts
    // this component.
    afterOpenChange: (isOpen: boolean) => isOpen || onGone(),
  };
  // A job at hand is shown whatever the flags say. Without one, a deleted job that also counts as
  // failed gets the "gone" text alone, with no retry card.
  if (!job) {
    return (
      <Drawer {...frame} title={t('jobs.position')}>
        {isDeleted && <EmptyView text={t('jobs.gone')} />}
        {failed && !isDeleted && (
          <LoadErrorCard title={t('jobs.loadFailed')} onRetry={() => void retry()} />
        )}
        {!failed && <PageLoadingView label={t('jobs.loading')} />}
      </Drawer>
    );
  }
  const panels = panelsOf(job);
  const items = tabs.map(({ key, label }) => ({ key, label: t(label), children: panels[key] }));
  return (
    <Drawer
      {...frame}
      className="qv-job-drawer"
      eyebrow={aboutLine(job)}
      title={<span title={job.position}>{job.position}</span>}
      head={<JobHead job={job} update={update} />}
      tabs={{ items, current, onChange: setTab }}
    />
  );
}

function aboutLine({ company, city, jobType }: JobTarget): string {
  return joinPresent([company, city, jobType === 'UNKNOWN' ? '' : t(JOB_TYPE_TEXTS[jobType])]);
}
