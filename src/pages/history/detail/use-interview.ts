import { App } from 'antd';
import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import type { InterviewRecord } from '#shared/api/interview';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';

export type OpenInterview = ReturnType<typeof useInterview>;

/** One stored interview for the length of a visit, and what can be done to it. */
export function useInterview(id: string) {
  const { message } = App.useApp();
  const navigate = useNavigate();
  const scope = useAsyncViewScope(id);
  const [record, setRecord] = useState<InterviewRecord>();
  const [isLoading, setLoading] = useState(true);

  /** Shows the record as the server has it now. Gives nothing when a newer read has taken over. */
  async function read(): Promise<InterviewRecord | undefined> {
    const isWanted = scope.begin('detail');
    const fresh = await api.getInterview(id);
    if (!isWanted()) return undefined;
    setRecord(fresh);
    return fresh;
  }

  const open = useEffectEvent(async () => {
    const isWanted = scope.capture();
    await read().catch(() => {
      if (isWanted()) message.error(t('history.detail.loadFailed'));
    });
    if (isWanted()) setLoading(false);
  });
  useEffect(() => void open(), []);

  /** The server flips the mark, so only its reply says which way. */
  async function toggleQaMark(qaId: string): Promise<void> {
    const isWanted = scope.begin(`mark:${qaId}`);
    try {
      const { isMarked } = await api.toggleMark(id, qaId);
      if (isWanted()) setRecord((shown) => shown && withMark(shown, qaId, isMarked));
    } catch {
      if (isWanted()) message.error(t('history.detail.operationFailed'));
    }
  }

  async function remove(): Promise<void> {
    const isWanted = scope.capture();
    try {
      await api.deleteInterview(id);
      if (!isWanted()) return;
      message.success(t('history.deleted'));
      navigate('/history');
    } catch {
      if (isWanted()) message.error(t('history.deleteFailed'));
    }
  }

  return { id, scope, record, isLoading, read, show: setRecord, toggleQaMark, remove };
}

function withMark(record: InterviewRecord, qaId: string, isMarked: boolean): InterviewRecord {
  const { qaRecords = [] } = record;
  return {
    ...record,
    qaRecords: qaRecords.map((qa) => (qa.id === qaId ? { ...qa, isMarked } : qa)),
  };
}
