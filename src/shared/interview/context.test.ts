/*
 * Checks how a start request is read and then cut down to the context. Unusable text turns into an
 * empty string, while a wrong key, owner or protocol makes the whole request unreadable.
 */
import { expect, test } from 'vitest';
import { contextOf, readStartRequest } from './context';

const ID = '0b0f6f0e-5a53-4c0c-9d55-3f6d8f1c2a11';

test('a context holds what the form said and nothing of the login', () => {
  const start = readStartRequest({
    interviewId: ID,
    token: 'secret',
    knowledge: { protocolVersion: 1, ownerId: ID.toUpperCase() },
    position: ' 后端 ',
    company: null,
    positionTrack: 'new-grad-backend',
    seniority: 'Senior',
    deviceMode: 'a'.repeat(17),
  });

  // `new-grad-backend` has 16 characters, the most that a word may have. The 17 letters of
  // `deviceMode` and the capital in `Senior` fail the pattern and become empty.
  expect(start && contextOf(start)).toEqual({
    interviewId: ID,
    position: ' 后端 ',
    company: '',
    jd: '',
    round: '',
    answerDepth: '',
    answerTone: '',
    positionTrack: 'new-grad-backend',
    seniority: '',
    deviceMode: '',
  });
});

test.each([
  ['no record', 'start'],
  ['a launch key that is no UUID', { interviewId: ID, launchRequestKey: 'key' }],
  ['another protocol', { interviewId: ID, knowledge: { protocolVersion: 2, ownerId: ID } }],
  ['an owner that is no UUID', { interviewId: ID, knowledge: { protocolVersion: 1, ownerId: '' } }],
  ['knowledge without an interview', { knowledge: { protocolVersion: 1, ownerId: ID } }],
])('a start with %s is not read', (_what, sent) => {
  expect(readStartRequest(sent)).toBeUndefined();
});
