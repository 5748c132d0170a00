/*
 * Runs `explainFailure` over failures with and without a response and checks the text and codes it
 * leaves on the error. It changes the error in place and returns nothing, so the test reads the
 * same object afterwards.
 */
import { AxiosError } from 'axios';
import { expect, test } from 'vitest';
import { type ApiFailure, explainFailure } from './failure';

/**
 * Written out rather than imported, so a change of the wording shows up here.
 */
const FALLBACK = '服务暂时出了点问题，请稍后再试；一直不行可以在「意见反馈」里告诉我们';
const ours = { message: FALLBACK, messageIsFallback: true };
const RATE_LIMITED = '操作较频繁，请稍后再试。';

const reply = (status: number, data: unknown): Partial<ApiFailure> =>
  ({ response: { status, data } }) as Partial<ApiFailure>;
/**
 * For requests that asked for bytes. 'ID3' is no JSON, so parsing it throws, the body counts as
 * empty and the fallback text is used.
 */
const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);

test.each<[string, Partial<ApiFailure>, Partial<ApiFailure>]>([
  [
    'the words that the server has for people',
    reply(500, { message: '简历 not found', errorCode: 'GONE', activeMode: 'LIVE' }),
    { message: '简历 not found', errorCode: 'GONE', activeMode: 'LIVE' },
  ],
  [
    'ours in place of those for developers',
    reply(500, { message: 'null pointer', activeMode: 'OTHER' }),
    ours,
  ],
  ['ours for a page of a proxy', reply(502, '<h1>错误</h1>'), ours],
  [
    'patience',
    reply(429, ''),
    { message: RATE_LIMITED, messageIsFallback: true, rateLimited: true },
  ],
  [
    'words that came as bytes',
    reply(400, bytes('{"message":"语音已过期"}')),
    { message: '语音已过期' },
  ],
  ['ours for bytes without words', reply(400, bytes('ID3')), ours],
  ['a time-out', { code: 'ECONNABORTED' }, { message: '请求超时，请稍后重试' }],
  ['a lost connection', { code: 'ERR_NETWORK' }, { message: '网络异常，请检查网络后重试' }],
])('people read %s', (_what, failure, expected) => {
  // A case with a `code` and no `response` takes the early way out, where only the message is set.
  const error: ApiFailure = Object.assign(new AxiosError('Request failed'), failure);

  explainFailure(error);

  const { message, messageIsFallback, rateLimited, errorCode, activeMode } = error;
  // Only the fields that a case names are compared.
  expect({ message, messageIsFallback, rateLimited, errorCode, activeMode }).toMatchObject(
    expected,
  );
});
