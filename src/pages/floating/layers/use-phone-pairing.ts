/*
 * Keeps the pairing state of one interview in a reducer and feeds it from three sides: events
 * pushed by the core, polling while a code is on show, and the user's own answers. Pushed and
 * polled updates pass through the same check in `hear`. Timers run on the live clock and end with
 * the state they belong to.
 */
import { useEffect, useReducer, useState } from 'react';
import { isRecord } from '#shared/base/is-record';
import {
  acceptPairUpdate,
  initialPhonePair,
  type PhonePairEvent,
  phonePairReducer,
} from '#shared/interview/phone-pair';
import { type TextKey, t } from '#shared/text/i18n';
import { every } from '#shared/time/clock';
import { api } from '../../frame/api/api';
import { core } from '../../frame/bridge';
import { useLive } from '../live/live-context';
import { showToast } from '../live/toast';

const PAIR_STATUS_POLL_MS = 2000;

/** The pairing of a phone with one interview. Dormant: see `PHONE_PAIR_ENABLED`. */
export function usePhonePairing(interviewId: string) {
  const live = useLive();
  const { clock } = live;
  const [createFailed, setCreateFailed] = useState(false);
  const [state, dispatch] = useReducer(phonePairReducer, initialPhonePair);
  const { code, confirm } = state;

  useEffect(() => core().on('interview:pairing', (raw) => hear(dispatch, raw)), []);
  // Polls only while there is a code, and starts afresh with a new one. A failed request becomes
  // `undefined` and goes through `hear` like any reply, so the polling goes on.
  useEffect(() => {
    if (!code) return;
    return every(clock, PAIR_STATUS_POLL_MS, async () =>
      hear(dispatch, await api.getPairStatus(interviewId).catch(() => undefined)),
    );
  }, [clock, code, interviewId]);
  // `expiresIn` is in seconds: 60 gives a timer of 60000 ms. Another request, or none, cancels the
  // timer of the one before.
  useEffect(() => {
    if (!confirm) return;
    const giveUp = () => dispatch({ type: 'confirm-timeout' });
    const timer = clock.setTimeout(giveUp, confirm.expiresIn * 1000);
    return () => clock.clearTimeout(timer);
  }, [clock, confirm]);
  useToastAtEach(state.canceled, 'floating.pair.canceled');
  useToastAtEach(state.expired, 'floating.pair.expired');
  useToastAtEach(state.wrongPick, 'floating.pair.wrongPick');

  /** While pairing is off, no code is asked for, so none can fail either. */
  function openQr(): void {}

  async function copyLink(): Promise<void> {
    if (!code) return;
    try {
      await navigator.clipboard.writeText(code.linkUrl);
      showToast(live, t('floating.pair.copied'), 'success');
    } catch {
      showToast(live, t('floating.pair.copyFailed'), 'error');
    }
  }

  // Only a reply with the state `active` to a yes counts as allowed. Any other reply to a yes is
  // `wrong-pick` if digits were sent along, and `denied-or-stale` if not, as is every reply to a
  // no and every failed call.
  async function answer(allow: boolean, pairId: string, checkDigits?: string): Promise<void> {
    try {
      const reply = await api.confirmPair(interviewId, pairId, allow, checkDigits);
      if (allow && isRecord(reply) && reply.state === 'active') dispatch({ type: 'allowed' });
      else dispatch({ type: allow && checkDigits ? 'wrong-pick' : 'denied-or-stale' });
    } catch {
      dispatch({ type: 'denied-or-stale' });
    }
  }

  // The state changes at once, without waiting for the server, and a failed request doesn't change
  // it back.
  function disconnect(): void {
    dispatch({ type: 'disconnected' });
    api.disconnectPair(interviewId).catch(() => {});
  }

  const dismissCreateFailed = () => setCreateFailed(false);
  const offer = { openQr, copyLink, createFailed, dismissCreateFailed };
  return { state, dispatch, ...offer, answer, disconnect };
}

function hear(dispatch: (event: PhonePairEvent) => void, raw: unknown): void {
  const update = acceptPairUpdate(raw);
  if (update) dispatch({ type: 'update', update });
}

/**
 * Takes a count and not a flag, so that a second occurrence, from 1 to 2, runs the effect and
 * shows the toast again. The initial 0 shows none.
 */
function useToastAtEach(count: number, text: TextKey): void {
  const live = useLive();
  useEffect(() => {
    if (count > 0) showToast(live, t(text));
  }, [live, count, text]);
}
