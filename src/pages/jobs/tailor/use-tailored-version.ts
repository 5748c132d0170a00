import { App } from 'antd';
import { useEffect, useState } from 'react';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobTargetDetail } from '#shared/jobs/job-target';
import {
  beginReview,
  type ReviewEvent,
  reviewAfter,
  type TailorReview,
} from '#shared/jobs/tailor-review';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { useLatest } from '../../frame/hooks/use-latest';

/** Which of a job's tailored résumés is in hand: the one chosen or made here, else the newest. */
export function useTailoredVersion(job: JobTargetDetail, onChanged: () => void) {
  const { message } = App.useApp();
  const scope = useAsyncViewScope(`tailor ${job.id}`);
  const latestScope = useLatest(scope);
  const [chosenId, setChosenId] = useState<string>();
  const [loaded, setLoaded] = useState<TailorReview>();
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

  async function generate(baseResumeId: string): Promise<void> {
    // Asked when the reply is there: it takes long, and a new token meanwhile doesn't make it stale.
    const isShown = (): boolean => latestScope().capture()();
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
    dispatch: (event: ReviewEvent) => setLoaded((now) => now && reviewAfter(now, event)),

    /** What isn't saved of the version in hand is lost. */
    choose(versionId: string): void {
      setChosenId(versionId);
      setLoaded(undefined);
      setFailedId(undefined);
    },
  };
}
