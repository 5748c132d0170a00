/** What starting and quitting do for this area. */

import { join } from 'node:path';
import { app, powerMonitor, safeStorage, shell } from 'electron';
import * as v from 'valibot';
import { type OpenRound, REMINDER_CARD_ACTIONS } from '#shared/schedule/reminder-card';
import { sanitizeSnapshot } from '#shared/schedule/reminder-snapshot';
import { onInterviewStateChange } from '../activity/interview-state';
import { liveContext } from '../activity/live-context';
import { isUserOccupied } from '../activity/occupation';
import { onPracticeStateChange } from '../activity/practice-state';
import { onSignOut } from '../activity/sign-out-signal';
import { answer } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { tellMainWindowInFront } from '../main-window/main-window';
import { getPrefs } from '../prefs/prefs-bridge';
import { Sealer } from '../secrets/sealer';
import { backgroundClock } from '../time/system-clock';
import { isOnScreen } from '../windows/window-visibility';
import { CardWindows } from './card-windows';
import { notifyMac } from './mac-notification';
import { ReminderScheduler, type ReminderSurroundings } from './reminder-scheduler';
import { ScheduleCache } from './schedule-cache';

const CACHE_FILE = 'schedule-cache.bin';

const DONE = { ok: true };
const REFUSED = { ok: false };

/**
 * Kept for the whole process: it makes a second start do nothing, and gives quitting something to
 * stop.
 */
let running: ReminderScheduler | undefined;

export function initReminderScheduler(): void {
  if (running) return;
  const cards = new CardWindows();
  const cache = new ScheduleCache(
    join(app.getPath('userData'), CACHE_FILE),
    new Sealer(safeStorage, process.platform),
  );
  const scheduler = new ReminderScheduler(surroundings(cards), cache, backgroundClock);
  // Set before anything is registered, so that a repeated call returns early and adds no second
  // set of answers and listeners.
  running = scheduler;
  scheduler.start();
  answerPages(scheduler, cards);
  // Both events only say that something changed. Whether it is quiet now comes from `isQuiet`
  // below, which combines the two activities with the state of the live context.
  onInterviewStateChange(() => scheduler.quietChanged());
  onPracticeStateChange(() => scheduler.quietChanged());
  onSignOut(() => void scheduler.clear());
  // Timers cannot be relied on across sleep, so waking and unlocking each prompt a look at the
  // time.
  powerMonitor.on('resume', () => void scheduler.tick());
  powerMonitor.on('unlock-screen', () => void scheduler.tick());
}

export async function stopReminderScheduler(): Promise<void> {
  // Whoever quits can await this; without a started scheduler it resolves at once.
  await running?.stop();
}

function surroundings(cards: CardWindows): ReminderSurroundings {
  const openRound = (request: OpenRound) => tellMainWindowInFront('reminder:open-entry', request);
  return {
    // An interview that the server has ended waits for its person's last click, maybe for days.
    isQuiet: () => isUserOccupied() && !liveContext.stoppedQASaveAuth,
    // Read anew on each call, so a changed preference counts without a new snapshot from the page.
    prefs: () => getPrefs().reminders,
    showCard: (card) => cards.show(card),
    openCards: () => cards.open(),
    closeCards: (isClosed) => cards.close(isClosed),
    // A click on the notification takes the same way into the main window as `openRound`, with the
    // action 'open'.
    notify: (card) =>
      notifyMac(card, () => openRound({ scheduleId: card.scheduleId, action: 'open' })),
    announceSummary() {
      const window = getMainWindow();
      // The summary is announced only to a window on screen. The page fetches the content itself
      // through 'reminder:take-summary'.
      if (isOnScreen(window)) tell(window, 'reminder:summary');
    },
    openRound,
    openLink(url) {
      // The promise is not handed back, so a failure has to be caught here or it would surface as
      // an unhandled rejection.
      shell.openExternal(url).catch((error) => console.warn('[reminders] link failed:', error));
    },
  };
}

/**
 * Connects the page channels with the scheduler. The main window's hand-over is sanitized against
 * the current time before `accept` sees it. A card is recognised by the window that sends, not by
 * anything it says.
 */
function answerPages(scheduler: ReminderScheduler, cards: CardWindows): void {
  answer('reminder:hand-over', {
    read: [(sent) => sanitizeSnapshot(sent, backgroundClock.now())],
    refused: REFUSED,
    unreadable: REFUSED,
    // DONE goes out only after the scheduler's promise has resolved, so the page does not hear of
    // success early.
    reply: (snapshot) => scheduler.accept(snapshot).then(() => DONE),
  });
  answer('reminder:clear', { refused: REFUSED, reply: () => scheduler.clear().then(() => DONE) });
  answer('reminder:take-summary', { refused: null, reply: () => scheduler.takeSummary() });
  answer('reminder:card', (sender) => cards.shownBy(sender) ?? null);
  answer('reminder:card-action', {
    read: [v.picklist(REMINDER_CARD_ACTIONS)],
    unreadable: REFUSED,
    // The page names only an action; the round's id comes from the card that this window shows. A
    // window without a card gets REFUSED, and the scheduler is not called.
    reply(action, sender) {
      const card = cards.shownBy(sender);
      if (card) scheduler.act(card.scheduleId, action);
      return card ? DONE : REFUSED;
    },
  });
}
