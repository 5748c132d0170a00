import { App } from 'antd';
import { useState } from 'react';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobTarget } from '#shared/jobs/job-target';
import {
  checkDraft,
  draftFromInvite,
  draftFromSchedule,
  emptyScheduleDraft,
  NEW_JOB_TARGET_ID,
  type ScheduleDraft,
  savedConflictText,
} from '#shared/schedule/draft';
import type { NewRound } from '#shared/schedule/intent';
import type { InviteFields } from '#shared/schedule/invite/fields';
import { parseInviteText } from '#shared/schedule/invite/parse';
import type { JobScheduleDetail, RoundBody, RoundJob } from '#shared/schedule/round';
import { t } from '#shared/text/i18n';
import { localTimeZone } from '#shared/time/zones';
import { api } from '../../frame/api/api';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { useIsShown } from '../../frame/hooks/use-is-shown';
import { pageClock } from '../../frame/time/page-clock';
import { notifySavedWithReminders, notifyScheduleChanged } from '../schedule-events';
import { useDefaultOffsets } from '../use-default-offsets';

export type ScheduleFormRequest =
  | { mode: 'paste' }
  | { mode: 'new'; round?: NewRound }
  | { mode: 'edit'; detail: JobScheduleDetail };

export interface RoundFormHost {
  jobs: readonly JobTarget[];
  onSaved: (round: JobScheduleDetail) => void;
  onParseUsed: () => void;
}

export type RoundForm = ReturnType<typeof useRoundForm>;

/** One opening of the form. What the server answers after it has closed changes no form. */
export function useRoundForm(request: ScheduleFormRequest, open: boolean, host: RoundFormHost) {
  const { message } = App.useApp();
  const defaultOffsets = useDefaultOffsets();
  const isShown = useIsShown(open);
  const edited = request.mode === 'edit' ? request.detail : undefined;
  const [step, setStep] = useState<'paste' | 'form'>(request.mode === 'paste' ? 'paste' : 'form');
  const [text, setText] = useState('');
  const [draft, setDraft] = useState(() => firstDraft(request, defaultOffsets));
  /** What the invitation has filled in; nothing before one was read. */
  const [found, setFound] = useState<Partial<ScheduleDraft>>();
  /** The draft's job, for as long as the list of jobs may not have it. */
  const [ownJob, setOwnJob] = useState<RoundJob | undefined>(edited?.job);
  const [parsing, setParsing] = useState(false);
  const [saving, setSaving] = useState(false);

  const change = (fields: Partial<ScheduleDraft>): void =>
    setDraft((now) => ({ ...now, ...fields }));

  function hasText(): boolean {
    if (!text.trim()) message.warning(t('schedule.form.pasteFirst'));
    return text.trim() !== '';
  }

  /** The server's reading fills only the gaps that the rules leave. */
  function readInvitation(byServer: InviteFields = {}): void {
    const companies = host.jobs.flatMap(({ company }) => company || []);
    const context = { nowMs: pageClock.now(), timeZone: localTimeZone(), companies };
    const fields = draftFromInvite({ ...byServer, ...parseInviteText(text, context) }, host.jobs);
    setDraft({ ...emptyScheduleDraft(defaultOffsets), ...fields });
    setFound(fields);
    setStep('form');
  }

  async function parseWithAi(): Promise<void> {
    if (!hasText()) return;
    setParsing(true);
    try {
      const now = new Date(pageClock.now()).toISOString();
      const fields = await api.parseJobScheduleInvite({ text, now, timeZone: localTimeZone() });
      host.onParseUsed();
      if (isShown()) readInvitation(fields);
    } catch (error) {
      if (isShown()) message.error(jobTargetErrorText(error, t('schedule.form.parseFailed')));
    } finally {
      setParsing(false);
    }
  }

  async function createJob(): Promise<string> {
    const names = { company: draft.newCompany.trim(), position: draft.newPosition.trim() };
    const { id } = await api.createJobTarget({ ...names, sourceType: 'LINK_ONLY' });
    // Should the round fail now, the next attempt must not make the job again.
    setOwnJob({ id, ...names });
    change({ jobTargetId: id });
    notifyJobTargetsChanged();
    return id;
  }

  async function send(jobId: string, body: RoundBody): Promise<void> {
    const jobTargetId = jobId === NEW_JOB_TARGET_ID ? await createJob() : jobId;
    const { schedule, conflicts } = await (edited
      ? api.updateJobSchedule(edited.id, body)
      : api.createJobSchedule({ jobTargetId, ...body }));
    if (conflicts.length > 0) message.warning(savedConflictText(conflicts));
    else message.success(t(edited ? 'schedule.form.saved' : 'schedule.form.added'));
    notifyScheduleChanged();
    if (draft.offsets.length > 0) notifySavedWithReminders();
    if (isShown()) host.onSaved(schedule);
  }

  function save(): void {
    const checked = checkDraft(draft, defaultOffsets);
    if ('fault' in checked) {
      message.warning(t(checked.fault));
      return;
    }
    setSaving(true);
    send(checked.jobTargetId, checked.body)
      .catch((error) => void message.error(jobTargetErrorText(error, t('schedule.saveFailed'))))
      .finally(() => setSaving(false));
  }

  return {
    step,
    setStep,
    text,
    setText,
    draft,
    change,
    edited,
    ownJob,
    found,
    isFound: (field: keyof ScheduleDraft): boolean => found?.[field] !== undefined,
    parsing,
    saving,
    parseLocally(): void {
      if (hasText()) readInvitation();
    },
    parseWithAi,
    save,
  };
}

function firstDraft(request: ScheduleFormRequest, defaultOffsets: number[]): ScheduleDraft {
  if (request.mode === 'edit') return draftFromSchedule(request.detail, defaultOffsets);
  const empty = emptyScheduleDraft(defaultOffsets);
  if (request.mode === 'paste' || !request.round) return empty;
  const { jobTargetId, roundNo, roundLabel } = request.round;
  return { ...empty, jobTargetId, roundNo, round: roundLabel };
}
