import { App } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { takeTurns } from '#shared/base/in-turn';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobScheduleDetail, Round, RoundOutcome } from '#shared/schedule/round';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { notifyScheduleChanged } from '../schedule-events';

/** Says what changes, given the round as it is by then. */
type Edit = (round: Round) => Partial<Pick<Round, 'checklist' | 'resumeId' | 'reminderOffsets'>>;

type Loading = { kind: 'loading' } | { kind: 'failed'; why: string; retry: () => void };

/** Its two writes say whether they were saved. */
export interface LoadedRound {
  kind: 'loaded';
  round: JobScheduleDetail;
  /** Shows at once, and is taken back when the server refuses it. */
  update(edit: Edit, doneText?: string): Promise<boolean>;
  record(outcome: RoundOutcome, doneText?: string): Promise<boolean>;
}

/**
 * One round, for as long as one drawer shows it. Its writes take turns, and each is made from the
 * reply before it: lists are sent whole, so two at once would undo each other.
 */
export function useRound(id: string): Loading | LoadedRound {
  const { message } = App.useApp();
  const [state, setState] = useState<Loading | { kind: 'loaded'; stored: JobScheduleDetail }>({
    kind: 'loading',
  });
  const [edits, setEdits] = useState<readonly Edit[]>([]);
  const [inTurn] = useState(takeTurns);
  const lastReply = useRef<JobScheduleDetail>(null);

  useEffect(() => {
    function load(): void {
      setState({ kind: 'loading' });
      api.getJobSchedule(id).then(
        (stored) => setState({ kind: 'loaded', stored }),
        (error: unknown) => {
          const why = jobTargetErrorText(error, t('schedule.drawer.loadFailed'));
          setState({ kind: 'failed', why, retry: load });
        },
      );
    }
    load();
  }, [id]);

  if (state.kind !== 'loaded') return state;
  const { stored } = state;

  function write(
    send: (round: Round) => Promise<{ schedule: JobScheduleDetail }>,
    doneText: string | undefined,
    edit?: Edit,
  ): Promise<boolean> {
    if (edit) setEdits((waiting) => [...waiting, edit]);
    return inTurn(async () => {
      try {
        const { schedule } = await send(lastReply.current ?? stored);
        lastReply.current = schedule;
        setState({ kind: 'loaded', stored: schedule });
        if (doneText) message.success(doneText);
        notifyScheduleChanged();
        return true;
      } catch (error) {
        message.error(jobTargetErrorText(error, t('schedule.saveFailed')));
        return false;
      } finally {
        if (edit) setEdits((waiting) => waiting.slice(1));
      }
    });
  }

  return {
    kind: 'loaded',
    round: edits.reduce(withEdit, stored),
    update: (edit, doneText) =>
      write((round) => api.updateJobSchedule(id, edit(round)), doneText, edit),
    record: (outcome, doneText) => write(() => api.setJobScheduleResult(id, outcome), doneText),
  };
}

function withEdit(round: JobScheduleDetail, edit: Edit): JobScheduleDetail {
  return { ...round, ...edit(round) };
}
