import { useQuery } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { useLocation, useNavigationType } from 'react-router-dom';
import type { PracticeCapabilities } from '#shared/api/capabilities';
import { readJobPrefill } from '#shared/jobs/prefill';
import { parseKnowledgeCapabilities } from '#shared/knowledge/selection';
import { fillFromJob, type Said, setByHand, shownForm } from '#shared/launch/job-form';
import { readPracticePrefill } from '#shared/practice/prefill';
import {
  initialSetupForm,
  type SetupForm,
  type SetupOffer,
  withBases,
  withOnlyResume,
} from '#shared/practice/setup-form';
import { loadPracticeConfig } from '#shared/practice/stored';
import { api } from '../../frame/api/api';
import { type Opening, useComingBack } from '../../frame/hooks/use-hand-off';
import { useJobTargetCapabilities } from '../../frame/hooks/use-job-target-capabilities';
import { usePracticeCapabilities } from '../../frame/hooks/use-practice-capabilities';
import { type FormName, useKeptForm } from '../../frame/session/form-memory';
import { knowledgeOfferQuery } from '../../launch/index';
import { useResumeChoice } from '../../resumes/index';

interface Draft extends Said<SetupForm> {
  readonly opening: Opening;
}

const SETUP_FORM: FormName<Draft> = 'practice set-up';

export type SetupControl = ReturnType<typeof useSetupForm>;

export function useSetupForm(userId: string) {
  const { state: sent, search } = useLocation();
  const from = new URLSearchParams(search).get('from');
  const { opening, recalled, left, begun } = useComingBack(SETUP_FORM);
  const list = useResumeChoice();
  const [draft, setDraft] = useState((): Draft => {
    if (left) return { ...left.state, opening };
    const last = recalled?.state;
    const prefill = readPracticePrefill(sent);
    // Home promises how many questions there will be. The rest it only proposes to begin with.
    if (from === 'home' && last && Object.keys(last.hand).length > 0) {
      const brought = { ...last.brought, chosenCount: prefill?.questionCount };
      return { ...last, brought, opening };
    }
    const job = readJobPrefill(sent);
    // What another page asks for lies over what was typed here, as it does over last time's.
    const before = !job && last ? shownForm(last, list) : loadPracticeConfig(localStorage, userId);
    const form = begun ?? initialSetupForm(before, prefill);
    return { ...(job ? fillFromJob(form, job, list.resumes) : form), opening };
  });
  const forget = useKeptForm(SETUP_FORM, draft, { outlivesPage: true });

  const { visible: jobsVisible, scheduleVisible } = useJobTargetCapabilities();
  const fromOnboarding = from === 'onboarding';
  const offer: SetupOffer = { caps: useKnownCaps(), jobsVisible, scheduleVisible, fromOnboarding };

  const form = shownForm(draft, list);
  const offersKnowledge = useKnowledgeOffered();
  const bases = useListedBases(offersKnowledge === true && form.useKnowledge);
  const settled = withBases(withOnlyResume(draft, list), bases);
  if (settled !== draft) setDraft({ ...draft, ...settled });

  // Hours may lie between a sign-out and the next login: nothing starts by itself then. Nor does it
  // for who goes back to this page or has it loaded again, though what once asked for it is still there.
  const isAskedNow = useNavigationType() !== 'POP' && !left;
  const startsByItself = useRef(sent?.autoStart === true && isAskedNow);
  const update = (next: (before: Said<SetupForm>) => Said<SetupForm>): void => {
    startsByItself.current = false;
    setDraft((before) => ({ ...before, ...next(before) }));
  };
  return {
    said: draft,
    form,
    offer,
    resumes: list.resumes,
    resumesAsked: list.hasAsked,
    resumesLoaded: list.fresh,
    resumesMissing: list.isMissing,
    /** Until the server has said, what was chosen last time counts, and can be switched off. */
    knowledgeAvailable: offersKnowledge ?? form.useKnowledge,
    /** Another page has asked for a start, and nobody has done anything by hand since. */
    startsByItself,
    forget,
    update,
    change: (change: Partial<SetupForm>): void => update((before) => setByHand(before, change)),
  };
}

/** They are read again for a new token, and the form must not lose its switches meanwhile. */
function useKnownCaps(): PracticeCapabilities | undefined {
  const { caps } = usePracticeCapabilities();
  const [known, setKnown] = useState(caps);
  if (caps && caps !== known) setKnown(caps);
  return known;
}

/** Nothing until the server has said. */
function useKnowledgeOffered(): boolean | undefined {
  const { data: caps } = useQuery({
    queryKey: ['account', 'knowledge', 'for-practice'],
    queryFn: async () => parseKnowledgeCapabilities(await api.getKnowledgeCapabilities()),
    staleTime: 0,
    retry: false,
  });
  return (
    caps?.selectionEnabled &&
    caps.retrievalEnabled &&
    caps.generationAdmissionEnabled &&
    caps.hasData
  );
}

/** Nothing until the list is there as it is now. */
function useListedBases(enabled: boolean) {
  const { data, isSuccess, isFetching } = useQuery({ ...knowledgeOfferQuery, enabled });
  return enabled && isSuccess && !isFetching ? data.preview.bases : undefined;
}
