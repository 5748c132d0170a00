import { App } from 'antd';
import {
  buildInterviewExport,
  ExportIncompleteError,
  fetchAllInterviews,
} from '#shared/history/interview-export';
import { t } from '#shared/text/i18n';
import { dayKey } from '#shared/time/local-time';
import { api } from '../../frame/api/api';
import { core, tryCore } from '../../frame/bridge';
import { pageClock } from '../../frame/time/page-clock';

const key = 'export';

/** Saves the list of all interviews as one file, and says in a toast how that went. */
export function useInterviewListExport(): () => Promise<void> {
  const { message } = App.useApp();
  return async function exportInterviewList() {
    message.loading({ key, content: t('settings.page.exporting'), duration: 0 });
    try {
      if (await saveList()) message.success({ key, content: t('settings.page.exportSuccess') });
      else message.destroy(key);
    } catch (error) {
      const why = error instanceof ExportIncompleteError ? 'exportIncomplete' : 'exportFailed';
      message.error({ key, content: t(`settings.page.${why}`) });
    }
  };
}

async function saveList(): Promise<boolean> {
  const list = await fetchAllInterviews((page, size) =>
    api.getWholeInterviewPage(page, size, 'ALL'),
  );
  const config = await tryCore('app:config');
  const date = dayKey(pageClock.now());
  const saved = await core().invoke('file:save', {
    defaultPath: t('settings.page.exportFileName', { date }),
    filters: [{ name: t('settings.page.jsonFile'), extensions: ['json'] }],
    content: JSON.stringify(buildInterviewExport(list, config?.aigcProducerCode), null, 2),
  });
  return Boolean(saved);
}
