/*
 * Plays whole days of reminders through the real ReminderScheduler and ReminderCore, then tries
 * ScheduleCache on real temporary files. Desk joins the scheduler to a fake clock, to an in-memory
 * store that outlives restarts, and to lists of what the user would see. A test moves the time,
 * syncs rounds or starts an interview, and then compares what was seen, which cards are open and
 * which summary is left. Taking the summary empties it, so a second look within a test checks that
 * nothing is told twice.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { DEFAULT_REMINDER_PREFS } from '#shared/schedule/reminder-prefs';
import { buildSnapshot } from '#shared/schedule/reminder-snapshot';
import type { JobSchedule } from '#shared/schedule/round';
import { fakeDetail, fakeRound, october } from '#shared/schedule/testing/fake-round';
import { clockText } from '#shared/time/local-time';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { cardBounds } from './card-layout';
import { emptyState, type ReminderState } from './reminder-core';
import { ReminderScheduler } from './reminder-scheduler';
import { ScheduleCache } from './schedule-cache';

/**
 * Shared by all tests here, so the one that raises it has to set it back to 0.
 */
const scanner = vi.hoisted(() => ({ holdsForTries: 0 }));
vi.mock('node:fs', async (load) => {
  const { scanned } = await import('../files/testing/scanner');
  return scanned(await load(), scanner);
});
// Spied on but still real, so a single read can be made to fail.
vi.mock('node:fs/promises', { spy: true });

const LINK = 'https://meeting.example/1';
/**
 * Its reminders are due at 13:00 and 13:45.
 */
const ROUND = fakeRound('21 14:00', { id: 'a', reminderOffsets: [60, 15] });

function snapshotOf(rounds: JobSchedule[], nowMs: number, owner = 'u1') {
  const details = new Map(rounds.map((round) => [round.id, fakeDetail(round, LINK)]));
  return buildSnapshot(owner, rounds, details, DEFAULT_REMINDER_PREFS, nowMs);
}

/** Somebody's computer, with the application running since noon on the 21st. */
class Desk {
  /** What came onto the screen. */
  readonly seen: string[] = [];
  /** What the open cards say. */
  readonly cards = new Map<string, string>();
  /** What the user has chosen, whether or not a snapshot has told of it. */
  enabled = true;
  /**
   * Outlives the scheduler: what one run writes here, the next one reads.
   */
  stored = emptyState();
  #isQuiet = false;
  /**
   * Counts in nowMs but not in the timers, which stand still during sleep as real ones do.
   */
  #sleptMs = 0;
  readonly #timers = new FakeClock(october('21 12:00'));
  /**
   * Has to stay below the other fields: #start already reads the clock and the stored state while
   * the object is being built.
   */
  scheduler = this.#start();

  static async with(...rounds: JobSchedule[]): Promise<Desk> {
    const desk = new Desk();
    await desk.sync(rounds);
    return desk;
  }

  get nowMs(): number {
    return this.#timers.now() + this.#sleptMs;
  }

  sync(rounds: JobSchedule[], owner?: string): Promise<void> {
    return this.scheduler.accept(snapshotOf(rounds, this.nowMs, owner));
  }

  /**
   * The timers advance only by what is still missing from nowMs, so time slept through isn't
   * played again.
   */
  until(time: string): Promise<void> {
    return this.#timers.advance(october(time) - this.nowMs);
  }

  /**
   * No timer fires for the time slept. The tick stands for the first one after waking.
   */
  sleepUntil(time: string): Promise<void> {
    this.#sleptMs += october(time) - this.nowMs;
    return this.scheduler.tick();
  }

  /**
   * A whole restart: stop saves and must leave no timer behind, the time passes with nothing
   * running, and a new scheduler starts from what was stored. Its first tick comes three seconds
   * later, so a sync right after this gets in before it.
   */
  async closeUntil(time: string): Promise<void> {
    await this.scheduler.stop();
    expect(this.#timers.waiting).toBe(0);
    this.#isQuiet = false;
    await this.until(time);
    this.scheduler = this.#start();
  }

  /**
   * quietChanged gives no promise to wait for; advancing by nothing lets its tick be done.
   */
  interview(runs: boolean): Promise<void> {
    this.#isQuiet = runs;
    this.scheduler.quietChanged();
    return this.#timers.advance(0);
  }

  async summary(): Promise<string | undefined> {
    const taken = await this.scheduler.takeSummary();
    const items = taken?.items.map(({ scheduleId, when }) => `${scheduleId} ${when}`);
    return taken ? `${taken.reason}: ${items?.join(', ')}` : undefined;
  }

  #start(): ReminderScheduler {
    const keep = async (state: ReminderState): Promise<void> => {
      this.stored = state;
    };
    const scheduler = new ReminderScheduler(
      {
        isQuiet: () => this.#isQuiet,
        prefs: () => ({ ...DEFAULT_REMINDER_PREFS, enabled: this.enabled }),
        showCard: ({ scheduleId, badge, timeRange }) => {
          this.cards.set(scheduleId, `${badge} ${timeRange.slice(0, 5)}`);
        },
        openCards: () => [...this.cards.keys()],
        closeCards: (isClosed = () => true) => {
          // A Map allows deleting the current key while its keys are being walked.
          for (const id of this.cards.keys()) if (isClosed(id)) this.cards.delete(id);
        },
        // Called for due reminders only, while showCard also runs when an open card is renewed. So
        // seen counts reminders and not redraws.
        notify: ({ scheduleId, badge }) => {
          this.seen.push(`${clockText(this.nowMs)} ${scheduleId} ${badge}`);
        },
        announceSummary: () => {},
        openRound: ({ scheduleId, action }) => this.seen.push(`${action} ${scheduleId}`),
        openLink: (url) => this.seen.push(url),
      },
      { read: async () => this.stored, write: keep, delete: () => keep(emptyState()) },
      {
        now: () => this.nowMs,
        setTimeout: (run, delayMs) => this.#timers.setTimeout(run, delayMs),
        clearTimeout: (timer) => this.#timers.clearTimeout(timer),
      },
    );
    scheduler.start();
    return scheduler;
  }
}

// The sync at 13:01 and the restart at 13:02 both meet the 13:00 row again; its key in fired keeps
// it from coming twice.
test('each reminder comes once and on time, through new snapshots and a restart', async () => {
  const desk = await Desk.with(ROUND);
  await desk.until('21 13:01');
  await desk.sync([ROUND]);
  await desk.closeUntil('21 13:02');
  await desk.until('21 15:00');
  expect(desk.seen).toEqual(['13:00 a 1 小时后', '13:45 a 15 分钟后']);
  expect(await desk.summary()).toBeUndefined();
});

// At 13:49 one reminder is 49 minutes late and the other 4. The late one would be a missed one,
// but its round already gets a card from the other, so it is left out.
test('after sleeping through two reminders there is one card, and no summary', async () => {
  const desk = await Desk.with(ROUND);
  await desk.until('21 12:59');
  await desk.sleepUntil('21 13:49');
  expect([desk.seen, await desk.summary()]).toEqual([['13:49 a 11 分钟后'], undefined]);
});

describe('a reminder that fell due while the application was closed', () => {
  // The second way goes through accept, which gives the old plan a last turn before the new one
  // replaces it.
  test.each([
    ['the first tick', (desk: Desk) => desk.until('21 13:07')],
    ['a snapshot that comes before it', (desk: Desk) => desk.sync([ROUND])],
  ])('is mentioned once, found by %s', async (_, goOn) => {
    const desk = await Desk.with(ROUND);
    await desk.closeUntil('21 13:06');
    await goOn(desk);
    expect([desk.seen, await desk.summary()]).toEqual([[], 'missed: a 今天 14:00']);
    // Another restart shows that both the fired row and the emptied summary were saved.
    await desk.closeUntil('21 13:10');
    await desk.sync([ROUND]);
    expect(await desk.summary()).toBeUndefined();
  });

  // Three minutes late is still fresh enough for a card, but accept shows it only if the new
  // snapshot has the round with the same start.
  test.each([
    ['still booked', [ROUND], ['13:03 a 57 分钟后']],
    ['cancelled meanwhile', [], []],
    ['moved meanwhile', [fakeRound('23 14:00', { id: 'a' })], []],
  ])('three minutes ago, of a round %s', async (_, rounds, seen) => {
    const desk = await Desk.with(ROUND);
    await desk.closeUntil('21 13:03');
    await desk.sync(rounds);
    expect(desk.seen).toEqual(seen);
  });

  // By 13:07 the first tick has put the missed reminder into the summary of u1. A snapshot of
  // another owner starts from an empty state, so u2 gets none of it.
  test('is not told to the next person', async () => {
    const desk = await Desk.with(ROUND);
    await desk.closeUntil('21 13:06');
    await desk.until('21 13:07');
    await desk.sync([ROUND], 'u2');
    expect([desk.seen, await desk.summary()]).toEqual([[], undefined]);
  });

  // 1440 minutes are a day, so it fell due on the 21st at 14:00 and was noted that night, when the
  // round was still tomorrow. takeSummary words it anew.
  test('is told in the words of the day on which it is read', async () => {
    const desk = await Desk.with(fakeRound('22 14:00', { id: 'a', reminderOffsets: [1440] }));
    await desk.closeUntil('21 23:00');
    await desk.until('22 08:00');
    expect(await desk.summary()).toBe('missed: a 今天 14:00');
  });
});

describe('during an interview', () => {
  // Held back are over at 13:05, later at 13:30 and a at 13:45. At 13:50 over began exactly 30
  // minutes ago, which is just too late to mention. The other two come in the order of their
  // starts, not of their reminders.
  test('cards go and none comes; afterwards what can still be reached is mentioned', async () => {
    const over = fakeRound('21 13:20', { id: 'over', reminderOffsets: [15] });
    const later = fakeRound('21 14:30', { id: 'later', reminderOffsets: [60] });
    const desk = await Desk.with(later, over, ROUND);
    await desk.until('21 13:01');
    await desk.interview(true);
    await desk.until('21 13:50');
    expect([desk.cards.size, await desk.summary()]).toEqual([0, undefined]);
    await desk.interview(false);
    expect(await desk.summary()).toBe('quiet: a 今天 14:00, later 今天 14:30');
    expect(desk.seen).toEqual(['13:00 a 1 小时后']);
  });

  // The reminder of 13:00 is queued and saved with the state. The new run isn't quiet, so its
  // first tick turns the queue into a summary.
  test('what was held back outlives a quit', async () => {
    const desk = await Desk.with(ROUND);
    await desk.interview(true);
    await desk.until('21 13:10');
    await desk.closeUntil('21 13:20');
    await desk.until('21 13:21');
    expect(await desk.summary()).toBe('quiet: a 今天 14:00');
  });
});

// The snapshot still says that reminders are on; only the present preferences say otherwise. The
// 13:00 row is marked as fired all the same, so switching them on again doesn't bring it back.
test('reminders are off as soon as they are switched off, and what falls due then doesn’t come back', async () => {
  const desk = await Desk.with(ROUND);
  desk.enabled = false;
  await desk.until('21 13:02');
  desk.enabled = true;
  await desk.until('21 13:10');
  await desk.sync([ROUND]);
  expect([desk.seen, await desk.summary()]).toEqual([[], undefined]);
  await desk.until('21 13:45');
  expect(desk.seen).toEqual(['13:45 a 15 分钟后']);
});

test('an open card says how things are now, without another notification', async () => {
  const desk = await Desk.with(fakeRound('22 14:00', { id: 'a', reminderOffsets: [1440] }));
  const says = () => desk.cards.get('a');
  await desk.until('21 14:00');
  expect(says()).toBe('明天 14:00');
  await desk.sleepUntil('21 23:59');
  await desk.until('22 00:01');
  // Still 13 hours and 59 minutes, rounded to 14 hours. The renewal of each minute has changed the
  // card, with no reminder due.
  expect(says()).toBe('14 小时后 14:00');
  await desk.sleepUntil('22 13:30');
  expect(says()).toBe('30 分钟后 14:00');
  await desk.until('22 13:32');
  expect(says()).toBe('28 分钟后 14:00');
  // At 13:32 the new start is 88 minutes away, which the card rounds to one hour.
  await desk.sync([fakeRound('22 15:00', { id: 'a', reminderOffsets: [1440] })]);
  expect(says()).toBe('1 小时后 15:00');
  await desk.until('22 15:59');
  expect(says()).toBe('进行中 15:00');
  await desk.until('22 16:01');
  expect([says(), desk.seen]).toEqual([undefined, ['14:00 a 明天']]);
});

// The start is part of a reminder's key, so the move to 14:10 makes a new one, due at 13:10. Once
// the round has left the snapshot, the renewal finds no entry and closes the card.
test('a moved round is reminded of again, and a cancelled one loses its card', async () => {
  const desk = await Desk.with(ROUND);
  await desk.until('21 13:01');
  await desk.sync([fakeRound('21 14:10', { id: 'a' })]);
  await desk.until('21 13:11');
  await desk.sync([]);
  expect([desk.seen, desk.cards.size]).toEqual([['13:00 a 1 小时后', '13:10 a 1 小时后'], 0]);
});

// Snoozed at 13:01, the card is back five minutes later. The test ends at 13:30, before the
// reminder of 13:45 could mix in.
test.each([
  ['dismiss', []],
  ['snooze', ['13:06 a 54 分钟后']],
  ['join', [LINK]],
  ['checklist', ['checklist a']],
] as const)('%s closes the card and leads to %j', async (action, seen) => {
  const desk = await Desk.with(ROUND);
  await desk.until('21 13:01');
  desk.scheduler.act('a', action);
  expect(desk.cards.size).toBe(0);
  await desk.until('21 13:30');
  expect(desk.seen.slice(1)).toEqual(seen);
});

test('a sign-out leaves nothing, also one in the first moment of a run', async () => {
  const desk = await Desk.with(ROUND);
  await desk.closeUntil('21 12:30');
  // The new run is still reading the stored state here. clear waits for that, else the old
  // reminders would come back after it.
  await desk.scheduler.clear();
  await desk.until('21 14:00');
  expect([desk.seen, desk.stored]).toEqual([[], emptyState()]);
});

// x is 1440 - 368 - 16 = 1056 and the lowest y is 875 - 16 - 196 = 663. The next card sits 196 +
// 10 = 206 higher, at 457.
test('cards pile up from the corner of the work area', () => {
  const places = [0, 1].map((place) => cardBounds({ x: 0, y: 0, width: 1440, height: 875 }, place));
  expect(places.map(({ x, y }) => [x, y])).toEqual([
    [1056, 663],
    [1056, 457],
  ]);
});

describe('the cache file', () => {
  const nowMs = october('21 12:00');
  const state = { ...emptyState(), snapshot: snapshotOf([ROUND], nowMs), fired: ['a|60|1'] };
  // Turning every bit around twice gives the same bytes again, so one function both encrypts and
  // decrypts.
  const flipped = (bytes: Buffer) => Buffer.from(bytes.map((byte) => ~byte));

  function cacheFile(canEncrypt = true) {
    const folder = mkdtempSync(join(tmpdir(), 'schedule-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const path = join(folder, 'cache.bin');
    const cache = new ScheduleCache(path, {
      encrypt: async (text) => (canEncrypt ? flipped(Buffer.from(text)) : undefined),
      decrypt: async (bytes) => flipped(bytes).toString(),
    });
    return { path, cache };
  }

  test('gives back what it was given, and nothing of a file that it can’t read', async () => {
    const { path, cache } = cacheFile();
    await cache.write(state);
    expect(await cache.read(nowMs)).toEqual(state);
    // Without its first nine bytes the text is no longer JSON, and read falls back to an empty
    // state.
    writeFileSync(path, readFileSync(path).subarray(9));
    expect(await cache.read(nowMs)).toEqual(emptyState());
  });

  test('is read, and deleted, once a virus scanner has let go of it', async () => {
    const { path, cache } = cacheFile();
    await cache.write(state);
    writeFileSync(`${path}.tmp`, 'left by a crash');
    const onWindows = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
    onTestFinished(() => {
      onWindows.mockRestore();
      scanner.holdsForTries = 0;
    });
    vi.mocked(readFile).mockRejectedValueOnce(Object.assign(new Error(), { code: 'EBUSY' }));
    expect(await cache.read(nowMs)).toEqual(state);

    scanner.holdsForTries = 2;
    // Not awaited, so the write after it has to queue behind the deletion. That write has no
    // snapshot and therefore makes no file.
    void cache.delete();
    // Quitting right after the sign-out waits for its own write, and so for the deletion before it.
    await cache.write(emptyState());
    // The left-over .tmp file must be gone too, not only the cache itself.
    expect(readdirSync(dirname(path))).toEqual([]);
  });

  test('isn’t written in the clear, and stays deleted after a write that was under way', async () => {
    // The first cache gets nothing back from encrypt and so writes no file. In the second, the
    // deletion takes its turn after the write.
    const [unprotected, deleted] = [cacheFile(false), cacheFile()];
    await unprotected.cache.write(state);
    await Promise.all([deleted.cache.write(state), deleted.cache.delete()]);
    expect([existsSync(unprotected.path), existsSync(deleted.path)]).toEqual([false, false]);
  });
});
