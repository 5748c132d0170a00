/*
 * Runs `copyLink` of the pairing hook twice, once with a working clipboard and once with a
 * refusing one, and reads the toast from the live state after each.
 */
import { act, renderHook } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { FakeCore } from '../../frame/testing/fake-core';
import { createLive } from '../live/live';
import { LiveContext } from '../live/live-context';
import { usePhonePairing } from './use-phone-pairing';

const CODE = { pairUrl: 'https://a.test/qr', linkUrl: 'https://a.test/link', expiresIn: 300 };

test('the link on show is copied, and a copy that fails says so', async () => {
  // Puts a clipboard stub on `navigator`, which the reading and the spy below both need.
  userEvent.setup();
  // Comes before the hook is rendered, since its first effect already calls `core()`.
  new FakeCore();
  const live = createLive(new FakeClock());
  const { result } = renderHook(() => usePhonePairing('interview'), {
    wrapper: ({ children }) => <LiveContext value={live}>{children}</LiveContext>,
  });
  // Without a code, `copyLink` returns at once and shows no toast.
  act(() => result.current.dispatch({ type: 'qr-ready', code: CODE }));

  await result.current.copyLink();
  expect(await navigator.clipboard.readText()).toBe(CODE.linkUrl);
  expect(live.get().toast).toMatchObject({
    type: 'success',
    text: expect.stringMatching(/^链接已复制/),
  });
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('denied'));
  await result.current.copyLink();
  expect(live.get().toast).toEqual({ type: 'error', text: '没能复制链接，请再试一次' });
});
