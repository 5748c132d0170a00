/*
 * Checks the parsing of pairing statuses and the reducer behind it, mostly by playing server
 * messages through both in order.
 */
import { expect, test } from 'vitest';
import {
  acceptPairUpdate,
  initialPhonePair,
  type PhonePairState,
  parsePairCode,
  phonePairReducer,
} from '#shared/interview/phone-pair';

const pending = { state: 'pending', pairId: 'p1', expiresIn: 60, device: { os: 'iOS' } };

/**
 * A refused status leaves the state as it was, as the reducer can't take undefined.
 */
function hear(state: PhonePairState, raw: unknown): PhonePairState {
  const update = acceptPairUpdate(raw, true);
  return update ? phonePairReducer(state, { type: 'update', update }) : state;
}

test('as the application ships, no status is accepted', () => {
  expect(acceptPairUpdate(pending)).toBeUndefined();
});

test('a status keeps what is sound of it', () => {
  expect(acceptPairUpdate({ state: 'active' }, true)).toEqual({ state: 'paired' });
  expect(acceptPairUpdate({ ...pending, expiresIn: 0 }, true)).toBeUndefined();
  // The repeated `11` costs the whole list of choices, not the pairing. `toEqual` overlooks keys
  // that are undefined.
  expect(acceptPairUpdate({ ...pending, checkChoices: ['11', '11', '12'] }, true)).toEqual({
    ...pending,
    device: { os: 'iOS', browser: 'other' },
  });
});

test('a phone is asked about once, and only an offer on show can expire', () => {
  const code = parsePairCode({ pairUrl: 'https://example.test/p' });
  if (!code) throw new Error('The offer was refused');
  const offered = phonePairReducer(initialPhonePair, { type: 'qr-ready', code });
  // The second `expired` finds no offer, so the count stays at 1.
  const expired = hear(hear(offered, { state: 'expired' }), { state: 'expired' });
  expect(expired).toMatchObject({ code: undefined, expired: 1 });

  const asked = hear(hear(offered, pending), { state: 'active' });
  expect(asked).toMatchObject({ code: undefined, confirm: { pairId: 'p1' }, linked: false });
  // The server repeats `p1` after the decision; it must not be asked about again.
  const allowed = hear(phonePairReducer(asked, { type: 'allowed' }), pending);
  expect(allowed).toMatchObject({ confirm: undefined, linked: true });
});
