import { App } from 'antd';
import { useState } from 'react';
import { isApiFailure } from '#shared/api/failure';
import { sendOnce } from '#shared/api/repeat';
import { fieldsOf } from '#shared/base/is-record';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobTarget } from '#shared/jobs/job-target';
import {
  currentText,
  isRewordedSince,
  saveBody,
  type TailoredResume,
  type TailorLine,
} from '#shared/jobs/tailor';
import { type ReviewEvent, settled, type TailorReview } from '#shared/jobs/tailor-review';
import { text, texts } from '#shared/resumes/fields';
import { pdfFileName, pdfTitle } from '#shared/resumes/pdf-file';
import { resumePdfPlainText } from '#shared/resumes/printed';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { writeInTurn } from '../../frame/api/write-in-turn';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { pageClock } from '../../frame/time/page-clock';
import { copyResumeText, exportResumePdf } from '../../resumes/index';

type Task = { kind: 'save' | 'finalize' | 'export' } | { kind: 'rephrase'; lineId: string };

/** Lines whose next wording is on its way: the server may already take that for the accepted one. */
const beingReworded = new Set<string>();

function asSeen({ id }: TailoredResume, line: TailorLine): TailorLine {
  return line.state === 'ACCEPTED' && beingReworded.has(`${id} ${line.id}`)
    ? { ...line, state: 'EDITED', edited: currentText(line) }
    : line;
}

export type VersionWork = ReturnType<typeof useVersionWork>;

/** What is asked of the server and the core for a tailored résumé, one thing at a time. */
export function useVersionWork(
  job: JobTarget,
  dispatch: (event: ReviewEvent) => void,
  onChanged: (finalId: string) => void,
) {
  const { message } = App.useApp();
  const [busy, setBusy] = useState<Task | null>(null);

  async function run(task: Task, work: () => Promise<void>): Promise<void> {
    if (busy) return;
    setBusy(task);
    try {
      await work();
    } catch (error) {
      message.error(jobTargetErrorText(error));
    }
    setBusy(null);
  }

  /** Gives whether the server has taken the lines; it names those that lack a figure. */
  async function store({ version, lines }: TailorReview, finalized: boolean): Promise<boolean> {
    try {
      const said = saveBody(lines.map((line) => asSeen(version, line)));
      const body = { lines: said, ...(finalized && { finalize: finalized }) };
      // Whichever version of a job was made final last is the one for its interviews.
      const stored = await writeInTurn(`tailoring ${job.id}`, () =>
        api.saveTailoredResume(version.id, body),
      );
      dispatch({ type: 'saved', version: stored, sent: lines, finalized });
      return true;
    } catch (error) {
      if (!isApiFailure(error) || error.errorCode !== 'TAILOR_PLACEHOLDER_UNFILLED') throw error;
      dispatch({
        type: 'refused',
        versionId: version.id,
        lineIds: texts(fieldsOf(error.body).lineIds),
      });
      message.warning(jobTargetErrorText(error));
      return false;
    }
  }

  return {
    busy,

    saveDraft: (review: TailorReview) =>
      run({ kind: 'save' }, async () => {
        if (!(await store(review, false))) return;
        const wasFinal = review.version.tailor.finalizedAt;
        message.success(t(wasFinal ? 'jobs.tailor.savedDraftHint' : 'jobs.tailor.draftSaved'));
      }),

    finalize: (review: TailorReview) =>
      run({ kind: 'finalize' }, async () => {
        if (!(await store(review, true))) return;
        onChanged(review.version.id);
        notifyJobTargetsChanged();
        message.success(t('jobs.tailor.finalized'));
      }),

    rephrase: (review: TailorReview, lineId: string) =>
      run({ kind: 'rephrase', lineId }, async () => {
        const asked = settled(review).lines.find(({ id }) => id === lineId);
        if (!asked) return;
        const key = `${review.version.id} ${lineId}`;
        beingReworded.add(key);
        const rewording = reword(review.version, asked).finally(() => beingReworded.delete(key));
        dispatch({ type: 'rephrased', version: await rewording, asked });
      }),

    exportPdf: ({ parsedData }: TailoredResume) =>
      run({ kind: 'export' }, async () => {
        const name = text(parsedData.basic?.name) || t('jobs.tailor.pdfFileName');
        const fileName = pdfFileName(name, job.company, job.position);
        const outcome = await exportResumePdf({ parsedData, title: pdfTitle(fileName), fileName });
        if (outcome === 'saved') message.success(t('jobs.tailor.exported'));
        if (outcome === 'failed') message.error(t('jobs.tailor.exportFailed'));
      }),

    async copyText({ parsedData }: TailoredResume): Promise<void> {
      const isCopied = await copyResumeText(resumePdfPlainText(parsedData));
      if (isCopied) message.success(t('jobs.tailor.copied'));
      else message.error(t('jobs.tailor.copyFailed'));
    },
  };
}

/** Looked for after a lost reply: a wording that nobody has seen must not wait behind the old one. */
function reword({ id }: TailoredResume, asked: TailorLine): Promise<TailoredResume> {
  return sendOnce(
    pageClock,
    () => api.rephraseTailorLine(id, asked.id),
    async () => {
      const version = await api.getTailoredResume(id);
      const line = version.tailor.lines.find((one) => one.id === asked.id);
      return line && isRewordedSince(asked, line) ? version : undefined;
    },
  );
}
