/*
 * Checks both ends of a failed launch: what error a failed creation turns into, and which text key
 * a failure is told with.
 */
import { expect, test } from 'vitest';
import { createFailure, startFailureKey } from '#shared/interview/start-failure';

test.each([
  [
    { status: 409, knowledge: true, closed: false },
    { message: 'INTERVIEW_CREATE_REJECTED', status: 409, creationPending: true },
  ],
  [
    { status: 409, knowledge: true, closed: true },
    { message: 'INTERVIEW_CREATE_REJECTED', status: 409 },
  ],
  [{ status: 502, knowledge: true, closed: false }, { message: 'INTERVIEW_CREATE_PENDING' }],
  [{ knowledge: false, closed: false }, { message: 'INTERVIEW_CREATE_UNCONFIRMED' }],
])('%o comes down to %o', (creation, expected) => {
  const failure = createFailure(creation);

  // An Error's message isn't enumerable, so the spread misses it and it is added by hand. The
  // fields from Object.assign do come along.
  expect({ ...failure, message: failure.message }).toEqual(expected);
});

// The two rows with INTERVIEW_ALREADY_ACTIVE pin the order of the checks: status 429 is looked at
// before that code.
test.each([
  [{ errorCode: 'INTERVIEW_DAILY_LIMIT', status: 429 }, 'interview.config.dailyLimit'],
  [{ errorCode: 'INTERVIEW_ALREADY_ACTIVE', status: 429 }, 'interview.config.limitFallback'],
  [{ errorCode: 'INTERVIEW_ALREADY_ACTIVE', status: 409 }, 'interview.config.activeElsewhere'],
  [{ message: 'KNOWLEDGE_NOT_READY:MODEL_NOT_READY' }, 'interview.config.knowledgeChanged'],
  [{ message: 'INTERVIEW_START_UNKNOWN' }, 'interview.config.launchAccount'],
  [{ message: '网络异常' }, null],
  [{}, 'interview.config.launchFailed'],
])('%o is told with %s', (failure, key) => {
  expect(startFailureKey(failure)).toBe(key);
});
