import { App } from 'antd';
import { useRef } from 'react';
import { isRefusal } from '#shared/api/failure';
import type { QaRecord } from '#shared/api/interview';
import { sendUntilAnswered } from '#shared/api/repeat';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import type { AsyncViewScope } from '../../frame/hooks/async-view-scope';
import { pageClock } from '../../frame/time/page-clock';

type ShowMark = (qaId: string, isMarked: boolean) => void;

/**
 * Marks questions and takes marks off. The server flips a mark with every request: one that may have
 * reached it is never sent again before the record has told what has become of it.
 */
export function useMarks(interviewId: string, scope: AsyncViewScope, show: ShowMark) {
  const { message } = App.useApp();
  const underWay = useRef(new Map<string, Promise<void>>()).current;
  const unsure = useRef(new Set<string>()).current;

  async function look(qaId: string): Promise<boolean> {
    const { qaRecords = [] } = await sendUntilAnswered(pageClock, () =>
      api.getInterview(interviewId),
    );
    unsure.delete(qaId);
    return qaRecords.some(({ id, isMarked }) => id === qaId && isMarked);
  }

  /** Gives the mark that the server has in the end. */
  async function flip(qaId: string, wanted: boolean): Promise<boolean> {
    if (unsure.has(qaId) && (await look(qaId)) === wanted) return wanted;
    const toggle = async () => (await api.toggleMark(interviewId, qaId)).isMarked;
    try {
      // When a connection breaks, browsers send a request again by themselves, which takes it back.
      return (await toggle()) === wanted ? wanted : await toggle();
    } catch (error) {
      if (isRefusal(error)) throw error;
      unsure.add(qaId);
      const isMarked = await look(qaId);
      if (isMarked !== wanted) throw error;
      return isMarked;
    }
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
