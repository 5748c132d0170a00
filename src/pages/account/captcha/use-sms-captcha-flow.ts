/*
 * Draws a picture for the pending request, keeps the typed answer and sends it along with the
 * phone. A right answer resolves the request in the shared store; a wrong one shows a complaint
 * and draws anew; any failure that isn't about the answer or the rate rejects the request. The
 * store's entry decides when a picture is fetched, while picture, text and error belong to each
 * user of the hook.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { isApiFailure } from '#shared/api/failure';
import { isRateLimited } from '#shared/api/server-error-fallback';
import type { CaptchaChallenge } from '#shared/api/session';
import { type TextKey, t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { AsyncViewScope } from '../../frame/hooks/async-view-scope';
import { type PendingCaptchaSend, useSmsCaptchaStore } from './sms-captcha';

export interface SmsCaptchaFlow {
  readonly pending: PendingCaptchaSend | null;
  /** The picture to read; null while there is none. */
  readonly captcha: CaptchaChallenge | null;
  readonly text: string;
  readonly onText: (text: string) => void;
  /** Empty while nothing is wrong. */
  readonly error: string;
  readonly submitting: boolean;
  readonly canSubmit: boolean;
  /**
   * Never rejects: a picture that can't be fetched becomes an error text, so callers may leave the
   * promise alone.
   */
  readonly load: () => Promise<void>;
  readonly submit: () => Promise<void>;
  readonly close: (sent: boolean) => void;
}

/** Reading the picture that a request for an SMS code waits for. Each form that shows it has its own. */
export function useSmsCaptchaFlow(): SmsCaptchaFlow {
  const pending = useSmsCaptchaStore((store) => store.pending);
  const [scope] = useState(() => new AsyncViewScope(() => true));
  const [captcha, setCaptcha] = useState<CaptchaChallenge | null>(null);
  const [text, setText] = useState('');
  const [error, setError] = useState<TextKey>();
  const [submitting, setSubmitting] = useState(false);

  // Blanks around the answer don't count: " ab " is sent as "ab", and blanks alone can't be
  // submitted.
  const answer = text.trim();
  const canSubmit = !!pending && !!captcha && answer !== '' && !submitting;

  const load = async (): Promise<void> => {
    const isWanted = scope.begin('picture');
    setCaptcha(null);
    setText('');
    try {
      const drawn = await api.getSmsCaptcha();
      if (!isWanted()) return;
      setCaptcha(drawn);
      // Only the complaint about loading ends with a new picture. After a wrong answer submit sets
      // its complaint and then loads, so that one must outlast the load.
      setError((shown) => (shown === 'auth.captcha.loadFailed' ? undefined : shown));
    } catch {
      if (isWanted()) setError('auth.captcha.loadFailed');
    }
  };

  const submit = async (): Promise<void> => {
    if (!canSubmit) return;
    const isShown = scope.capture();
    setSubmitting(true);
    try {
      await api.sendSms(pending.phone, { captchaToken: captcha.token, captchaText: answer });
      pending.resolve(true);
    } catch (failure) {
      const complaint = complaintAbout(failure);
      // No new picture would mend this, so the form that asked gets the failure. Rejecting also
      // empties the store's entry.
      if (!complaint) pending.reject(failure);
      else if (isShown()) {
        setError(complaint);
        void load();
      }
    } finally {
      setSubmitting(false);
    }
  };

  // An effect event, because load is a new function at each render and would restart the effect if
  // it were a dependency.
  const begin = useEffectEvent(() => {
    setError(undefined);
    void load();
  });
  // Each change of the request disposes of the scope and activates the same one again, then
  // fetches a picture for the new request.
  useEffect(() => {
    scope.activate();
    if (pending) begin();
    return () => scope.dispose();
  }, [scope, pending]);

  return {
    pending,
    captcha,
    text,
    onText(typed) {
      setText(typed);
      setError(undefined);
    },
    error: error ? t(error) : '',
    submitting,
    canSubmit,
    load,
    submit,
    close: (sent) => pending?.resolve(sent),
  };
}

/** What another try at a picture can mend; nothing for the rest, which the form that asked reports. */
function complaintAbout(failure: unknown): TextKey | undefined {
  const code = isApiFailure(failure) && failure.errorCode;
  if (code === 'CAPTCHA_INVALID' || code === 'CAPTCHA_REQUIRED') return 'auth.captcha.invalid';
  return isRateLimited(failure) ? 'auth.smsTooFrequent' : undefined;
}
