import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_REMINDER_PREFS } from '#shared/schedule/reminder-prefs';
import { buildSnapshot } from '#shared/schedule/reminder-snapshot';
import { fakeRound, october } from '#shared/schedule/testing/fake-round';
import { setInterviewActive } from '../activity/interview-state';
import { liveContext } from '../activity/live-context';
import { setPracticeActive } from '../activity/practice-state';
import { initReminderScheduler, stopReminderScheduler } from './steps';

/**
 * Hoisted, because the `vi.mock` factories below run before the imports and need these objects by
 * then.
 */
const { replies, reminders, showCard } = vi.hoisted(() => ({
  reminders: { enabled: true },
  replies: new Map<string, (sent?: unknown) => unknown>(),
  showCard: vi.fn(),
}));

vi.mock('electron', () => ({
  BrowserWindow: { getAllWindows: () => [] },
  app: { getPath: () => '/nowhere' },
  powerMonitor: { on: () => {} },
  safeStorage: {},
}));
vi.mock('../secrets/sealer', () => ({
  Sealer: class {
    encrypt = async () => undefined;
  },
}));
vi.mock('../bridge/answer', () => ({
  answer: (name: string, { reply }: { reply: () => unknown }) => replies.set(name, reply),
}));
vi.mock('../prefs/prefs-bridge', () => ({ getPrefs: () => ({ reminders }) }));
vi.mock('../main-window/main-window', () => ({}));
vi.mock('./card-windows', () => ({
  CardWindows: class {
    show = showCard;
    open = () => [];
    close = () => {};
  },
}));

const NOW = october('21 13:01');

beforeEach(() => showCard.mockReset());
beforeAll(() => {
  vi.spyOn(Date, 'now').mockReturnValue(NOW);
  initReminderScheduler();
});
afterAll(stopReminderScheduler);

/** The main window tells of a round whose reminder has just fallen due. */
function handOver(id: string) {
  // Sixty minutes before 14:00 is 13:00, one minute before the frozen 13:01, so the reminder is
  // due at the hand-over itself.
  const rounds = [fakeRound('21 14:00', { id, reminderOffsets: [60] })];
  const snapshot = buildSnapshot('u1', rounds, new Map(), DEFAULT_REMINDER_PREFS, NOW);
  return replies.get('reminder:hand-over')?.(snapshot);
}

test('a reminder that falls due during a practice waits for its end', async () => {
  const takeSummary = () => replies.get('reminder:take-summary')?.();
  setPracticeActive(true);
  await handOver('a');
  expect(await takeSummary()).toBeNull();

  setPracticeActive(false);
  expect(await takeSummary()).toMatchObject({ reason: 'quiet', items: [{ scheduleId: 'a' }] });
  expect(showCard).not.toHaveBeenCalled();
});

test('an interview holds reminders back only until the server has ended it', async () => {
  setInterviewActive(true);
  liveContext.set('token', 'interview');
  await handOver('during');
  expect(showCard).not.toHaveBeenCalled();

  // The interview stays active here; stopping the live context alone ends the quiet. The array
  // below must match in length too, so 'during' has not been shown as a card along the way.
  liveContext.stop({ keepQASaveAuth: true });
  await handOver('after');
  expect(showCard.mock.calls).toMatchObject([[{ scheduleId: 'after' }]]);
  setInterviewActive(false);
});

test('whether there are reminders is for the preferences to say, not for an older snapshot', async () => {
  // Both snapshots are built with the default preferences, so only this switch differs between 'b'
  // and 'c'.
  reminders.enabled = false;
  await handOver('b');
  reminders.enabled = true;
  await handOver('c');
  expect(showCard.mock.calls).toMatchObject([[{ scheduleId: 'c' }]]);
});
