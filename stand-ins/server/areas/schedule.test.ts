/*
 * Exercises the schedule endpoints over HTTP against one server shared by the whole file. The
 * tests count on the reset before each of them to undo moved time and used-up parses, after which
 * the default user signs in again.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { JobTargetCapabilities } from '#shared/api/capabilities';
import type { JobScheduleDetail, ScheduleList } from '#shared/schedule/round';
import { DAY_MS } from '#shared/time/local-time';
import { LOGIN } from '../seed';
import { startServer } from '../server';
import { TestClient } from '../test-client';
import { seedRounds } from './schedule-seed';

/**
 * Path of the first seeded round that has a passcode. The id comes from a separate call of
 * seedRounds, so it has to equal the one the server holds.
 */
const ROUND = `/job-schedules/${seedRounds(0).find(({ meeting }) => meeting?.passcode)?.id}`;

const server = await startServer();
const client = new TestClient(server.url);
const signIn = (phone = LOGIN.phone): void => {
  client.token = server.steer.signIn(phone, 'a'.repeat(64)).token;
};
afterAll(() => server.close());
beforeEach(() => {
  server.steer.reset();
  signIn();
});

test('how to get into a meeting is told only with the one round, to its owner, for a month', async () => {
  expect(JSON.stringify(await client.ask<ScheduleList>('GET /job-schedules'))).not.toContain(
    'https:',
  );
  expect((await client.ask<JobScheduleDetail>(`GET ${ROUND}`)).meeting?.passcode).toBe('7482');
  signIn('19900005678');
  expect((await client.send(`GET ${ROUND}`)).status).toBe(404);
  // Thirty-three days take the round past the month. Signing in again also switches back to the
  // owner; the other user would get a 404 instead of a null meeting.
  server.steer.passTime(33 * DAY_MS);
  signIn();
  expect((await client.ask<JobScheduleDetail>(`GET ${ROUND}`)).meeting).toBeNull();
});

// The span covers 424 days, 601 minutes is one more than ten hours, allDay is no member that a
// client may set, and RESCHEDULED is no accepted status.
test.each([
  ['GET /job-schedules?from=2026-01-01T00:00:00.000Z&to=2027-03-01T00:00:00.000Z', undefined],
  [`PATCH ${ROUND}`, { durationMin: 601 }],
  [`PATCH ${ROUND}`, { allDay: true }],
  [`POST ${ROUND}/result`, { status: 'RESCHEDULED' }],
])('%s with %j is refused', async (route, body) => {
  expect((await client.send(route, body)).status).toBe(400);
});

test('the server reads what rules can’t, and counts it', async () => {
  const text = '我是轻舟的 HR，11/3 14:00 方便吗';
  const request = { text, now: '2026-10-21T00:00:00.000Z', timeZone: 'UTC' };
  expect(await client.ask('POST /job-schedules/parse-invite', request)).toMatchObject({
    fields: { company: '轻舟', startAt: '2026-11-03T14:00:00.000Z' },
  });
  const { schedule } = await client.ask<JobTargetCapabilities>('GET /job-targets/capabilities');
  // The one parse above has already been taken off.
  expect(schedule.parseRemainingToday).toBe(19);
});
