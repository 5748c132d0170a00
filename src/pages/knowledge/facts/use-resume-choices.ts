/*
 * Reads the résumés while they are wanted and the projects whenever a résumé is chosen, each in a
 * reading of its own. The caller gets one loading flag and one error for both, with the résumés'
 * error first.
 */
import { useEffect, useEffectEvent } from 'react';
import * as v from 'valibot';
import { readReply } from '#shared/knowledge/checks';
import { type ResumeProjects, resumeIdentifier } from '#shared/knowledge/facts';
import type { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import { api } from '../../frame/api/api';
import { useReading } from '../management/use-reading';

const LABEL_MAX = 200;

/**
 * The reply is checked against this shape before it becomes options, so a malformed entry doesn't
 * reach the select.
 */
const resumeList = v.array(v.object({ id: resumeIdentifier, fileName: v.string() }));

export type ResumeChoices = ReturnType<typeof useResumeChoices>;

/** What a fact can be tied to: the résumés while `isWanted`, and the projects of the chosen one. */
export function useResumeChoices(
  client: KnowledgeManagementClient,
  isWanted: boolean,
  resumeId: string,
) {
  const resumes = useReading<{ value: string; label: string }[]>('knowledge-fact-resumes');
  const projects = useReading<ResumeProjects>('knowledge-fact-projects');

  const reload = (): void => void resumes.read(readResumes);
  // An effect event, so only a change of `isWanted` starts a read, not a new identity of
  // `resumes`.
  const followWish = useEffectEvent((isWanted: boolean) => (isWanted ? reload() : resumes.show()));
  useEffect(() => followWish(isWanted), [isWanted]);

  const followChoice = useEffectEvent((resumeId: string) => {
    // Comes before the read, so that the projects of the previous résumé aren't offered under the
    // new one. An empty id stops here.
    projects.show();
    if (resumeId) void projects.read(() => client.getResumeProjects(resumeId));
  });
  useEffect(() => followChoice(resumeId), [resumeId]);

  return {
    resumes: resumes.value,
    offer: projects.value,
    loading: resumes.loading || projects.loading,
    error: resumes.error || projects.error,
    reload,
  };
}

async function readResumes() {
  const resumes = readReply(resumeList, await api.getResumes());
  return resumes.map(({ id, fileName }) => ({ value: id, label: fileName.slice(0, LABEL_MAX) }));
}
