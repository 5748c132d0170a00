/*
 * Turns a few facts about the user into the checklist of the home page and tells whether to show
 * it. The state of the résumés is first reduced to one word, which feeds the steps and the choice
 * of the active one. It also works out what a first practice starts with.
 */
import {
  anyResumeParsing,
  isParsedResume,
  positionFromResume,
  type Resume,
} from '#shared/resumes/resume';

/** Short enough to be tried on the spot. */
export const FIRST_PRACTICE_QUESTIONS = 3;

export type ResumeReadiness = 'ready' | 'parsing' | 'none';
export type ChecklistStepId = 'resume' | 'practice' | 'audio' | 'window';

export interface HomeChecklistFacts {
  resume: ResumeReadiness;
  practiced: boolean;
  audioOk: boolean;
  windowGuideSeen: boolean;
}

interface HomeChecklist {
  steps: { id: ChecklistStepId; done: boolean }[];
  doneCount: number;
  /** The other two steps can wait for a real interview. */
  active: 'resume' | 'practice' | null;
  allDone: boolean;
}

export function checklistResume(resumes: readonly Pick<Resume, 'parseStatus'>[]): ResumeReadiness {
  // One parsed résumé is enough, even while others are still being parsed.
  if (resumes.some(isParsedResume)) return 'ready';
  return anyResumeParsing(resumes) ? 'parsing' : 'none';
}

export function homeChecklist(facts: HomeChecklistFacts): HomeChecklist {
  const steps: HomeChecklist['steps'] = [
    { id: 'resume', done: facts.resume === 'ready' },
    { id: 'practice', done: facts.practiced },
    { id: 'audio', done: facts.audioOk },
    { id: 'window', done: facts.windowGuideSeen },
  ];
  const doneCount = steps.filter(({ done }) => done).length;
  const afterResume = facts.practiced ? null : 'practice';
  // A résumé that is still parsing isn't done, yet the practice already becomes active. `null`
  // doesn't mean that all is done: the audio or window step may still be open.
  const active = facts.resume === 'none' ? 'resume' : afterResume;
  return { steps, doneCount, active, allDone: doneCount === steps.length };
}

export function showHomeChecklist(facts: {
  ready: boolean;
  liveInterviewCount: number;
  hasSchedule: boolean;
  checklist: HomeChecklist;
}): boolean {
  return (
    facts.ready && facts.liveInterviewCount === 0 && !facts.hasSchedule && !facts.checklist.allDone
  );
}

/** What a first practice begins with. Among several résumés the user has to choose. */
export function firstPracticePrefill(ownResumes: readonly Resume[]) {
  // Only parsed résumés compete: one parsed beside one still parsing is prefilled, two parsed ones
  // are not.
  const [resume, another] = ownResumes.filter(isParsedResume);
  const prefill = { questionCount: FIRST_PRACTICE_QUESTIONS };
  if (!resume || another) return prefill;
  const position = positionFromResume(resume.parsedData);
  return { ...prefill, resumeId: resume.id, ...(position && { position }) };
}
