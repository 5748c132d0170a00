/*
 * Holds the state of the launch form while its page is open. What is stored is what has been said;
 * the form that is shown is derived from it and the résumé list on each render, so a list that
 * arrives later changes the form without a write to the state. The starting state is worked out
 * once, on the first render, and later changes go through `update`, or through `change` for edits
 * by hand.
 */
import { App } from 'antd';
import { useState } from 'react';
import { useLocation } from 'react-router-dom';
import { readJobPrefill } from '#shared/jobs/prefill';
import { type Said, setByHand, shownForm } from '#shared/launch/job-form';
import { loadLastConfig } from '#shared/launch/last-config';
import {
  applyJobPrefill,
  followDefaults,
  initialLaunchForm,
  type LaunchForm,
} from '#shared/launch/launch-form';
import { readStoredDraft } from '#shared/launch/stored-draft';
import { formAfterRelaunch } from '#shared/permissions/relaunch-markers';
import type { Resume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import type { Recalled } from '../../frame/session/form-memory';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { pageClock } from '../../frame/time/page-clock';
import { useResumeChoice } from '../../resumes/index';

export interface LaunchFormControl {
  readonly said: Said<LaunchForm>;
  readonly form: LaunchForm;
  readonly resumes: readonly Resume[];
  /** The server has given them since the page opened. */
  readonly knowsResumes: boolean;
  /** It has failed to. */
  readonly lacksResumes: boolean;
  change(change: Partial<LaunchForm>): void;
  update(next: (said: Said<LaunchForm>) => Said<LaunchForm>): void;
}

interface LaunchFormOptions {
  userId: string;
  /** What somebody has come back to: nothing is filled in over it. */
  left: Recalled<Said<LaunchForm>> | undefined;
  /** What they have begun for the job that the page opens for. */
  begun: Said<LaunchForm> | undefined;
}

export function useLaunchForm({ userId, left, begun }: LaunchFormOptions): LaunchFormControl {
  const { state: sent } = useLocation();
  const list = useResumeList();
  const [said, update] = useState((): Said<LaunchForm> => {
    // After a new token the state goes back in as it was, without even the preferences' defaults
    // laid over it.
    if (left?.since === 'new token') return left.state;
    const job = left ? undefined : readJobPrefill(sent);
    // The first source that has something wins. When the page opens for a job, the stored draft is
    // skipped, and the job is applied over what was begun for it or over the last configuration.
    const before =
      left?.state ??
      begun ??
      (job ? undefined : draftBeforeRelaunch(userId)) ??
      initialLaunchForm(loadLastConfig(localStorage, userId));
    // Read once and not subscribed to: a preference changed later reaches the form only when the
    // page mounts anew.
    const form = followDefaults(before, usePreferencesStore.getState().interview);
    return job ? applyJobPrefill(form, job, list.resumes) : form;
  });
  return {
    said,
    form: shownForm(said, list),
    resumes: list.resumes,
    knowsResumes: list.fresh,
    lacksResumes: list.isMissing,
    update,
    // Works on the latest state, so two changes in a row build on each other.
    change: (change) => update((before) => setByHand(before, change)),
  };
}

function draftBeforeRelaunch(userId: string): Said<LaunchForm> | undefined {
  return readStoredDraft(formAfterRelaunch(localStorage, pageClock.now()), userId);
}

function useResumeList() {
  const { message } = App.useApp();
  const scope = useAsyncViewScope('launch-resumes');
  return useResumeChoice(() => {
    if (!scope.capture()()) return;
    // The fixed key has antd replace a warning that still shows instead of stacking a second.
    void message.warning({
      key: 'config-resumes',
      content: t('interview.config.resumeLoadFailed'),
    });
  });
}
