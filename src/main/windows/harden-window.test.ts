/*
 * Applies the global hardening once to a mocked electron and then plays the shell's part. The
 * mocks keep the handlers that the application registers, and the tests call those handlers with
 * made-up responses and permission requests to see what comes back.
 */
import type { OnHeadersReceivedListenerDetails } from 'electron';
import { beforeAll, expect, test, vi } from 'vitest';
import { applyGlobalHardening } from './harden-window';

const LOGIN_FRAME = 'https://open.weixin.qq.com/connect/qrconnect';
const WAY_BACK = 'https://api.example/api/v1/auth/wechat/callback';

type Headers = Record<string, string[]>;

/** The shell with what the application has asked of it. */
const shell = vi.hoisted(() => ({
  rewrite: vi.fn(),
  mayAsk: vi.fn(),
  mayUse: vi.fn(),
}));

// The callback address below lies on this origin, which makes it a page of ours and not of the
// login service.
vi.mock('../config/load-config', () => ({ appConfig: { apiOrigin: 'https://api.example' } }));
vi.mock('electron', () => ({
  app: { isPackaged: true },
  Menu: { setApplicationMenu: () => {}, buildFromTemplate: () => {} },
  session: {
    defaultSession: {
      webRequest: { onHeadersReceived: shell.rewrite },
      setPermissionRequestHandler: shell.mayAsk,
      setPermissionCheckHandler: shell.mayUse,
    },
  },
}));

// Once is enough and also all that works: a second call returns early and registers nothing.
beforeAll(() => applyGlobalHardening());

/** The headers that reach a frame for what a server sent. */
function headersIn(frame: 'mainFrame' | 'subFrame', url: string, sent: Headers): Headers {
  const response = { resourceType: frame, url, responseHeaders: sent };
  let arrived = sent;
  // An answer without headers means that the shell leaves them as the server sent them, so `sent`
  // stands in for it.
  shell.rewrite.mock.lastCall?.[0](
    response as unknown as OnHeadersReceivedListenerDetails,
    (answer: { responseHeaders?: Headers }) => {
      arrived = answer.responseHeaders ?? sent;
    },
  );
  return arrived;
}

test('our content policy takes the place of any other, but for the login page of others', () => {
  // The lower-case name shows that the old policy is dropped whatever its case, while Server
  // passes untouched.
  const sent = { 'content-security-policy': ['default-src *'], Server: ['any'] };
  const ours = {
    Server: ['any'],
    'Content-Security-Policy': [expect.stringMatching(/^default-src 'self'; .*;$/)],
  };
  expect(headersIn('subFrame', LOGIN_FRAME, sent)).toEqual(sent);
  expect(headersIn('subFrame', WAY_BACK, sent)).toEqual(ours);
  // The same address as the main frame gets our policy: the exception holds for subframes only.
  expect(headersIn('mainFrame', LOGIN_FRAME, sent)).toEqual(ours);
});

test('a page of ours may use the microphone, the login page of others may not', () => {
  const granted = (requestingUrl: string) => {
    const answer = vi.fn();
    shell.mayAsk.mock.lastCall?.[0]({}, 'media', answer, { requestingUrl });
    // The check handler is given just an origin, the request handler the full address; both must
    // come to the same verdict.
    const used = shell.mayUse.mock.lastCall?.[0]({}, 'media', new URL(requestingUrl).origin, {});
    return [answer.mock.lastCall?.[0], used];
  };
  expect(granted('file:///opt/Quorvel/dist/renderer/index.html')).toEqual([true, true]);
  expect(granted(LOGIN_FRAME)).toEqual([false, false]);
});
