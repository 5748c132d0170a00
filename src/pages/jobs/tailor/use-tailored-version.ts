import { App } from 'antd';
import { useEffect, useState } from 'react';
import { Signal } from '#shared/base/signal';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobTargetDetail } from '#shared/jobs/job-target';
import { linesDirty } from '#shared/jobs/tailor';
import {
  beginReview,
  holdsWork,
  type ReviewEvent,
  reviewAfter,
  type TailorReview,
} from '#shared/jobs/tailor-review';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { type FormName, useKeptForm, useRecalledForm } from '../../frame/session/form-memory';
import { runningOn } from './use-version-work';

/** A reply belongs to the panel that is open, which may be another one than the one that has asked. */
const events = new Signal<ReviewEvent>('[tailoring] the panel failed:');

/** None once its version has been deleted. */
function leftFor(job: JobTargetDetail, review: TailorReview | undefined): TailorReview | undefined {
  return job.tailored.some(({ id }) => id === review?.version.id) ? review : undefined;
}

/** A save that runs may also bring back what was taken back since. */
function unsavedOf(review: TailorReview | undefined): TailorReview | undefined {
  if (!review || holdsWork(review)) return review;
  const sent = runningOn(review.version.id)?.review.lines;
  return sent && linesDirty(review.lines, sent) ? review : undefined;
}

/** Which of a job's tailored résumés is in hand: the one chosen, made or worked on, else the newest. */
export function useTailoredVersion(job: JobTargetDetail, onChanged: () => void) {
  const { message } = App.useApp();
  const scope = useAsyncViewScope(`tailor ${job.id}`);
  const name: FormName<TailorReview> = `tailoring ${job.id}`;
  const left = useRecalledForm(name)?.state;
  const [loaded, setLoaded] = useState(() => leftFor(job, left));
  // Escape or a click beside it closes the drawer, and must cost no work.
  const settle = useKeptForm(name, unsavedOf(loaded), {
    outlivesPage: true,
    holdsUnsaved: true,
    about: `job ${job.id} resume ${loaded?.version.id}`,
  });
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
    // While it is written to, what the server says of it may be old by the time it comes.
    const task = runningOn(missingId);
    if (task) return setLoaded(task.review);
    api.getTailoredResume(missingId).then(
      (version) => isWanted() && setLoaded(beginReview(version)),
      () => isWanted() && setFailedId(missingId),
    );
  }, [scope, missingId]);

  useEffect(() => events.on((event) => setLoaded((now) => now && reviewAfter(now, event))), []);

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
      events.raise(event);
      // A reply may come when the drawer has closed. What was left there goes with it, unless it still holds
      // work, or the reply is about another version.
      settle((kept) => {
        const left = kept && reviewAfter(kept, event);
        return left === kept || (left && holdsWork(left)) ? left : undefined;
      });
    },

    /** What isn't saved of the version in hand is lost. */
    choose(versionId: string): void {
      setChosenId(versionId);
      setLoaded(undefined);
      setFailedId(undefined);
    },
  };
}
