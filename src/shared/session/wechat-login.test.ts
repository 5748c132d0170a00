import { expect, test } from 'vitest';
import { markRateLimited, markServerFallback } from '#shared/api/server-error-fallback';
import { loginErrorText } from '#shared/session/wechat-login';

const marked = (mark: (error: Error) => void): Error => {
  const error = new Error();
  mark(error);
  return error;
};

test.each([
  ['words for people', new Error(' 该微信已绑定其他账号 '), '该微信已绑定其他账号'],
  ['a bare text', '绑定已过期', '绑定已过期'],
  ['words for developers', new Error('ticket not found'), '登录失败'],
  ['too many requests', marked(markRateLimited), '操作较频繁，请稍后再试。'],
  ['our own words for a server in trouble', marked(markServerFallback), '登录失败'],
  ['nothing', undefined, '登录失败'],
])('of %s', (_, raw, text) => {
  expect(loginErrorText(raw, '登录失败')).toBe(text);
});
