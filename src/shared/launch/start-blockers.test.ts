/*
 * Checks which reasons keep three forms from being submitted, and in which order they are listed.
 * Each table row changes a few fields of a base set of facts, and the whole list of blockers is
 * compared, so an extra reason or a different order fails as well.
 */
import { expect, test } from 'vitest';
import {
  type InterviewStartFacts,
  interviewStartBlockers,
  type KnowledgeFactFacts,
  type KnowledgeIntakeFacts,
  knowledgeFactBlockers,
  knowledgeIntakeBlockers,
} from './start-blockers';

const parsing = { parseStatus: 'PARSING' } as const;

// Shows the precedence too: one parsed résumé outweighs another that is still parsing, and a
// failed check hides one that is still running.
test.each<[Partial<InterviewStartFacts>, string[]]>([
  [{ resumes: [parsing], checks: [{ status: 'slow' }, { status: 'pass' }] }, []],
  [{ resumeId: '', resumes: [parsing, { parseStatus: 'COMPLETED' }] }, ['pickResume']],
  [{ resumeId: '', resumes: [{ parseStatus: 'PENDING' }] }, ['resumeParsing']],
  [{ resumeId: '', resumes: [{ parseStatus: 'FAILED' }] }, ['noResume']],
  [
    { position: '  ', round: ' ', checks: [{ status: 'checking' }] },
    ['position', 'round', 'checking'],
  ],
  [{ checks: [{ status: 'checking' }, { status: 'fail' }] }, ['checkFailed']],
])('an interview with %j waits for %j', (facts, blockers) => {
  // Nothing blocks these facts: a chosen id is enough even with an empty list of résumés.
  const ready = { resumeId: 'r', resumes: [], position: '前端', round: '一面', checks: [] };
  expect(interviewStartBlockers({ ...ready, ...facts })).toEqual(blockers);
});

// The limits are tried from both sides: 2500 + 2500 characters pass and 5001 don't, 10,485,760
// bytes pass and one more doesn't. Spaces count towards the length although they leave the answer
// blank.
test.each<[Partial<KnowledgeIntakeFacts>, string[]]>([
  [{ kind: 'BASE', name: '库', consent: false }, []],
  [{ kind: 'BASE' }, ['name']],
  [{ kind: 'QA', question: 'q'.repeat(2500), answer: 'a'.repeat(2500) }, []],
  [{ kind: 'QA', answer: ' '.repeat(5001) }, ['question', 'answer', 'qaTooLong']],
  [{ consent: false }, ['file', 'consent']],
  [{ file: { name: 'A.MD', size: 10_485_760 } }, []],
  [{ file: { name: 'a.pdf', size: 10_485_761 } }, ['fileTooBig']],
  [{ file: { name: 'a.markdown', size: 0 } }, ['fileType', 'fileEmpty']],
])('knowledge intake %# waits for what it lacks', (facts, blockers) => {
  // Lacks everything but consent, so a row has to supply what it wants accepted.
  const empty = { name: ' ', question: '', answer: '', file: null, consent: true };
  expect(knowledgeIntakeBlockers({ kind: 'FILE', ...empty, ...facts })).toEqual(blockers);
});

// A start of "2025-1-1" yields just `startDate`: without a valid start, the end isn't compared
// with it.
test.each<[Partial<KnowledgeFactFacts>, string[]]>([
  [{ project: ' ', role: '', confirmed: false }, ['project', 'role', 'confirm']],
  [{ endedOn: '2024-02-30' }, ['endDate']],
  [{ endedOn: '', ongoing: true }, []],
  [{ endedOn: '2023-12-31' }, ['endBeforeStart']],
  [{ startedOn: '2025-1-1' }, ['startDate']],
  [{ binding: true }, ['bindResume']],
  [{ binding: true, resumeId: 'r' }, ['bindProject']],
  [{ binding: true, resumeId: 'r', projectsAvailable: false }, []],
])('a fact with %j waits for %j', (facts, blockers) => {
  // 2024 is a leap year, so the 29th of February exists, while the 30th in a row above doesn't.
  const dates = { startedOn: '2024-01-01', endedOn: '2024-02-29', ongoing: false };
  const link = { binding: false, resumeId: '', projectId: '', projectsAvailable: true };
  const ready = { project: '结算台', role: '负责人', confirmed: true, ...dates, ...link };
  expect(knowledgeFactBlockers({ ...ready, ...facts })).toEqual(blockers);
});
