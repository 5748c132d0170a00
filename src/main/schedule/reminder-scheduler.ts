import {
  buildCard,
  type OpenRound,
  type ReminderCardAction,
  type ReminderCardData,
  type ReminderSummary,
} from '#shared/schedule/reminder-card';
import type { ReminderPrefs } from '#shared/schedule/reminder-prefs';
import type { ReminderEntry, ReminderSnapshot } from '#shared/schedule/reminder-snapshot';
import { isOver } from '#shared/schedule/round';
import { type Clock, every } from '#shared/time/clock';
import { MINUTE_MS } from '#shared/time/local-time';
import { Timer } from '#shared/time/timer';
import { type Circumstances, ReminderCore } from './reminder-core';
import type { ScheduleCache } from './schedule-cache';

/** The main window has the screen to itself first. */
const FIRST_TICK_MS = 3000;

/** Timers stand still while the computer sleeps, and know nothing of a clock that is set. */
const HEARTBEAT_MS = 5 * MINUTE_MS;

/** Where reminders show, and what their buttons reach. */
export interface ReminderSurroundings {
  /** An interview or a practice runs. */
  isQuiet(): boolean;
  /** As they are now: what a snapshot says of them may be old. */
  prefs(): ReminderPrefs;
  /** Also changes the open card of the same round. */
  showCard(card: ReminderCardData): void;
  /** The rounds whose cards are open. */
  openCards(): string[];
  closeCards(isClosed?: (scheduleId: string) => boolean): void;
  notify(card: ReminderCardData): void;
  announceSummary(): void;
  openRound(request: OpenRound): void;
  openLink(url: string): void;
}

type Cache = Pick<ScheduleCache, 'read' | 'write' | 'delete'>;

/** Wakes when a reminder is due, and keeps what has been shown. */
export class ReminderScheduler {
  readonly #around: ReminderSurroundings;
  readonly #cache: Cache;
  readonly #clock: Clock;
  readonly #timer: Timer;
  #core = new ReminderCore();
  #isRunning = false;
  #endRenewing = (): void => {};
  /** Everything waits for what the last run has left, and is then done in the order in which it came. */
  #restored: Promise<void> = Promise.resolve();

  constructor(around: ReminderSurroundings, cache: Cache, clock: Clock) {
    this.#around = around;
    this.#cache = cache;
    this.#clock = clock;
    this.#timer = new Timer(clock);
  }

  start(): void {
    this.#isRunning = true;
    this.#restored = this.#cache.read(this.#clock.now()).then((state) => {
      this.#core = new ReminderCore(state);
    });
    this.#timer.set(FIRST_TICK_MS, () => void this.tick());
    this.#endRenewing = every(this.#clock, MINUTE_MS, () => this.#renewCards());
  }

  async stop(): Promise<void> {
    this.#isRunning = false;
    this.#timer.clear();
    this.#endRenewing();
    this.#around.closeCards();
    await this.#restored;
    await this.#save();
  }

  async tick(): Promise<void> {
    await this.#restored;
    if (this.#isRunning) this.#show(this.#core.tick(this.#clock.now(), this.#circumstances()));
  }

  async accept(snapshot: ReminderSnapshot): Promise<void> {
    await this.#restored;
    if (!this.#isRunning) return;
    this.#show(this.#core.accept(snapshot, this.#clock.now(), this.#circumstances()));
  }

  async clear(): Promise<void> {
    await this.#restored;
    this.#core = new ReminderCore();
    this.#around.closeCards();
    await this.#cache.delete();
  }

  async takeSummary(): Promise<ReminderSummary | null> {
    await this.#restored;
    if (this.#around.isQuiet() || !this.#core.hasSummary) return null;
    const summary = this.#core.takeSummary(this.#clock.now());
    void this.#save();
    return summary;
  }

  quietChanged(): void {
    if (this.#around.isQuiet()) this.#around.closeCards();
    else void this.tick();
  }

  /** The round may have left the snapshot since its card opened. */
  act(scheduleId: string, action: ReminderCardAction): void {
    this.#around.closeCards((id) => id === scheduleId);
    if (action === 'snooze') {
      this.#core.snooze(scheduleId, this.#clock.now());
      void this.#save();
      this.#arm();
    } else if (action === 'join') {
      const link = this.#core.entry(scheduleId)?.meetingUrl;
      if (link) this.#around.openLink(link);
    } else if (action !== 'dismiss') {
      this.#around.openRound({ scheduleId, action });
    }
  }

  #show(due: readonly ReminderEntry[]): void {
    void this.#save();
    // Before any window is made: one that fails must not be the last reminder of this run.
    this.#arm();
    this.#renewCards();
    for (const entry of due) {
      const card = buildCard(entry, this.#clock.now());
      this.#around.showCard(card);
      if (this.#around.prefs().macNotification) this.#around.notify(card);
    }
    if (this.#core.hasSummary && !this.#around.isQuiet()) this.#around.announceSummary();
  }

  /** A card may stay open for hours, while its round comes closer, is moved or takes place. */
  #renewCards(): void {
    const nowMs = this.#clock.now();
    for (const id of this.#around.openCards()) {
      const entry = this.#core.entry(id);
      if (entry?.status === 'SCHEDULED' && !isOver(entry, nowMs)) {
        this.#around.showCard(buildCard(entry, nowMs));
      } else {
        this.#around.closeCards((one) => one === id);
      }
    }
  }

  #circumstances(): Circumstances {
    return { isQuiet: this.#around.isQuiet(), isWanted: this.#around.prefs().enabled };
  }

  #arm(): void {
    const untilDueMs = Math.max(0, this.#core.nextWakeAt() - this.#clock.now());
    this.#timer.set(Math.min(untilDueMs, HEARTBEAT_MS), () => void this.tick());
  }

  #save(): Promise<void> {
    return this.#cache.write(this.#core.toState());
  }
}
