/*
 * Commits ends of a practice against a played server and compares what the journal promises with
 * what was sent and what stays on disk. `usual` sets the standing answer and `next` queues single
 * ones; `got.end` holds the request bodies and `onDisk()` the stored durations. Time moves with
 * `pass`, so the retry delays can be stepped through to the millisecond.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { OWNER, type Played, playServer, SESSION, success } from './testing/played-server';

const END = {
  intent: { interviewId: SESSION, nativeDurationSeconds: 90 },
  token: 't',
  ownerId: OWNER,
};
const SOMEBODY = '00000000-0000-4000-8000-000000000000';

// The last two rows look settled but aren't: a finished session with another `userId` doesn't
// confirm this end, and a 404 without the error code `PRACTICE_NOT_FOUND` may not come from the
// server itself.
test.for<[string, Played, 'settles' | 'waits for a login' | 'is tried again']>([
  ['the ended session', success({ id: SESSION, userId: OWNER, status: 'CANCELLED' }), 'settles'],
  ['"not found"', [404, { errorCode: 'PRACTICE_NOT_FOUND' }], 'settles'],
  ['"ended"', [409, { errorCode: 'PRACTICE_SESSION_ENDED' }], 'settles'],
  ['"taken over"', [409, { errorCode: 'INTERVIEW_TAKEN_OVER' }], 'settles'],
  ['a refused login', [401], 'waits for a login'],
  [
    'a session that still runs',
    success({ id: SESSION, userId: OWNER, status: 'IN_PROGRESS' }),
    'is tried again',
  ],
  [
    'somebody else’s session',
    success({ id: SESSION, userId: SOMEBODY, status: 'COMPLETED' }),
    'is tried again',
  ],
  ['a proxy’s 404', [404], 'is tried again'],
])('an end that is answered with %s', async ([, reply, fate]) => {
  const { openJournal, usual, got, onDisk, pass } = playServer();
  usual.end = reply;
  const ended = fate === 'settles';
  expect(await openJournal().commit(END)).toEqual({ durable: true, ended });
  await pass(5000);
  // The first retry is due after exactly 5000 ms and the next 30 seconds later, so a transient
  // answer gives two requests here.
  expect([got.end.length, onDisk()]).toEqual([
    fate === 'is tried again' ? 2 : 1,
    ended ? [] : [90],
  ]);
});

test('an end is tried after 5, 30 and 120 seconds, and then at the next login', async () => {
  const { openJournal, usual, got, onDisk, pass } = playServer();
  const online = usual.end;
  usual.end = 'offline';
  await openJournal().commit(END);
  const tries = [];
  // Each delay is approached to one millisecond before it and then reached. The last hour shows
  // that after the fourth try no timer is left.
  for (const ms of [4999, 1, 29_999, 1, 119_999, 1, 3_600_000]) {
    await pass(ms);
    tries.push(got.end.length);
  }
  expect(tries).toEqual([1, 2, 2, 3, 3, 4, 4]);

  usual.end = online;
  const journal = openJournal();
  await expect(journal.replay('t', SOMEBODY)).rejects.toThrow('PRACTICE_END_SCOPE_INVALID');
  expect(await journal.replay('t', OWNER, [SESSION])).toEqual({ pending: 1 });
  // Both replays find the same end pending and share one flight, keyed by owner and session, so a
  // single request follows the first four.
  const replays = await Promise.all([journal.replay('t', OWNER), journal.replay('t', OWNER)]);
  expect(replays).toEqual([{ pending: 0 }, { pending: 0 }]);
  expect([got.end.slice(4), onDisk()]).toEqual([['{"nativeDurationSeconds":90}'], []]);
});

test('an end that is held up waits on the disk for a replay', async () => {
  const { openJournal, got, onDisk, pass } = playServer();
  const journal = openJournal();
  // The end is on disk, so `commit` returns before its first attempt and no retry timer starts.
  expect(await journal.commit(END, undefined, true)).toEqual({ durable: true, ended: false });
  await pass(5000);
  expect([got.end, onDisk()]).toEqual([[], [90]]);
  expect(await journal.replay('t', OWNER)).toEqual({ pending: 0 });
});

test('an end whose owner only the reply names is kept for that owner', async () => {
  const { openJournal, usual, next, got, onDisk } = playServer();
  // Without a profile the end has no owner, and so no place on disk, until the reply names one.
  usual.profile = 'offline';
  next.end.push(success({ id: SESSION, userId: OWNER, status: 'IN_PROGRESS' }));
  const intent = { interviewId: SESSION, nativeDurationSeconds: null };
  expect(await openJournal().commit({ ...END, intent, ownerId: undefined })).toEqual({
    durable: true,
    ended: false,
  });
  expect([got.end, onDisk()]).toEqual([['{}'], [null]]);
});

test('without a disk an end lives in memory, and still gets through', async () => {
  const { openJournal, root, next, got } = playServer();
  rmSync(root, { recursive: true });
  // A plain file in place of the folder makes the write fail, which leaves the end in the
  // journal's memory.
  writeFileSync(root, '');
  next.end.push('offline');
  const journal = openJournal();
  expect(await journal.commit(END)).toEqual({ durable: false, ended: false });
  expect(await journal.replay('t', OWNER)).toEqual({ pending: 0 });
  expect(got.end).toHaveLength(2);
});
