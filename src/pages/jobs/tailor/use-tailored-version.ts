import { App } from 'antd';
import { useEffect, useState } from 'react';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobTargetDetail } from '#shared/jobs/job-target';
import {
  beginReview,
  holdsWork,
  type ReviewEvent,
  reviewAfter,
  type TailorReview,
} from '#shared/jobs/tailor-review';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { askBeforeQuit } from '../../frame/before-quit';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';

interface Unfinished {
  review: TailorReview;
  /** Ends the question that quitting asks. */
  end: () => void;
}

/** By job, what isn't saved. Escape or a click beside it closes the drawer, and must cost no work. */
const unfinished = new Map<string, Unfinished>();

function keepUnfinished(jobId: string, review: TailorReview | undefined): void {
  if (review && holdsWork(review)) {
    const { end } = unfinished.get(jobId) ?? { end: askBeforeQuit() };
    unfinished.set(jobId, { review, end });
  } else {
    dropUnfinished(jobId);
  }
}

export function dropUnfinished(jobId: string): void {
  unfinished.get(jobId)?.end();
  unfinished.delete(jobId);
}

/** None once its version has been deleted or made final. */
function leftUnfinished({ id, tailored }: JobTargetDetail): TailorReview | undefined {
  const review = unfinished.get(id)?.review;
  const listed = tailored.find((one) => one.id === review?.version.id);
  return listed?.finalized === Boolean(review?.version.tailor.finalizedAt) ? review : undefined;
}

/** Which of a job's tailored résumés is in hand: the one chosen, made or worked on, else the newest. */
export function useTailoredVersion(job: JobTargetDetail, onChanged: () => void) {
  const { message } = App.useApp();
  const scope = useAsyncViewScope(`tailor ${job.id}`);
  const [loaded, setLoaded] = useState(() => leftUnfinished(job));
  const [chosenId, setChosenId] = useState(loaded?.version.id);
  const [failedId, setFailedId] = useState<string>();
  const [generating, setGenerating] = useState(false);

  const [newest] = job.tailored.toSorted((a, b) => b.createdAt.localeCompare(a.createdAt));
  const selectedId = chosenId ?? newest?.id;
  const review = loaded?.version.id === selectedId ? loaded : undefined;
  const loadFailed = selectedId !== undefined && failedId === selectedId;
  const missingId = review || loadFailed ? undefined : selectedId;

  useEffect(() => {
    const isWanted = scope.begin('version');
    if (missingId === undefined) return;
    api.getTailoredResume(missingId).then(
      (version) => isWanted() && setLoaded(beginReview(version)),
      () => isWanted() && setFailedId(missingId),
    );
  }, [scope, missingId]);

  useEffect(() => keepUnfinished(job.id, loaded), [job.id, loaded]);

  async function generate(baseResumeId: string): Promise<void> {
    const isShown = scope.capture();
    setGenerating(true);
    try {
      const version = await api.tailorJobTarget(job.id, baseResumeId, crypto.randomUUID());
      if (isShown()) {
        setLoaded(beginReview(version));
        setChosenId(version.id);
        message.success(t('jobs.tailor.generated'));
      }
    } catch (error) {
      if (isShown()) message.error(jobTargetErrorText(error));
    }
    setGenerating(false);
    // Also after a failure: the server may have finished what we gave up waiting for.
    onChanged();
    notifyJobTargetsChanged();
  }

  return {
    selectedId,
    review,
    loadFailed,
    generating,
    generate,
    retry: () => setFailedId(undefined),

    dispatch(event: ReviewEvent): void {
      // A newer version that a reload brings doesn't take the place of one that is being worked on.
      setChosenId((chosen) => chosen ?? selectedId);
      setLoaded((now) => now && reviewAfter(now, event));
      // A reply may come when the drawer has closed.
      const left = unfinished.get(job.id)?.review;
      if (left) keepUnfinished(job.id, reviewAfter(left, event));
    },

    /** What isn't saved of the version in hand is lost. */
    choose(versionId: string): void {
      setChosenId(versionId);
      setLoaded(undefined);
      setFailedId(undefined);
    },
  };
}
