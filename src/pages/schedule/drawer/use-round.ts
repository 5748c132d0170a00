import { useQuery, useQueryClient } from '@tanstack/react-query';
import { App } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { isMissing } from '#shared/api/failure';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type {
  JobScheduleDetail,
  Round,
  RoundOutcome,
  ScheduleSaveResult,
} from '#shared/schedule/round';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { writeInTurn } from '../../frame/api/write-in-turn';
import { newDataShown } from '../../frame/query/new-data-shown';
import { readAnew } from '../../frame/query/read-anew';
import type { CheckText, Tell } from '../../frame/saved-text';
import { followSchedule, notifyScheduleChanged } from '../schedule-events';

/** Says what changes, given the round as it is by then. */
type Edit = (round: Round) => Partial<Pick<Round, 'checklist' | 'resumeId' | 'reminderOffsets'>>;

type Loading = { kind: 'loading' } | { kind: 'failed'; why: string; retry: () => void };

/**
 * Its two writes say whether they need no further try: they were saved, or there is no such round any
 * more. Without `tell`, people hear at once how it went.
 */
export interface LoadedRound {
  kind: 'loaded';
  round: JobScheduleDetail;
  /** Shows at once, and is taken back when the server refuses it. */
  update(edit: Edit, doneText?: string): Promise<boolean>;
  record(
    outcome: RoundOutcome,
    doneText?: string,
    tell?: Tell,
    check?: CheckText,
  ): Promise<boolean>;
}

/**
 * One round, for as long as one drawer shows it. Its writes take turns, and each is made from the
 * reply before it: lists are sent whole, so two at once would undo each other.
 */
export function useRound(id: string): Loading | LoadedRound {
  const { message } = App.useApp();
  const client = useQueryClient();
  const roundKey = ['account', 'schedule', 'round', id];
  // Another opening must not begin with what this one has left.
  const [queryKey] = useState(() => [...roundKey, crypto.randomUUID()]);
  const loading = useQuery({
    queryKey,
    queryFn: () => api.getJobSchedule(id),
    retry: false,
    structuralSharing: newerOf,
  });
  const isTelling = useRef(false);
  const [edits, setEdits] = useState<readonly Edit[]>([]);

  useEffect(
    () => followSchedule(() => void (isTelling.current || readAnew(client, queryKey))),
    [client, queryKey],
  );

  if (!loading.data) {
    if (loading.isFetching) return { kind: 'loading' };
    const why = jobTargetErrorText(loading.error, t('schedule.drawer.loadFailed'));
    return { kind: 'failed', why, retry: () => void loading.refetch() };
  }
  const stored = loading.data;

  async function write(
    send: (round: Round) => Promise<{ schedule: JobScheduleDetail }>,
    doneText?: string,
    tell: Tell = (word) => word(),
    edit?: Edit,
  ): Promise<boolean> {
    if (edit) setEdits((waiting) => [...waiting, edit]);
    try {
      await writeInTurn(`round ${id}`, async () => {
        const { schedule } = await send(client.getQueryData<JobScheduleDetail>(queryKey) ?? stored);
        // The drawer may have been closed and opened again since.
        client.setQueriesData({ queryKey: roundKey }, schedule);
      });
    } catch (error) {
      tell(() => void message.error(jobTargetErrorText(error, t('schedule.saveFailed'))));
      return isMissing(error);
    } finally {
      if (edit) setEdits((waiting) => waiting.slice(1));
    }
    if (doneText) tell(() => void message.success(doneText));
    // Its own news needn't be read.
    isTelling.current = true;
    notifyScheduleChanged();
    isTelling.current = false;
    await newDataShown();
    return true;
  }

  const whole = async (saving: Promise<ScheduleSaveResult>) => ({
    schedule: (await saving)?.schedule ?? (await api.getJobSchedule(id)),
  });

  return {
    kind: 'loaded',
    round: edits.reduce(withEdit, stored),
    update: (edit, doneText) =>
      write((round) => whole(api.updateJobSchedule(id, edit(round))), doneText, undefined, edit),
    record: (outcome, doneText, tell, check = async () => {}) => {
      const send = () => check().then(() => api.setJobScheduleResult(id, outcome));
      return write(() => whole(send()), doneText, tell);
    },
  };
}

/** Replies to reads and writes can overtake each other. */
function newerOf(known: unknown, reply: unknown): unknown {
  const changedMs = (round: unknown): number =>
    Date.parse((round as Round | undefined)?.updatedAt ?? '');
  return changedMs(known) > changedMs(reply) ? known : reply;
}

function withEdit(round: JobScheduleDetail, edit: Edit): JobScheduleDetail {
  return { ...round, ...edit(round) };
}
