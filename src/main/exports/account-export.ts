/*
 * Answers two requests from the page: one saves an account export, the other calls off the save
 * under way. Each save notes the generation in which it was asked for, and calling off raises that
 * number, so the save finds itself outdated at its next check. The same happens when the page goes
 * away. Recovery of earlier temporary files starts once, at registration, and each save waits for
 * its result before it touches the server or the disk.
 */
import type { IpcMainInvokeEvent } from 'electron';
import * as v from 'valibot';
import type { Connection } from '#shared/api/connection';
import { isMainFrameOf } from '#shared/app-route';
import { type AccountExportSaveRequest, demandOfExport } from '#shared/history/account-export';
import { AccountExportClient } from '#shared/history/account-export-client';
import { isWellFormedToken } from '#shared/session/token-shape';
import { answer } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { onPageGone } from '../windows/page-gone';
import { askWhereToSave } from '../windows/system-dialogs';
import { saveAccountExportFile } from './account-export-save';
import type { AccountExportTempJournal } from './account-export-temp';

/**
 * Lets a code such as EXPORT_HTTP_401 through to the page, but not a message that has a path in
 * it.
 */
const EXPORT_CODE = /^EXPORT_[A-Z0-9_]+$/;

/** The client judges the two ids. */
const SaveRequest = v.strictObject({
  requestKey: v.string(),
  jobId: v.string(),
  token: v.custom<string>(isWellFormedToken),
});

interface AccountExportOptions {
  journal: AccountExportTempJournal;
  server(token: string): Connection;
}

/** Clears up after earlier runs, and from then on saves one export at a time. */
export function answerAccountExport({ journal, server }: AccountExportOptions): void {
  // A recovery that fails becomes false here, so it blocks saves in the same way as an unresolved
  // record does.
  const isClearedUp = journal.recover().then(
    ({ unresolved }) => unresolved === 0,
    () => false,
  );
  let generation = 0;
  let active: AccountExportClient | undefined;

  function invalidate(): void {
    // The number rises even when no save is active. Disposing the client alone wouldn't stop a
    // save that has finished downloading and is about to rename its file.
    generation++;
    active?.dispose();
  }

  async function save({ token, ...ids }: AccountExportSaveRequest, event: IpcMainInvokeEvent) {
    // Nothing is awaited between this check and the line that sets the active client, so two
    // requests can't both get past it.
    demandOfExport(!active, 'EXPORT_SAVE_IN_PROGRESS');
    const window = getMainWindow();
    demandOfExport(window !== undefined, 'EXPORT_SENDER_FORBIDDEN');
    const page = event.sender;
    const askedIn = generation;
    const isCurrent = (): boolean =>
      generation === askedIn &&
      getMainWindow() === window &&
      !page.isDestroyed() &&
      isMainFrameOf(event, window);
    const client = new AccountExportClient({
      ...ids,
      server: server(token),
      isCurrent,
    });

    active = client;
    const stopWatching = onPageGone(page, invalidate);
    try {
      demandOfExport((await isClearedUp) && isCurrent(), 'EXPORT_TEMP_RECOVERY_REQUIRED');
      const filters = [{ name: 'ZIP', extensions: ['zip'] }];
      const choosePath = (defaultPath: string) => askWhereToSave(window, { defaultPath, filters });
      return await saveAccountExportFile({ client, journal, isCurrent, choosePath });
    } catch (error) {
      // What the file system says would tell the page of the user's folders.
      const hasOwnCode = error instanceof Error && EXPORT_CODE.test(error.message);
      throw hasOwnCode ? error : new Error('EXPORT_SAVE_FAILED');
    } finally {
      // Runs after success, refusal and failure alike; otherwise one failed save would block all
      // later ones.
      client.dispose();
      active = undefined;
      stopWatching();
    }
  }

  answer('export:account-data', {
    refused: new Error('EXPORT_SENDER_FORBIDDEN'),
    read: [SaveRequest],
    // During a save, a malformed request too is told that one is in progress.
    unreadable: () => new Error(active ? 'EXPORT_SAVE_IN_PROGRESS' : 'EXPORT_REQUEST_INVALID'),
    reply: save,
  });
  answer('export:invalidate', {
    refused: { ok: false },
    reply() {
      invalidate();
      return { ok: true };
    },
  });
}
