/*
 * Takes a practice from the press on the button to its session page. A request passes the
 * microphone check, unless typing is preferred, then consent, then the creation of the session on
 * the server, and ends in a navigation or an explained failure. Since each wait may outlast the
 * page or the sign-in, the steps share one mutable visit record and ask it again before going on.
 */
import { App } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { at } from '#shared/api/call';
import { isMissing } from '#shared/api/failure';
import { createWithoutDeleted } from '#shared/launch/job-form';
import { practiceBusyMessage, practiceErrorFromApi } from '#shared/practice/errors';
import { sessionRequestOf, setupBlockers } from '#shared/practice/setup-form';
import { savePracticeConfig } from '#shared/practice/stored';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { productEvents } from '../../frame/api/product-events/product-events';
import { useLatest } from '../../frame/hooks/use-latest';
import { whileSignedIn } from '../../frame/hooks/use-signed-in-id';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import {
  confirmKnowledgeSelection,
  usePracticeConflict,
  usePrivacyPreflight,
} from '../../launch/index';
import { readResumesAnew } from '../../resumes/index';
import { usePracticeConsent } from './consent';
import type { SetupControl } from './use-setup-form';

const RETRY_TOAST_SECONDS = 5;

/**
 * This is changed in place and never causes a render; what the screen has to show of it is kept
 * apart in `busy`.
 */
interface Visit {
  isOpen: boolean;
  progress: 'none' | 'starting' | 'started';
  /** An unchanged request is repeated under the keys of its tries, so that the server can tell. */
  lastRequest?: { text: string; keys: Map<string, string> };
}

export type PracticeStart = ReturnType<typeof usePracticeStart>;

/** The way from the press on the button, through microphone check and consent, into the session. */
export function usePracticeStart(userId: string, control: SetupControl) {
  const { message } = App.useApp();
  const navigate = useNavigate();
  const { request: checkMicrophone, modal } = usePrivacyPreflight();
  const { ensureConsent, consentDialog } = usePracticeConsent(userId);
  const { showPracticeConflict, conflictDialog } = usePracticeConflict();
  const blockers = setupBlockers(control.form, control.resumes);
  // The async steps and the unmount cleanup read through this, because the values their closures
  // captured may be out of date by the time they run.
  const latest = useLatest({ ...control, blockers });
  const [busy, setBusy] = useState(false);
  const visit = useRef<Visit>({ isOpen: true, progress: 'none' }).current;

  async function start(): Promise<void> {
    // Blockers are tested again here because the form may have changed during the microphone
    // check. The progress is set before the first await, so a second call during a running start
    // returns at once.
    if (visit.progress !== 'none' || latest().blockers.length > 0) return;
    const isSignedIn = whileSignedIn(userId);
    const isWanted = (): boolean => visit.isOpen && isSignedIn();
    visit.progress = 'starting';
    setBusy(true);
    try {
      // A refused consent or a page left meanwhile makes `id` falsy, which skips the navigation
      // and falls through to the reset below.
      const id = (await ensureConsent()) && isWanted() && (await create(isWanted));
      if (id && isWanted()) {
        visit.progress = 'started';
        // The draft outlives the page, so it is dropped here, once the session exists. A failed
        // start keeps it for the next try.
        control.forget();
        void navigate(at`/practice/session/${id}`);
        return;
      }
    } catch (error) {
      if (isWanted()) await explain(error);
    }
    // Reached after a failure or a refusal, but not after success, which returns earlier with the
    // progress at `started`.
    visit.progress = 'none';
    setBusy(false);
  }

  async function create(isWanted: () => boolean): Promise<string | undefined> {
    const { form, offer, knowledgeAvailable } = latest();
    savePracticeConfig(localStorage, userId, form);
    const baseIds = knowledgeAvailable && form.useKnowledge ? form.knowledgeBaseIds : [];
    const request = sessionRequestOf(form, offer, await confirmKnowledgeSelection(baseIds));
    // The knowledge confirmation may have taken a while, and this is the last chance to stop
    // before a session is created.
    if (!isWanted()) return undefined;
    const text = JSON.stringify(request);
    // Pressing again after a network failure with the same form gives the same text, so the keys
    // are kept. Going from 3 questions to 5 gives a new text and an empty map, and so does going
    // back to 3, as only the last request is remembered.
    if (visit.lastRequest?.text !== text) visit.lastRequest = { text, keys: new Map() };
    const { keys } = visit.lastRequest;
    const { id } = await createWithoutDeleted(request, (body) => {
      const sent = JSON.stringify(body);
      // Keys belong to the exact body sent, so a body that differs from an earlier one gets its
      // own key.
      const requestKey = keys.get(sent) ?? crypto.randomUUID();
      keys.set(sent, requestKey);
      return api.createPracticeSession({ requestKey, ...body });
    });
    return id;
  }

  async function explain(error: unknown): Promise<void> {
    const { code, action, message: text } = practiceErrorFromApi(error);
    // The order counts: the first match decides, and the server's own text is shown only when no
    // earlier case applies.
    if (error instanceof Error && error.message.startsWith('KNOWLEDGE_')) {
      void message.error(t('practice.config.knowledgeChanged'));
    } else if (isMissing(error)) {
      void message.error(t('interview.startFailure.resumeGone'));
      void readResumesAnew();
    } else if (action === 'endPractice') {
      await showPracticeConflict('practice');
    } else if (action === 'retry') {
      const known = code === 'NETWORK' ? t('practice.networkUnstable') : practiceBusyMessage(error);
      void message.error(known ?? t('practice.config.somethingWrong'), RETRY_TOAST_SECONDS);
    } else if (text) {
      void message.error(text);
    }
  }

  useAutoStart(control, () => blockers.length === 0 && void checkMicrophone(start));

  useEffect(() => {
    // React's Strict Mode runs the cleanup and then this effect again on the same visit object,
    // which would otherwise stay closed.
    visit.isOpen = true;
    productEvents.track('practice.page_opened');
    return () => {
      visit.isOpen = false;
      const left = latest();
      // Until the résumés are loaded the blockers are not yet certain, so leaving that early
      // reports none.
      if (visit.progress === 'started' || !left.resumesLoaded) return;
      for (const reason of left.blockers) productEvents.track('practice.start_blocked', { reason });
    };
  }, [visit, latest]);

  return {
    blockers,
    busy,
    isStarting: busy || Boolean(modal),
    request(): void {
      // A press uses up a pending automatic start, which could otherwise follow once everything is
      // loaded.
      control.startsByItself.current = false;
      const types = usePreferencesStore.getState().interview.practiceDefaultTyping;
      void (types ? start() : checkMicrophone(start));
    },
    dialogs: (
      <>
        {modal}
        {consentDialog}
        {conflictDialog}
      </>
    ),
  };
}

/** Another page has asked for a start: that is tried once, as soon as all is known that it needs. */
function useAutoStart(
  { startsByItself, offer, resumesLoaded }: SetupControl,
  tryToStart: () => void,
) {
  // The effect event sees the blockers of the latest render without being a dependency of the
  // effect.
  const attempt = useEffectEvent(tryToStart);
  const isReady = offer.caps?.enabled === true && resumesLoaded;
  useEffect(() => {
    if (!isReady || !startsByItself.current) return;
    // Cleared before the attempt, so an attempt that blockers prevent is not repeated later.
    startsByItself.current = false;
    attempt();
  }, [isReady, startsByItself]);
}
