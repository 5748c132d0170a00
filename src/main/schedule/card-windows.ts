/*
 * Puts reminder cards on the screen in small frameless windows and keeps at most three, stacked
 * with the newest at the bottom. A round that already has a card gets new data in the same window;
 * otherwise show opens one. A close request, a fourth card and a window that closes by itself all
 * end in #drop, which takes cards out of #cards, destroys their windows and lays out the rest. The
 * order of #cards is the order of the places, so a change to it must be followed by #layOut.
 */
import { BrowserWindow, type IpcMainInvokeEvent, screen } from 'electron';
import { isMainFrameOf } from '#shared/app-route';
import { mainWindowBackground } from '#shared/prefs/window-theme';
import type { ReminderCardData } from '#shared/schedule/reminder-card';
import { APP_DISPLAY_NAME } from '#shared/text/app-display-name';
import { tell } from '../bridge/tell';
import { uiV5Build } from '../config/ui-v5-build';
import { currentTheme } from '../main-window/main-window';
import { applyContentProtection } from '../privacy/content-protection';
import { hardenWindow } from '../windows/harden-window';
import { onDisplayChange } from '../windows/keep-in-reach';
import { APP_PAGE_PREFERENCES, loadAppPage } from '../windows/load-app-page';
import { CARD_SIZE, cardBounds } from './card-layout';

const MAX_REMINDER_CARDS = 3;

interface Card {
  readonly window: BrowserWindow;
  data: ReminderCardData;
}

/** The reminder cards on screen: a window for each round. */
export class CardWindows {
  /** The newest first. */
  #cards: Card[] = [];

  show(data: ReminderCardData): void {
    const open = this.#cards.find((card) => card.data.scheduleId === data.scheduleId);
    if (open) {
      // Kept here as well as sent, since shownBy and open answer from it.
      open.data = data;
      tell(open.window, 'reminder:card-changed', data);
      return;
    }
    const card = { window: openCardWindow(), data };
    card.window.once('closed', () => this.#drop([card]));
    onDisplayChange(card.window, () => this.#layOut());
    this.#cards.unshift(card);
    // With three or fewer cards the slice is empty, but #drop must still run: its #layOut gives
    // the new window place 0 and moves the others up.
    this.#drop(this.#cards.slice(MAX_REMINDER_CARDS));
  }

  /** The rounds whose cards are open. */
  open(): string[] {
    return this.#cards.map(({ data }) => data.scheduleId);
  }

  close(isClosed: (scheduleId: string) => boolean = () => true): void {
    const closing = this.#cards.filter(({ data }) => isClosed(data.scheduleId));
    if (closing.length > 0) this.#drop(closing);
  }

  /** What the card shows whose page has sent this; nothing for any other sender. */
  shownBy(sender: IpcMainInvokeEvent): ReminderCardData | undefined {
    return this.#cards.find(({ window }) => isMainFrameOf(sender, window))?.data;
  }

  #drop(closing: readonly Card[]): void {
    // The list changes before the windows go: destroy sets off the 'closed' handler, which comes
    // back here and must find its card already gone.
    this.#cards = this.#cards.filter((card) => !closing.includes(card));
    for (const { window } of closing) if (!window.isDestroyed()) window.destroy();
    this.#layOut();
  }

  #layOut(): void {
    const { workArea } = screen.getPrimaryDisplay();
    for (const [place, { window }] of this.#cards.entries()) {
      if (!window.isDestroyed()) window.setBounds(cardBounds(workArea, place));
    }
  }
}

function openCardWindow(): BrowserWindow {
  const theme = currentTheme();
  const window = new BrowserWindow({
    ...CARD_SIZE,
    title: APP_DISPLAY_NAME,
    frame: false,
    resizable: false,
    movable: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    skipTaskbar: true,
    show: false,
    hasShadow: true,
    backgroundColor: mainWindowBackground(theme, uiV5Build()),
    webPreferences: APP_PAGE_PREFERENCES,
  });
  window.setAlwaysOnTop(true, 'floating');
  // Whatever the preferences say: a card comes unasked, maybe while the screen is shared at work.
  applyContentProtection(window, true);
  hardenWindow(window);
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  // Shown without taking the focus, so typing in another application goes on undisturbed.
  window.once('ready-to-show', () => window.showInactive());
  loadAppPage(window, `/reminder-card?theme=${theme}`);
  return window;
}
