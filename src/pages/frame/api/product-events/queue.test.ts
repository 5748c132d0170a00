/*
 * Checks when the queue sends, whose events it keeps and what the schema lets through. Clock,
 * storage and user are set anew before each test and read by every queue that `openPage` makes, so
 * a test can change the user or open a second page halfway.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ProductEventBatch } from '#shared/api/system';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { ProductEventQueue } from './queue';
import { sanitizeProductEvent } from './schema';

let clock: FakeClock;
let storage: FakeStorage;
let user: string | null;
let sent: ProductEventBatch[];

beforeEach(() => {
  clock = new FakeClock();
  storage = new FakeStorage();
  user = 'u1';
  sent = [];
});

/**
 * A new queue on the same storage, as after a reload: waiting events are gone, but what was told
 * once is still noted.
 */
const openPage = (): ProductEventQueue =>
  new ProductEventQueue({
    send: async (batch) => sent.push(batch),
    userId: () => user,
    platform: () => 'darwin',
    appVersion: async () => '1.2.3',
    beforePageEnds: () => {},
    storage,
    clock,
  });

test('events go out twenty at a time, and the rest half a minute later', async () => {
  const events = openPage();
  for (let count = 0; count < 21; count++)
    events.track('practice.answer_started', { mode: 'text' });
  // The twentieth event starts a flush, which takes its twenty out at once, so the twenty-first
  // waits alone. Sending comes after an await for the version, and this lets that settle.
  await clock.advance(0);
  expect(sent).toMatchObject([{ platform: 'darwin', appVersion: '1.2.3' }]);
  expect([sent[0]?.events.length, events.pending]).toEqual([20, 1]);

  await clock.advance(30_000);
  expect([sent[1]?.events.length, events.pending]).toEqual([1, 0]);
});

test('a first time is told once for each user, whatever page they are on', () => {
  // The second 'u1' finds the note that the first left in storage, 'u2' has a key of its own, and
  // without a user nothing is queued.
  const counts = ['u1', 'u1', 'u2', null].map((next) => {
    user = next;
    const events = openPage();
    events.track('interview.first_started');
    return events.pending;
  });

  expect(counts).toEqual([1, 0, 1, 0]);
});

test('what one user did is not counted for the next', async () => {
  const events = openPage();
  events.track('practice.page_opened');
  // The change is noticed at the next `track` or `flush`. Here `track` drops what u1 left before
  // it adds the event of u2.
  user = 'u2';
  events.track('practice.mic_fallback');
  await clock.advance(30_000);
  events.track('practice.page_opened');
  user = 'u3';
  // This time the timer's flush notices: it drops the event of u2 and, with nothing left, sends no
  // batch.
  await clock.advance(30_000);

  expect(sent).toMatchObject([{ events: [{ name: 'practice.mic_fallback' }] }]);
});

const viewed = { step: 'mic', index: 1, total: 12 };

// An unlisted key is only left out, while a listed one with a wrong value costs the whole event.
// 31 is one above the highest index, and 2.5 is not whole.
test.each([
  { props: viewed, isSent: true },
  { props: { ...viewed, note: '我叫林知夏' }, isSent: true },
  { props: { ...viewed, index: 31 }, isSent: false },
  { props: { ...viewed, index: 2.5 }, isSent: false },
  { props: { ...viewed, step: 'anything' }, isSent: false },
])('nothing but what the schema lists is sent: $props', ({ props, isSent }) => {
  const event = sanitizeProductEvent({ name: 'onboarding.step_viewed', at: 1.4, props });

  expect(event).toEqual(
    isSent ? { name: 'onboarding.step_viewed', at: 1, props: viewed } : undefined,
  );
});
