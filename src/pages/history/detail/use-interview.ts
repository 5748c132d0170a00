import { App } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { isMissing } from '#shared/api/failure';
import type { InterviewRecord, InterviewReport } from '#shared/api/interview';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { onServerBack } from '../../frame/root/server-reach';
import { dropUnsavedOf } from '../../frame/saved-text';
import { useMarks } from './use-marks';

export type OpenInterview = ReturnType<typeof useInterview>;

type Mark = readonly [qaId: string, isMarked: boolean];

/** One stored interview for the length of a visit, and what can be done to it. */
export function useInterview(id: string) {
  const { message } = App.useApp();
  const navigate = useNavigate();
  const scope = useAsyncViewScope(id);
  const [record, setRecord] = useState<InterviewRecord | 'loading' | 'failed' | 'missing'>(
    'loading',
  );
  /** What has been marked on this visit: a read that began before may not know of it. */
  const marks = useRef<Mark[]>([]).current;
  const change = (edit: (shown: InterviewRecord) => InterviewRecord): void =>
    setRecord((shown) => (typeof shown === 'string' ? shown : edit(shown)));

  const toggleMark = useMarks(id, scope, (...mark) => {
    marks.push(mark);
    change((shown) => withMark(shown, mark));
  });

  /** Shows the record as the server has it now. Gives whether it does: a newer read may take over. */
  async function read(): Promise<boolean> {
    const isWanted = scope.begin('detail');
    const known = marks.length;
    const fresh = await api.getInterview(id);
    if (isWanted()) setRecord(marks.slice(known).reduce(withMark, fresh));
    return isWanted();
  }

  /** By itself it leaves on the page that the record is missing, until it is there. */
  async function readMissing(): Promise<void> {
    const isWanted = scope.begin('missing');
    await read().catch((error: unknown) => {
      if (isWanted()) setRecord(isMissing(error) ? 'missing' : 'failed');
    });
  }
  async function open(): Promise<void> {
    setRecord('loading');
    await readMissing();
  }
  const openFirst = useEffectEvent(open);
  useEffect(() => void openFirst(), []);
  const readAgain = useEffectEvent(() => {
    if (record === 'loading' || record === 'failed') void readMissing();
  });
  useEffect(() => onServerBack(() => readAgain()), []);

  async function remove(): Promise<void> {
    const isWanted = scope.capture();
    try {
      await api.deleteInterview(id);
      dropUnsavedOf(`interview ${id}`);
      if (!isWanted()) return;
      message.success(t('history.deleted'));
      navigate('/history');
    } catch {
      if (isWanted()) message.error(t('history.deleteFailed'));
    }
  }

  return {
    id,
    record,
    open,
    read,
    toggleMark,
    remove,
    showReport: (report: InterviewReport): void => change((shown) => ({ ...shown, report })),
  };
}

function withMark(record: InterviewRecord, [qaId, isMarked]: Mark): InterviewRecord {
  const { qaRecords = [] } = record;
  return {
    ...record,
    qaRecords: qaRecords.map((qa) => (qa.id === qaId ? { ...qa, isMarked } : qa)),
  };
}
