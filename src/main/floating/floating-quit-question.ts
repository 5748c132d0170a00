import { randomUUID } from 'node:crypto';
import type { BrowserWindow, IpcMainEvent } from 'electron';
import * as v from 'valibot';
import { isMainFrameOf } from '#shared/app-route';
import { Signal } from '#shared/base/signal';
import type { Clock } from '#shared/time/clock';
import { listen } from '../bridge/answer';
import { tell } from '../bridge/tell';
import { isPageReady, tellInFront } from './floating-page';

/** A page that works shows its question within a few frames; one that hangs never does. */
const FLOATING_CONFIRM_ACK_MS = 1500;

interface PageReply {
  from: IpcMainEvent;
  id: string;
  /** The question is on screen, or the user has answered it. */
  says: 'shown' | { end: boolean };
}

const replies = new Signal<PageReply>('[quit] reply of the floating page failed:');

export function listenForQuitAnswers(): void {
  listen('quit:confirm-shown', {
    read: [v.object({ id: v.string() })],
    act: ({ id }, from) => replies.raise({ from, id, says: 'shown' }),
  });
  listen('quit:answer', {
    read: [v.object({ id: v.string(), end: v.fallback(v.boolean(), false) })],
    act: ({ id, end }, from) => replies.raise({ from, id, says: { end } }),
  });
}

/**
 * Asks in the floating window whether the interview may end. Gives the user's answer, or none when
 * the page can't ask or went away over it. Once the question is on screen the user has all the time
 * in the world.
 */
export function askFloatingToConfirmQuit(
  window: BrowserWindow | undefined,
  clock: Clock,
): Promise<boolean | undefined> {
  if (!isPageReady(window)) return Promise.resolve(undefined);
  const page = window.webContents;
  const question = { id: randomUUID() };

  return new Promise((resolve) => {
    let shown = false;
    const patience = clock.setTimeout(() => {
      if (shown) return;
      tell(window, 'quit:withdraw', question);
      finish(undefined);
    }, FLOATING_CONFIRM_ACK_MS);
    const stopListening = replies.on(({ from, id, says }) => {
      if (id !== question.id || !isMainFrameOf(from, window)) return;
      if (says === 'shown') shown = true;
      else finish(says.end);
    });
    const gone = () => finish(undefined);
    window.once('closed', gone);
    page.once('render-process-gone', gone);
    // Loaded anew, the page has forgotten the question.
    page.once('did-finish-load', gone);

    function finish(answer: boolean | undefined): void {
      clock.clearTimeout(patience);
      stopListening();
      window?.removeListener('closed', gone);
      page.removeListener('render-process-gone', gone);
      page.removeListener('did-finish-load', gone);
      resolve(answer);
    }

    if (!tellInFront(window, 'quit:confirm', question)) gone();
  });
}
