import { act } from '@testing-library/react';
import { onTestFinished, vi } from 'vitest';
import { LOGIN } from '../../../../stand-ins/server/seed';
import type { RunningServer } from '../../../../stand-ins/server/server';
import { api } from '../api/api';
import { useServerReach } from '../root/server-reach';
import { useAuthStore } from '../session/auth-store';

const DEVICE = 'a'.repeat(64);

/** Somebody whom the server knows signs in. Any other phone than the seeded one has an empty account. */
export function signInOn(server: RunningServer, phone = LOGIN.phone): void {
  api.setClientIdentity({ 'X-Device-Fingerprint': DEVICE });
  const { token, refreshToken = null, user } = server.steer.signIn(phone, DEVICE);
  act(() => useAuthStore.setState({ token, refreshToken, user, isLoggedIn: true }));
}

/** The next such request is answered as ever, but the page gets the reply only when the test says so. */
export function holdReply(name: keyof typeof api): {
  answered: Promise<void>;
  deliver(): Promise<void>;
} {
  const endpoints = api as unknown as Record<typeof name, (...args: unknown[]) => Promise<unknown>>;
  const send = endpoints[name];
  let noteAnswer = (): void => {};
  let letThrough = (): void => {};
  const answered = new Promise<void>((resolve) => {
    noteAnswer = resolve;
  });
  const delivered = new Promise<void>((resolve) => {
    letThrough = resolve;
  });
  const spy = vi.spyOn(endpoints, name).mockImplementationOnce((...args) =>
    send(...args).finally(() => {
      noteAnswer();
      return delivered;
    }),
  );
  onTestFinished(() => spy.mockRestore());
  return {
    answered,
    async deliver() {
      await answered;
      await act(async () => {
        letThrough();
        // Queries tell their pages from a timer.
        await new Promise((resolve) => setTimeout(resolve, 20));
      });
    },
  };
}

/** The server answers again after trouble, as the watch over it would have found out. */
export function serverIsBack(): void {
  for (const isInDoubt of [true, false]) act(() => useServerReach.setState({ isInDoubt }));
}
