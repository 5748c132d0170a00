import { App } from 'antd';
import { useRef } from 'react';
import type { QaRecord } from '#shared/api/interview';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { doOnce } from '../../frame/api/do-once';
import type { AsyncViewScope } from '../../frame/hooks/async-view-scope';

type ShowMark = (qaId: string, isMarked: boolean) => void;

/** Marks questions and takes marks off. The server flips a mark with every request. */
export function useMarks(interviewId: string, scope: AsyncViewScope, show: ShowMark) {
  const { message } = App.useApp();
  const underWay = useRef(new Map<string, Promise<void>>()).current;

  /** Gives the mark that the server has in the end. */
  function flip(qaId: string, wanted: boolean): Promise<boolean> {
    const toggle = async () => (await api.toggleMark(interviewId, qaId)).isMarked;
    return doOnce(
      { qaId, isMarked: wanted },
      // When a connection breaks, browsers send a request again by themselves, which takes it back.
      async () => ((await toggle()) === wanted ? wanted : await toggle()),
      async () => {
        const { qaRecords = [] } = await api.getInterview(interviewId);
        const isMarked = qaRecords.some((qa) => qa.id === qaId && qa.isMarked);
        return isMarked === wanted ? wanted : undefined;
      },
    );
  }

  async function change({ id, isMarked }: QaRecord): Promise<void> {
    const isWanted = scope.capture();
    try {
      const mark = await flip(id, !isMarked);
      if (isWanted()) show(id, mark);
    } catch {
      if (isWanted()) message.error(t('history.detail.operationFailed'));
    }
    underWay.delete(id);
  }

  /** On a slow line people press again: that is the same wish, and not its opposite. */
  return function toggleMark(qa: QaRecord): Promise<void> {
    const changing = underWay.get(qa.id) ?? change(qa);
    underWay.set(qa.id, changing);
    return changing;
  };
}
