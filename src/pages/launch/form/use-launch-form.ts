import { App } from 'antd';
import { useState } from 'react';
import { useLocation } from 'react-router-dom';
import { readJobPrefill } from '#shared/jobs/prefill';
import { AT_OPENING, applyResumeList, setByHand } from '#shared/launch/job-form';
import { loadLastConfig } from '#shared/launch/last-config';
import {
  applyJobPrefill,
  initialLaunchForm,
  type LaunchForm,
  reopenLaunchForm,
} from '#shared/launch/launch-form';
import { type FormDraft, readStoredDraft } from '#shared/launch/stored-draft';
import { formAfterRelaunch } from '#shared/permissions/relaunch-markers';
import type { Resume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import type { Recalled } from '../../frame/session/form-memory';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { pageClock } from '../../frame/time/page-clock';
import { useResumeChoice } from '../../resumes/index';

export interface LaunchFormControl extends FormDraft {
  readonly resumes: readonly Resume[];
  /** The server has given them since the page opened. */
  readonly knowsResumes: boolean;
  /** It has failed to. */
  readonly lacksResumes: boolean;
  change(change: Partial<LaunchForm>): void;
  update(next: (form: LaunchForm) => LaunchForm): void;
}

interface LaunchFormOptions {
  userId: string;
  /** What somebody has come back to: nothing is filled in over it. */
  left: Recalled<FormDraft> | undefined;
  /** The server offers jobs or their schedule to this user. */
  knowsJobs: boolean;
}

export function useLaunchForm({ userId, left, knowsJobs }: LaunchFormOptions): LaunchFormControl {
  const { state: sent } = useLocation();
  const [blank] = useState(() => {
    const { interview } = usePreferencesStore.getState();
    return initialLaunchForm(loadLastConfig(localStorage, userId), interview);
  });
  const [draft] = useState((): FormDraft => {
    if (left?.since === 'new token') return left.state;
    const waitingPrefill = readJobPrefill(sent);
    const begun = left?.state ?? (waitingPrefill ? undefined : draftBeforeRelaunch(userId));
    if (!begun) return { form: blank, waitingPrefill };
    return { ...begun, form: reopenLaunchForm(begun.form, blank.defaults) };
  });
  const [form, update] = useState(draft.form);
  const [waitingPrefill, setWaitingPrefill] = useState(draft.waitingPrefill);
  const list = useResumeList();

  if (waitingPrefill && knowsJobs) {
    setWaitingPrefill(undefined);
    update(applyJobPrefill(form, waitingPrefill, AT_OPENING));
  } else {
    const withResume = applyResumeList(form, list);
    if (withResume !== form) update(withResume);
  }

  return {
    form,
    waitingPrefill,
    resumes: list.resumes,
    knowsResumes: list.fresh,
    lacksResumes: list.isMissing,
    update,
    change: (change) => update((before) => setByHand(before, change)),
  };
}

function draftBeforeRelaunch(userId: string): FormDraft | undefined {
  return readStoredDraft(formAfterRelaunch(localStorage, pageClock.now()), userId);
}

function useResumeList() {
  const { message } = App.useApp();
  const scope = useAsyncViewScope('launch-resumes');
  return useResumeChoice(() => {
    if (!scope.capture()()) return;
    void message.warning({
      key: 'config-resumes',
      content: t('interview.config.resumeLoadFailed'),
    });
  });
}
