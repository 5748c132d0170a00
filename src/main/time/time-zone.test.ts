import { EventEmitter, once } from 'node:events';
import { SHARE_ENV, Worker } from 'node:worker_threads';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { followTimeZone } from './time-zone';

const { powerMonitor } = vi.hoisted(() => ({ powerMonitor: {} as EventEmitter }));
vi.mock('electron', () => ({ powerMonitor }));
Object.assign(powerMonitor, EventEmitter.prototype);

const FAR_AWAY = 'Pacific/Marquesas';

const clock = new FakeClock();
const offset = () => new Date(0).getTimezoneOffset();
const given = process.env.TZ;

beforeEach(() => {
  process.env.TZ = FAR_AWAY;
});
afterEach(() => {
  delete process.env.TZ;
  if (given !== undefined) process.env.TZ = given;
});

/** Takes the variable away where the runtime of this thread doesn't notice, like a journey. */
async function travelHome(): Promise<void> {
  await once(new Worker('delete process.env.TZ', { eval: true, env: SHARE_ENV }), 'exit');
}

// On Windows the runtime doesn't ask for the computer's zone again once the variable is gone.
test.skipIf(process.platform === 'win32').each([
  ['a minute later', () => clock.advance(60_000)],
  ['when the computer wakes', async () => powerMonitor.emit('resume')],
])('the core has the hours of another time zone %s', async (_, pass) => {
  const away = offset();
  await travelHome();
  followTimeZone(clock);
  expect(offset()).toBe(away);
  await pass();
  expect(offset()).not.toBe(away);
});

test('a zone that was set on purpose stays', async () => {
  const away = offset();
  followTimeZone(clock);
  await clock.advance(60_000);
  powerMonitor.emit('resume');
  expect(offset()).toBe(away);
});
