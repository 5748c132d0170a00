import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { useEffect, useMemo, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { GUIDE_IDS } from '#shared/guides/registry';
import { firstPracticePrefill } from '#shared/home/checklist';
import { type RecentSessions, readRecentSessions } from '#shared/home/recent';
import { loadLastConfig } from '#shared/launch/last-config';
import { api } from '../frame/api/api';
import { useJobTargetCapabilities } from '../frame/hooks/use-job-target-capabilities';
import { useNow } from '../frame/hooks/use-now';
import { pageClock } from '../frame/time/page-clock';
import { isAudioOk, useGuideEnv } from '../guides/index';
import { useResumeParsePolling, useResumes } from '../resumes/index';
import { useJobSchedules } from '../schedule/index';
import { homeModel, type Load } from './home-model';

const RECENT_COUNT = 5;
const REFRESH_MS = 30_000;
/** So long the first card waits to be the right one. A slow server mustn't keep anybody from starting. */
const SETTLE_LIMIT_MS = 1500;
const NO_SESSIONS: RecentSessions = { sessions: [], total: 0 };

export type Home = ReturnType<typeof useHome>;

/** All that home shows, read anew with every visit: an interview may have ended since the last. */
export function useHome() {
  const navigate = useNavigate();
  const guides = useGuideEnv();
  const resumeList = useResumes();
  useResumeParsePolling();
  const recent = useHomeRead('recent', () =>
    api.getInterviews(1, RECENT_COUNT, 'ALL').then(readRecentSessions),
  );
  const live = useHomeRead('live', () => api.getInterviews(1, 1, 'LIVE').then(readRecentSessions));
  const offer = useJobTargetCapabilities();
  const rounds = useJobSchedules(offer.scheduleVisible);

  const model = homeModel({
    recentLoad: loadOf(recent),
    recent: recent.data ?? NO_SESSIONS,
    resumesLoad: loadOf(resumeList),
    resumes: resumeList.resumes,
    liveCount: live.data?.total,
    lastConfig: useMemo(() => loadLastConfig(localStorage, guides.userId ?? ''), [guides.userId]),
    scheduleVisible: offer.scheduleVisible,
    schedules: rounds.data?.schedules,
    audioOk: isAudioOk(guides),
    windowGuideSeen: guides.readRecord(GUIDE_IDS.floatingPreview).completedVersion !== undefined,
    nowMs: useNow(REFRESH_MS),
  });

  const hasAnswers = [recent, resumeList, live].every((read) => !read.isPending);
  // Whether there is a schedule at all is asked first.
  const scheduleFailed = offer.ready && (!offer.isKnown || rounds.failed);
  const knowsRounds = offer.isKnown && (!offer.scheduleVisible || rounds.data !== null);
  return {
    ...model,
    schedule: rounds.data,
    scheduleFailed,
    knowsRounds,
    jobsVisible: offer.visible,
    isSettled: useSettled(hasAnswers && (knowsRounds || scheduleFailed)),
    retryRecent: () => void recent.refetch(),
    retryResumes: () => void resumeList.refetch(),
    retrySchedule: offer.caps === null ? offer.refresh : rounds.reload,
    startPractice: () =>
      navigate('/practice?from=home', {
        state: { prefill: firstPracticePrefill(model.ownResumes) },
      }),
  };
}

function useHomeRead<Data>(name: string, read: () => Promise<Data>): UseQueryResult<Data> {
  return useQuery({ queryKey: ['account', 'home', name], queryFn: read, staleTime: 0 });
}

/** What the last visit has read stays until there is something newer. */
function loadOf({ data, isError, isFetching }: UseQueryResult): Load {
  if (data !== undefined) return 'ok';
  return isError && !isFetching ? 'failed' : 'loading';
}

/** True from when everything has come, or the time is up, and for good. */
function useSettled(hasAll: boolean): boolean {
  const [hasBeen, setHasBeen] = useState(false);
  useEffect(() => {
    const timer = pageClock.setTimeout(() => setHasBeen(true), hasAll ? 0 : SETTLE_LIMIT_MS);
    return () => pageClock.clearTimeout(timer);
  }, [hasAll]);
  return hasAll || hasBeen;
}
