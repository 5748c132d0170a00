import { App } from 'antd';
import { useEffect, useEffectEvent, useState } from 'react';
import type { JobPrefill } from '#shared/jobs/prefill';
import { loadLastConfig } from '#shared/launch/last-config';
import {
  applyJobPrefill,
  applyResumeList,
  changeForm,
  initialLaunchForm,
  type LaunchForm,
} from '#shared/launch/launch-form';
import type { Resume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { useResumeParsePolling, useResumeStore } from '../../resumes/index';

/** The form, with the job that the page was opened for while that is still to be filled in. */
export interface FormDraft {
  readonly form: LaunchForm;
  readonly waitingPrefill: JobPrefill | undefined;
}

export interface LaunchFormControl extends FormDraft {
  readonly resumes: readonly Resume[];
  /** The server has been asked for them since the page opened. */
  readonly hasAskedForResumes: boolean;
  change(change: Partial<LaunchForm>): void;
  update(next: (form: LaunchForm) => LaunchForm): void;
}

interface LaunchFormOptions {
  userId: string;
  /** What an earlier page left: nothing is filled in over it. */
  recalled: FormDraft | undefined;
  prefill: JobPrefill | undefined;
  /** The server offers jobs or their schedule to this user. */
  knowsJobs: boolean;
}

export function useLaunchForm({
  userId,
  recalled,
  prefill,
  knowsJobs,
}: LaunchFormOptions): LaunchFormControl {
  const [last] = useState(() => loadLastConfig(localStorage, userId));
  const [form, update] = useState(
    () => recalled?.form ?? initialLaunchForm(last, usePreferencesStore.getState().interview),
  );
  const [waitingPrefill, setWaitingPrefill] = useState(
    recalled ? recalled.waitingPrefill : prefill,
  );
  const { resumes, fresh } = useResumeList();

  if (waitingPrefill && knowsJobs) {
    setWaitingPrefill(undefined);
    update(applyJobPrefill(form, waitingPrefill));
  } else {
    const withResume = applyResumeList(form, { resumes, fresh }, last?.resumeId);
    if (withResume !== form) update(withResume);
  }

  return {
    form,
    waitingPrefill,
    resumes,
    hasAskedForResumes: fresh,
    update,
    change: (change) => update((before) => changeForm(before, change)),
  };
}

function useResumeList() {
  const { message } = App.useApp();
  const scope = useAsyncViewScope('launch-resumes');
  const { resumes, fetchResumes } = useResumeStore();
  const [fresh, setFresh] = useState(false);

  const load = useEffectEvent(async () => {
    const isWanted = scope.capture();
    await fetchResumes().catch(() => {
      if (!isWanted()) return;
      void message.warning({
        key: 'config-resumes',
        content: t('interview.config.resumeLoadFailed'),
      });
    });
    setFresh(true);
  });
  useEffect(() => void load(), []);
  useResumeParsePolling(resumes, fetchResumes);
  return { resumes, fresh };
}
