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

test('numbers are taken as people and their keyrings write them', () => {
  expect(['+86 199-0000-1234', '199 0000 12345', '手机'].map(phoneDigits)).toEqual([
    PHONE,
    PHONE,
    '',
  ]);
  expect(codeDigits('246 8101')).toBe('246810');
});
