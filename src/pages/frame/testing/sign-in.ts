/*
 * Puts a signed-in user straight into the page's auth store, for tests that need an account but no
 * server.
 */
import { act } from '@testing-library/react';
import type { UserProfile } from '#shared/api/session';
import { useAuthStore } from '../session/auth-store';

const PROFILE: Omit<UserProfile, 'id'> = {
  phone: '19900001234',
  nickname: '林知夏',
  avatarUrl: null,
  wechatBound: false,
  alipayBound: false,
  douyinBound: false,
  createdAt: '2026-02-27T12:06:41.318Z',
};

/** Somebody signs in, without asking a server. */
export function signIn(id: string): void {
  // The type of the profile leaves out the id, so the spread can't replace the one given here.
  const user = { id, ...PROFILE };
  // Inside act, components that follow the store have redrawn before the test goes on.
  act(() => useAuthStore.setState({ token: `token of ${id}`, user, isLoggedIn: true }));
}
