import { expect, onTestFinished, test, vi } from 'vitest';
import { defaultPrefsFor } from '#shared/prefs/prefs';
import { DEFAULT_REMINDER_PREFS } from '#shared/schedule/reminder-prefs';
import { buildSnapshot } from '#shared/schedule/reminder-snapshot';
import { fakeRound, october } from '#shared/schedule/testing/fake-round';
import { setPracticeActive } from '../activity/practice-state';
import { initReminderScheduler, stopReminderScheduler } from './steps';

const { replies, showCard } = vi.hoisted(() => ({
  replies: new Map<string, (sent?: unknown) => unknown>(),
  showCard: vi.fn(),
}));

vi.mock('electron', () => ({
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
vi.mock('../prefs/prefs-bridge', () => ({ getPrefs: () => defaultPrefsFor('') }));
vi.mock('../main-window/main-window', () => ({}));
vi.mock('./card-windows', () => ({
  CardWindows: class {
    show = showCard;
    open = () => [];
    close = () => {};
  },
}));

test('a reminder that falls due during a practice waits for its end', async () => {
  const nowMs = october('21 13:01');
  vi.spyOn(Date, 'now').mockReturnValue(nowMs);
  initReminderScheduler();
  onTestFinished(stopReminderScheduler);
  const takeSummary = () => replies.get('reminder:take-summary')?.();

  setPracticeActive(true);
  const rounds = [fakeRound('21 14:00', { id: 'a', reminderOffsets: [60] })];
  const snapshot = buildSnapshot('u1', rounds, new Map(), DEFAULT_REMINDER_PREFS, nowMs);
  await replies.get('reminder:hand-over')?.(snapshot);
  expect(await takeSummary()).toBeNull();

  setPracticeActive(false);
  expect(await takeSummary()).toMatchObject({ reason: 'quiet', items: [{ scheduleId: 'a' }] });
  expect(showCard).not.toHaveBeenCalled();
});
