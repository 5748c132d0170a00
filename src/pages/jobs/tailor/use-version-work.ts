/*
 * Sends a tailored résumé's saves, finalizing and line rewordings to the server, and hands out its
 * PDF and plain text. A server task is entered under its version id in a store outside React, so
 * it stays known after the component that began it is gone, and useTailoredVersion can find it
 * through runningOn. What the server answers reaches the panel as an event through dispatch, and
 * the person as a message. Exports go past that store and change nothing in the review.
 */
import { App } from 'antd';
import { useState } from 'react';
import { create } from 'zustand';
import { isApiFailure } from '#shared/api/failure';
import { sendOnce } from '#shared/api/repeat';
import { fieldsOf } from '#shared/base/is-record';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobTarget } from '#shared/jobs/job-target';
import {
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

/**
 * The review inside is a snapshot: edits made while the task runs aren't in it. useTailoredVersion
 * compares against its lines to tell which edits came later, and shows it when the panel is opened
 * again meanwhile.
 */
type Task = ({ kind: 'save' | 'finalize' } | { kind: 'rephrase'; lineId: string }) & {
  /** As it was when this began. */
  review: TailorReview;
};

/** By version, what runs: people close a drawer that is slow, and open it again. */
const useRunning = create<Partial<Record<string, Task>>>()(() => ({}));

/**
 * Reads the store once without subscribing, so it suits effects and handlers. A component that
 * must redraw when a task ends needs useRunning, as busy does below.
 */
export function runningOn(versionId: string): Task | undefined {
  return useRunning.getState()[versionId];
}

export type VersionWork = ReturnType<typeof useVersionWork>;

/** What is asked for a tailored résumé: of the server one thing at a time, and exports of the core. */
export function useVersionWork(
  job: JobTarget,
  versionId: string | undefined,
  dispatch: (event: ReviewEvent) => void,
  onChanged: (finalId: string) => void,
) {
  const { message } = App.useApp();
  // Picks out one entry, so a task on another version doesn't redraw this one.
  const busy = useRunning((running) => running[versionId ?? '']);
  const [isExporting, setExporting] = useState(false);

  // A second task for the same version is dropped without a word, not queued. Nothing is awaited
  // between the check and the entry, so two quick clicks can't both get through. Whatever work
  // throws is shown here and goes no further, so callers needn't catch it.
  async function run(task: Task, work: () => Promise<void>): Promise<void> {
    const { id } = task.review.version;
    if (runningOn(id)) return;
    useRunning.setState({ [id]: task });
    try {
      await work();
    } catch (error) {
      message.error(jobTargetErrorText(error));
    }
    // Reached after a failure too, since the catch doesn't rethrow; otherwise the version would
    // stay busy. setState merges, so the entries of other versions are left as they are.
    useRunning.setState({ [id]: undefined });
  }

  /** Gives whether the server has taken the lines; it names those that lack a figure. */
  async function store({ version, lines }: TailorReview, finalized: boolean): Promise<boolean> {
    try {
      // A draft goes out as { lines } alone, because spreading false adds nothing; finalizing
      // sends { lines, finalize: true }.
      const body = { lines: saveBody(lines), ...(finalized && { finalize: finalized }) };
      // Whichever version of a job was made final last is the one for its interviews.
      const stored = await writeInTurn(`tailoring ${job.id}`, () =>
        api.saveTailoredResume(version.id, body),
      );
      // The lines go along as they were sent, since the panel may have moved on while the request
      // ran.
      dispatch({ type: 'saved', version: stored, sent: lines, finalized });
      return true;
    } catch (error) {
      // Only this refusal becomes an event and the result false. Any other error goes on to run,
      // which shows it.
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
    isExporting,

    saveDraft: (review: TailorReview) =>
      run({ kind: 'save', review }, async () => {
        // store has already told of a refusal, so stopping here just keeps the success message
        // away.
        if (!(await store(review, false))) return;
        // Taken from the review as it was before this save: a draft saved over a final version
        // gets the longer hint.
        const wasFinal = review.version.tailor.finalizedAt;
        message.success(t(wasFinal ? 'jobs.tailor.savedDraftHint' : 'jobs.tailor.draftSaved'));
      }),

    finalize: (review: TailorReview) =>
      run({ kind: 'finalize', review }, async () => {
        // The job lists are refreshed only once the server has taken the final lines.
        if (!(await store(review, true))) return;
        onChanged(review.version.id);
        notifyJobTargetsChanged();
        message.success(t('jobs.tailor.finalized'));
      }),

    rephrase: (review: TailorReview, lineId: string) =>
      run({ kind: 'rephrase', lineId, review }, async () => {
        // The wording to replace is looked up in the settled review. If the line isn't there,
        // nothing is sent and no event is raised.
        const asked = settled(review).lines.find(({ id }) => id === lineId);
        if (!asked) return;
        dispatch({ type: 'rephrased', version: await reword(review.version, asked), asked });
      }),

    async exportPdf({ parsedData }: TailoredResume): Promise<void> {
      const name = text(parsedData.basic?.name) || t('jobs.tailor.pdfFileName');
      const fileName = pdfFileName(name, job.company, job.position);
      setExporting(true);
      // Any outcome other than these two ends without a message.
      const outcome = await exportResumePdf({ parsedData, title: pdfTitle(fileName), fileName });
      setExporting(false);
      if (outcome === 'saved') message.success(t('jobs.tailor.exported'));
      if (outcome === 'failed') message.error(t('jobs.tailor.exportFailed'));
    },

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
      // Reads the whole version again and accepts it only if this line differs from what was asked
      // about; undefined says that no new wording was found.
      const version = await api.getTailoredResume(id);
      const line = version.tailor.lines.find((one) => one.id === asked.id);
      return line && isRewordedSince(asked, line) ? version : undefined;
    },
  );
}
