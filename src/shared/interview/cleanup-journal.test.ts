/*
 * Runs the cleanup journal and its recovery against a fake page storage. Each case records two
 * interviews, lets recovery send their ends through a stub, and compares what was sent with what
 * the journal still holds. A last test fills the storage and expects a write through either
 * journal to throw.
 */
import { expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import {
  interviewCleanupJournal,
  recoverInterviewCleanup,
} from '#shared/interview/cleanup-journal';
import { interviewCreationJournal } from '#shared/interview/creation-journal';

const FIRST = 'a4c1d0f2-7b3e-4f68-9d15-c20e8b6a7f94';
const SECOND = 'd7e2b9a0-1c54-4b86-8f3d-05a9c6e1b278';

test.each([
  { what: 'all ends arrive', sent: [FIRST, SECOND], left: [] },
  { what: 'the first is lost', isLost: true, sent: [FIRST], left: [FIRST, SECOND] },
  { what: 'the user changes after it', endsOfThisUser: 1, sent: [FIRST], left: [SECOND] },
])('when $what, those are left that nobody has confirmed', async (given) => {
  const { isLost = false, endsOfThisUser = 2, sent, left } = given;
  const journal = interviewCleanupJournal(new FakeStorage(), 'http://server/api/v1', 'u1');
  // The journal lowercases ids, so `sent` and `left` name this one in lower case.
  journal.add(FIRST.toUpperCase());
  journal.add(SECOND);
  const asked: string[] = [];

  // With `endsOfThisUser` at 1 the check passes while nothing was asked and fails after FIRST, so
  // SECOND is never sent and stays recorded.
  const outcome = await recoverInterviewCleanup(
    journal,
    () => asked.length < endsOfThisUser,
    async (interviewId) => {
      asked.push(interviewId);
      if (isLost) throw new Error('connection lost');
    },
  ).catch((error: Error) => error.message);

  expect([asked, journal.read()]).toEqual([sent, left]);
  expect(outcome).toBe(left.length > 0 ? 'INTERVIEW_CLEANUP_REQUIRED' : undefined);
});

test('in a full storage both journals of a launch fail with their own codes', () => {
  const storage = new FakeStorage();
  storage.isFull = true;
  const place = [storage, 'http://server/api/v1', 'u1'] as const;

  expect(() => interviewCleanupJournal(...place).add(FIRST)).toThrow('INTERVIEW_CLEANUP_REQUIRED');
  expect(() => interviewCreationJournal(...place).begin(FIRST)).toThrow(
    'INTERVIEW_CREATION_INVALID',
  );
});
