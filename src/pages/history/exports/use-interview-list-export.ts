/*
 * Saves the whole interview list as a JSON file through the core, and reports the outcome in one
 * toast. The hook shows a loading message, runs saveList and reads its result: true means saved,
 * false ends without a word, and a throw becomes an error text picked by the error's message.
 */
import { App } from 'antd';
import { useState } from 'react';
import { buildInterviewExport, fetchAllInterviews } from '#shared/history/interview-export';
import { singleFlight } from '#shared/session/session-refresh';
import { messageOf } from '#shared/text/error-message';
import { type TextKey, t } from '#shared/text/i18n';
import { dayKey } from '#shared/time/local-time';
import { api } from '../../frame/api/api';
import { core, tryCore } from '../../frame/bridge';
import { whileSignedIn } from '../../frame/hooks/use-signed-in-id';
import { pageClock } from '../../frame/time/page-clock';

/**
 * The loading, success and error messages share this key, so each takes the place of the one
 * before.
 */
const key = 'export';

/**
 * An error message that is not listed here gets the general text in the catch below.
 */
const FAILURES: Partial<Record<string, TextKey>> = {
  EXPORT_INCOMPLETE: 'settings.page.exportIncomplete',
  EXPORT_SAVE_FAILED: 'settings.export.saveFailed',
};

/** Saves the list of all interviews as one file, and says in a toast how that went. */
export function useInterviewListExport(): () => Promise<void> {
  const { message } = App.useApp();
  // A double click asks once where to save.
  const [save] = useState(() => singleFlight(saveList));
  return async function exportInterviewList() {
    // With duration 0 the message never closes by itself, so each way out of the try has to
    // replace or destroy it.
    message.loading({ key, content: t('settings.page.exporting'), duration: 0 });
    try {
      if (await save()) message.success({ key, content: t('settings.page.exportSuccess') });
      else message.destroy(key);
    } catch (error) {
      const why = FAILURES[messageOf(error)] ?? 'settings.page.exportFailed';
      message.error({ key, content: t(why) });
    }
  };
}

async function saveList(): Promise<boolean> {
  // Taken before the first request; taken after it, the check below could not notice a change of
  // user during the fetch.
  const isSignedIn = whileSignedIn();
  const list = await fetchAllInterviews((page, size) =>
    api.getWholeInterviewPage(page, size, 'ALL'),
  );
  const config = await tryCore('app:config');
  // The last page may come when somebody else is signed in.
  if (!isSignedIn()) return false;
  const date = dayKey(pageClock.now());
  const file = {
    defaultPath: t('settings.page.exportFileName', { date }),
    filters: [{ name: t('settings.page.jsonFile'), extensions: ['json'] }],
    content: JSON.stringify(buildInterviewExport(list, config?.aigcProducerCode), null, 2),
  };
  try {
    // A falsy answer from the core counts as not saved and leads to no error.
    return Boolean(await core().invoke('file:save', file));
  } catch (cause) {
    // Gives a failed save its own code, which FAILURES can tell from a failed fetch.
    throw new Error('EXPORT_SAVE_FAILED', { cause });
  }
}
