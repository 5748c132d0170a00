/*
 * Finds out how far the user and the computer are set up, for the gate as well as the page. gather
 * asks all sources at once, puts a time limit on the server's answers, and builds the facts in one
 * go when the last has answered or run out of time. The hook stores the result. A later refresh
 * renews micStatus alone, so the facts keep describing the moment they were gathered.
 */
import { useCallback, useEffect, useState } from 'react';
import {
  INTERVIEW_PROBE_TIMEOUT_MS,
  SETUP_PROBE_TIMEOUT_MS,
  type SetupFacts,
  setupFacts,
} from '#shared/guides/setup';
import { readRecentSessions } from '#shared/home/recent';
import { probeKnowledge } from '#shared/knowledge/probe';
import type { PermissionStatus } from '#shared/permissions/permission';
import { ifInTime } from '#shared/time/clock';
import { api } from '../../frame/api/api';
import { tryCore } from '../../frame/bridge';
import { useLatest } from '../../frame/hooks/use-latest';
import { pageClock } from '../../frame/time/page-clock';
import { lastReadResumes, readResumes } from '../../resumes/index';
import { type GuideEnv, isAudioOk, useGuideEnv } from '../guide-env';

interface Findings {
  /** None until everything has answered, or has had its time. */
  facts?: SetupFacts;
  /** Without the server's list, "no résumé" is only a guess. */
  resumesArrived: boolean;
  micStatus: PermissionStatus;
}

export async function readPermissionStatus(
  kind: 'microphone' | 'screen',
): Promise<PermissionStatus> {
  // A call to the core that yields nothing counts as unknown, not as denied.
  return (await tryCore('permission:check', kind))?.status ?? 'unknown';
}

/** How far the signed-in user and this computer are set up. */
export function useOnboardingFacts() {
  const env = useGuideEnv();
  const latest = useLatest(env);
  const [findings, setFindings] = useState<Findings>({
    resumesArrived: false,
    micStatus: 'unknown',
  });

  useEffect(() => {
    if (!env.userId) return;
    let isWanted = true;
    // Takes the getter instead of env, so a new env doesn't start the probes again. An answer that
    // comes after a change of user or after unmounting is dropped.
    void gather(latest).then((found) => isWanted && setFindings(found));
    return () => {
      isWanted = false;
    };
  }, [env.userId, latest]);

  // Keeps its identity between renders because the polling effect of useMicrophoneStep depends on
  // it; a new function each time would restart the interval.
  const refreshPermissions = useCallback(async (): Promise<void> => {
    const micStatus = await readPermissionStatus('microphone');
    setFindings((before) => ({ ...before, micStatus }));
  }, []);

  return { ...findings, refreshPermissions };
}

async function gather(env: () => GuideEnv): Promise<Findings> {
  // The answers are matched by position, so this list and the calls below must keep the same
  // order. A résumé read that runs late leaves undefined, which the default turns into false.
  const [micStatus, screenStatus, knowledge, interviews, resumesArrived = false] =
    await Promise.all([
      readPermissionStatus('microphone'),
      readPermissionStatus('screen'),
      ifInTime(pageClock, SETUP_PROBE_TIMEOUT_MS, probeKnowledge(api.getKnowledgeCapabilities())),
      ifInTime(
        pageClock,
        INTERVIEW_PROBE_TIMEOUT_MS,
        api.getInterviews(1, 1).then(readRecentSessions),
      ),
      ifInTime(
        pageClock,
        SETUP_PROBE_TIMEOUT_MS,
        readResumes().then(() => true),
      ),
    ]);
  // env is called only after the waiting, so the platform and the sound mark are current. A
  // missing interview count stays undefined, which keeps it apart from a real 0.
  const facts = setupFacts({
    platform: env().platform,
    micStatus,
    screenStatus,
    audioOk: isAudioOk(env()),
    resumeCount: lastReadResumes().length,
    interviewCount: interviews?.total,
    knowledge: knowledge ?? { kind: 'unknown' },
  });
  return { facts, resumesArrived, micStatus };
}
