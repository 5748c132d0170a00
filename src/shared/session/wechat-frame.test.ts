import { expect, test } from 'vitest';
import {
  clearWechatCookies,
  isWechatFrameUrl,
  isWechatThirdPartyFrame,
} from '#shared/session/wechat-frame';

const API = 'https://api.example';

test.each([
  ['https://open.weixin.qq.com/connect/qrconnect?appid=wx1', true],
  ['https://open.weixin.qq.com/cgi-bin/readtemplate', false],
  ['http://open.weixin.qq.com/connect/qrconnect', false],
  ['https://open.weixin.qq.com:8443/connect/qrconnect', false],
  ['https://me@open.weixin.qq.com/connect/qrconnect', false],
  ['https://open.weixin.qq.com.evil.example/connect/qrconnect', false],
  [`https://open.weixin.qq.com/connect/${'x'.repeat(2048)}`, false],
  [`${API}/api/v1/auth/wechat/callback?code=1`, true],
  [`${API}/api/v1/auth/wechat/callback/more`, false],
  ['about:blank', false],
  [undefined, false],
])('an embedded frame may go to %s: %s', (address, allowed) => {
  expect(isWechatFrameUrl(address, API)).toBe(allowed);
});

test('a server on the own machine may send the frame back to its port', () => {
  const callback = 'http://127.0.0.1:3000/api/v1/auth/wechat/callback';
  expect(isWechatFrameUrl(callback, 'http://127.0.0.1:3000')).toBe(true);
  expect(isWechatFrameUrl(callback, undefined)).toBe(false);
});

test('every page of WeChat is a stranger, the way back to our server is none', () => {
  expect(isWechatThirdPartyFrame('https://open.weixin.qq.com/anything')).toBe(true);
  expect(isWechatThirdPartyFrame(`${API}/api/v1/auth/wechat/callback`)).toBe(false);
});

test('signing out forgets the cookies of WeChat and of nobody else', async () => {
  const removed: string[] = [];
  const count = await clearWechatCookies({
    get: async () => [
      { name: 'uin', domain: '.qq.com', path: '/' },
      { name: 'stuck', domain: 'open.weixin.qq.com', path: '/connect' },
      { name: 'sid', domain: 'Open.Weixin.QQ.com', path: '' },
      { name: 'other', domain: 'notqq.com', path: '/' },
      { name: 'local' },
    ],
    remove: async (url, name) => {
      if (name === 'stuck') throw new Error('in use');
      removed.push(`${name} ${url}`);
    },
  });
  expect(removed).toEqual(['uin https://qq.com/', 'sid https://open.weixin.qq.com/']);
  expect(count).toBe(2);
});
