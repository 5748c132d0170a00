/*
 * Lists what is still missing before an interview can start, knowledge can be taken in or a fact
 * can be saved. Each exported function builds an array with one place per requirement, holding
 * either a key or a value that isn't a string, and `thoseThatHold` keeps the keys. The place in
 * the array thus decides the order in which reasons appear, and an empty result means that nothing
 * is in the way.
 */
import {
  KNOWLEDGE_FILE_MAX_BYTES,
  KNOWLEDGE_FILE_NAME,
  KNOWLEDGE_QA_MAX,
} from '#shared/knowledge/checks';
import { anyResumeParsing, isParsedResume, type Resume } from '#shared/resumes/resume';
import { calendarDate } from '#shared/time/timestamp';
import type { PreflightCheck } from './preflight-checks';

/** What keeps the main button of a form disabled, in the order in which people are told. */

type ResumeStates = readonly Pick<Resume, 'parseStatus'>[];

export interface InterviewStartFacts {
  resumeId: string;
  resumes: ResumeStates;
  position: string;
  round: string;
  checks: readonly Pick<PreflightCheck, 'status'>[];
}

export interface KnowledgeIntakeFacts {
  kind: 'BASE' | 'QA' | 'FILE';
  name: string;
  question: string;
  answer: string;
  file: { name: string; size: number } | null | undefined;
  consent: boolean;
}

export interface KnowledgeFactFacts {
  project: string;
  role: string;
  startedOn: string;
  endedOn: string;
  ongoing: boolean;
  /** The fact is to be linked to a résumé. */
  binding: boolean;
  resumeId: string;
  projectId: string;
  projectsAvailable: boolean;
  confirmed: boolean;
}

/**
 * Derived from the function, so a new key there widens this union by itself.
 */
export type InterviewStartBlocker = ReturnType<typeof interviewStartBlockers>[number];

/**
 * Gives at most one reason. A chosen id settles it without a look at whether the list contains it.
 */
function resumeBlocker(resumeId: string, resumes: ResumeStates) {
  if (resumeId) return undefined;
  if (resumes.some(isParsedResume)) return 'pickResume';
  // Reached when no résumé is parsed: waiting helps if one is still in the works, otherwise
  // another is needed.
  return anyResumeParsing(resumes) ? 'resumeParsing' : 'noResume';
}

export function interviewStartBlockers(facts: InterviewStartFacts) {
  // A failure outranks a check that is still running. `slow` and `pass` block nothing, and neither
  // does an empty list.
  const states = facts.checks.map(({ status }) => status);
  return thoseThatHold([
    resumeBlocker(facts.resumeId, facts.resumes),
    isBlank(facts.position) && 'position',
    isBlank(facts.round) && 'round',
    states.includes('fail') ? 'checkFailed' : states.includes('checking') && 'checking',
  ]);
}

export function knowledgeIntakeBlockers(facts: KnowledgeIntakeFacts) {
  const { kind, question, answer, file } = facts;
  // Returns before consent is looked at, since a base needs just a name.
  if (kind === 'BASE') return thoseThatHold([isBlank(facts.name) && 'name']);
  const consent = !facts.consent && 'consent';
  if (kind === 'QA') {
    return thoseThatHold([
      isBlank(question) && 'question',
      isBlank(answer) && 'answer',
      question.length + answer.length > KNOWLEDGE_QA_MAX && 'qaTooLong',
      consent,
    ]);
  }
  // The checks below read the file's name and size, so a missing file ends here with its own
  // reason.
  if (!file) return thoseThatHold(['file', consent]);
  return thoseThatHold([
    !KNOWLEDGE_FILE_NAME.test(file.name) && 'fileType',
    file.size <= 0 && 'fileEmpty',
    file.size > KNOWLEDGE_FILE_MAX_BYTES && 'fileTooBig',
    consent,
  ]);
}

export function knowledgeFactBlockers(facts: KnowledgeFactFacts) {
  const { startedOn, endedOn } = facts;
  // Compared as text, which agrees with the calendar for dates written like 2024-01-01. An end on
  // the day of the start is accepted.
  const endsTooEarly = calendarDate(startedOn) && endedOn < startedOn;
  // Matters once a résumé is chosen for the link; where no projects are available, none is
  // demanded.
  const lacksProject = facts.projectsAvailable && !facts.projectId;
  return thoseThatHold([
    isBlank(facts.project) && 'project',
    isBlank(facts.role) && 'role',
    !calendarDate(startedOn) && 'startDate',
    !facts.ongoing && (calendarDate(endedOn) ? endsTooEarly && 'endBeforeStart' : 'endDate'),
    facts.binding && (facts.resumeId ? lacksProject && 'bindProject' : 'bindResume'),
    !facts.confirmed && 'confirm',
  ]);
}

/**
 * Keeps the order of the candidates. The `typeof` test also narrows the type, so the result is
 * `Key[]` without a cast.
 */
function thoseThatHold<Key extends string>(candidates: (Key | false | undefined)[]): Key[] {
  return candidates.filter((candidate) => typeof candidate === 'string');
}

/**
 * Spaces alone count as nothing entered.
 */
function isBlank(text: string): boolean {
  return text.trim() === '';
}
