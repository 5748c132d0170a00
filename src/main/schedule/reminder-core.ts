import type { ReminderSummary, ReminderSummaryItem } from '#shared/schedule/reminder-card';
import { FRESH_WINDOW_MS, type ReminderPlanEntry } from '#shared/schedule/reminder-plan';
import type { ReminderEntry, ReminderSnapshot } from '#shared/schedule/reminder-snapshot';
import { startMs } from '#shared/schedule/round';
import { dayAndTime } from '#shared/schedule/time-texts';
import { DAY_MS, MINUTE_MS } from '#shared/time/local-time';

const SNOOZE_MS = 5 * MINUTE_MS;

/** Who is later than this needs no reminder any more. */
const STALE_AFTER_START_MS = 30 * MINUTE_MS;

export interface ReminderState {
  snapshot: ReminderSnapshot | null;
  /** The keys of the plan's rows that have had their turn. */
  fired: string[];
  /** At most one for a round. */
  snoozes: { scheduleId: string; fireAt: string }[];
  /** The rounds whose reminders fell due while nothing may disturb. */
  queued: string[];
  /** What the main window has not fetched yet. */
  summary: ReminderSummary | null;
}

export function emptyState(): ReminderState {
  return { snapshot: null, fired: [], snoozes: [], queued: [], summary: null };
}

/** With the start in it, the reminders of a round that was moved are due again. */
function reminderKey(row: ReminderPlanEntry): string {
  return `${row.scheduleId}|${row.offsetMin}|${startMs(row)}`;
}

/** What decides over a reminder beside its time. */
export interface Circumstances {
  /** Nothing may disturb. */
  isQuiet: boolean;
  /** The user wants reminders at all. */
  isWanted: boolean;
}

function isLive(entry: ReminderEntry, nowMs: number): boolean {
  const graceMs = entry.allDay ? DAY_MS : STALE_AFTER_START_MS;
  return entry.status === 'SCHEDULED' && startMs(entry) + graceMs > nowMs;
}

function summaryItem(entry: ReminderEntry, nowMs: number): ReminderSummaryItem {
  const { id, title, modeLine } = entry;
  return { scheduleId: id, title, modeLine, when: dayAndTime(entry, nowMs) };
}

/** Decides which reminders get a card, which wait, and which are only mentioned afterwards. */
export class ReminderCore {
  readonly #state: ReminderState;

  constructor(state = emptyState()) {
    this.#state = structuredClone(state);
  }

  get snapshot(): ReminderSnapshot | null {
    return this.#state.snapshot;
  }

  get hasSummary(): boolean {
    return Boolean(this.#state.summary?.items.length);
  }

  toState(): ReminderState {
    return structuredClone(this.#state);
  }

  entry(id: string): ReminderEntry | undefined {
    return this.snapshot?.entries.find((entry) => entry.id === id);
  }

  /**
   * Goes on with a new snapshot, and gives the rounds to show. A new plan leaves out what is long
   * due, so the old one has its last turn first: else what was missed would never be mentioned.
   */
  accept(snapshot: ReminderSnapshot, nowMs: number, now: Circumstances): ReminderEntry[] {
    const isSameOwner = this.snapshot?.ownerId === snapshot.ownerId;
    const overdue = isSameOwner ? this.tick(nowMs, now) : [];
    const { fired, snoozes, queued, summary } = isSameOwner ? this.#state : emptyState();
    const ids = new Set(snapshot.entries.map(({ id }) => id));
    Object.assign(this.#state, {
      snapshot,
      fired: fired.filter((key) => ids.has(key.slice(0, key.indexOf('|')))),
      snoozes: snoozes.filter(({ scheduleId }) => ids.has(scheduleId)),
      queued: queued.filter((id) => ids.has(id)),
      summary,
    });
    const stillTrue = overdue.filter(({ id, startAt }) => this.entry(id)?.startAt === startAt);
    const shown = [...stillTrue, ...this.tick(nowMs, now)].map(({ id }) => id);
    return this.#liveOf(shown, nowMs);
  }

  /** Takes up all that is due; gives the rounds that get a card now, the earliest first. */
  tick(nowMs: number, { isQuiet, isWanted }: Circumstances): ReminderEntry[] {
    const state = this.#state;
    const isDue = ({ fireAt }: { fireAt: string }): boolean => Date.parse(fireAt) <= nowMs;
    const rows = this.#unfired().filter(isDue);
    const snoozes = state.snoozes.filter(isDue);
    state.fired.push(...rows.map(reminderKey));
    state.snoozes = state.snoozes.filter((snooze) => !isDue(snooze));
    // Here and not only when the quiet ends: the application may have ended with it.
    if (!isQuiet) this.#addSummary('quiet', state.queued.splice(0), nowMs);
    if (!isWanted) return [];

    const onTime = rows.filter(({ fireAt }) => nowMs - Date.parse(fireAt) <= FRESH_WINDOW_MS);
    const fresh = [...onTime, ...snoozes].map(({ scheduleId }) => scheduleId);
    const stale = rows.map(({ scheduleId }) => scheduleId).filter((id) => !fresh.includes(id));
    if (isQuiet) {
      const held = this.#liveOf([...fresh, ...stale], nowMs).map(({ id }) => id);
      state.queued = [...new Set([...state.queued, ...held])];
      return [];
    }
    this.#addSummary('missed', stale, nowMs);
    return this.#liveOf(fresh, nowMs);
  }

  snooze(scheduleId: string, nowMs: number): void {
    if (!this.entry(scheduleId)) return;
    const others = this.#state.snoozes.filter((snooze) => snooze.scheduleId !== scheduleId);
    const fireAt = new Date(nowMs + SNOOZE_MS).toISOString();
    this.#state.snoozes = [...others, { scheduleId, fireAt }];
  }

  /** Infinity when nothing is to come. What nobody wants has its turn too, and doesn't come back. */
  nextWakeAt(): number {
    const waiting = [...this.#unfired(), ...this.#state.snoozes];
    return Math.min(...waiting.map(({ fireAt }) => Date.parse(fireAt)));
  }

  /** Hands it out once, in the words of now: over night, "明天" has become "今天". */
  takeSummary(nowMs: number): ReminderSummary | null {
    const { summary } = this.#state;
    this.#state.summary = null;
    const items = this.#itemsOf(summary?.items.map(({ scheduleId }) => scheduleId) ?? [], nowMs);
    return summary && items.length > 0 ? { reason: summary.reason, items } : null;
  }

  #addSummary(reason: ReminderSummary['reason'], ids: string[], nowMs: number): void {
    if (this.#liveOf(ids, nowMs).length === 0) return;
    const summary = this.#state.summary ?? { reason, items: [] };
    const listed = summary.items.map(({ scheduleId }) => scheduleId);
    this.#state.summary = { ...summary, items: this.#itemsOf([...listed, ...ids], nowMs) };
  }

  #itemsOf(ids: readonly string[], nowMs: number): ReminderSummaryItem[] {
    return this.#liveOf(ids, nowMs).map((entry) => summaryItem(entry, nowMs));
  }

  /** Each of these rounds that can still be reminded of, once, the earliest first. */
  #liveOf(ids: readonly string[], nowMs: number): ReminderEntry[] {
    return (this.snapshot?.entries ?? [])
      .filter((entry) => ids.includes(entry.id) && isLive(entry, nowMs))
      .sort((a, b) => startMs(a) - startMs(b));
  }

  #unfired(): ReminderPlanEntry[] {
    const fired = new Set(this.#state.fired);
    return this.snapshot?.plan.filter((row) => !fired.has(reminderKey(row))) ?? [];
  }
}
