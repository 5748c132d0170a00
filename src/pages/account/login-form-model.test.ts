/*
 * Checks the form model's pure functions by tables: which hints and what completeness a pair of
 * fields gives, and what remains of phones and codes that were typed or pasted.
 */
import { expect, test } from 'vitest';
import {
  codeDigits,
  EMPTY_LOGIN,
  isComplete,
  loginFormHints,
  phoneDigits,
  type SecretKind,
} from './login-form-model';

const PHONE = '19900001234';

// Hints and completeness are checked apart, since empty fields give no hint and still aren't
// complete. 72 characters are the longest password accepted, 73 the first refused.
test.each<[kind: SecretKind, phone: string, secret: string, hints: string[], complete: boolean]>([
  ['code', '', '', [], false],
  ['code', PHONE, '', [], false],
  ['code', PHONE, '24681', ['codeFormat'], false],
  ['code', PHONE, '246810', [], true],
  ['code', '12900001234', '2', ['phoneFormat', 'codeFormat'], false],
  ['password', PHONE, 'x', [], true],
  ['password', PHONE, 'x'.repeat(72), [], true],
  ['password', PHONE, 'x'.repeat(73), ['passwordTooLong'], false],
])('by %s with "%s" and "%s"', (kind, phone, secret, hints, complete) => {
  expect(loginFormHints(phone, secret, kind)).toEqual(hints);
  expect(isComplete({ ...EMPTY_LOGIN, tab: kind, phone, [kind]: secret })).toBe(complete);
});

// In the landline's row 86 is followed by ten digits only, so no whole mobile number stands behind
// it and the 86 stays.
test.each([
  ['+86 199-0000-1234', PHONE],
  ['\u202a+86 199\u00a00000\u00a01234\u202c', PHONE],
  ['\u200b+8619900001234', PHONE],
  ['(0086) 199 0000 1234', PHONE],
  ['86-19900001234', PHONE],
  ['１９９００００１２３４', PHONE],
  ['199 0000 12345', PHONE],
  ['手机', ''],
  // A landline's number becomes no mobile's.
  ['+86 10 6255 1234', '861062551234'],
])('the phone "%s" is taken as "%s"', (typed, taken) => {
  expect(phoneDigits(typed)).toBe(taken);
});

test.each([
  [`+86 ${PHONE}`, PHONE],
  [`0086${PHONE}`, PHONE],
  [`86${PHONE}5`, PHONE],
  // 186 1391 2345 without its first digit, which can still be put before it.
  ['8613912345', '8613912345'],
])('the phone "%s", typed digit by digit, becomes "%s"', (typed, taken) => {
  // Feeds each result back in, as the phone field does. After 86 and ten digits nothing is cut
  // yet; the eleventh makes the number whole and the 86 goes; a further 5 is then a twelfth digit
  // and is dropped.
  expect(Array.from(typed).reduce((value, sign) => phoneDigits(value + sign), '')).toBe(taken);
});

test.each([
  '246 8101',
  '２４６８１０',
  '5 分钟内有效的验证码：246810',
  '【Quorvel】您尾号 0000 的手机正在登录，验证码 246810（5 分钟内有效），客服 4000000000',
])('the code in "%s" is taken alone', (typed) => {
  // In "246 8101" no six digits stand together, so the first six of all digits are taken.
  expect(codeDigits(typed)).toBe('246810');
});
