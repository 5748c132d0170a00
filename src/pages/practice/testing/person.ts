import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { expect } from 'vitest';
import { matchRoute, type Route } from '../../../../stand-ins/server/routes';
import { LOGIN } from '../../../../stand-ins/server/seed';
import type { RunningServer } from '../../../../stand-ins/server/server';
import { useAuthStore } from '../../frame/session/auth-store';

/** For somebody who is signed in already, this is a new token. */
export function signInAt(server: RunningServer, phone = LOGIN.phone): string {
  const { token, user } = server.steer.signIn(phone, 'a'.repeat(64));
  act(() => useAuthStore.setState({ token, user, isLoggedIn: true }));
  return user.id;
}

/** The last button with this text, which is a dialog's if one is open, as soon as it is enabled. */
export async function press(text: string): Promise<void> {
  const button = await waitFor(() => {
    const found = screen.getAllByText(text).at(-1)?.closest('button');
    expect(found?.disabled).toBe(false);
    return found as HTMLButtonElement;
  });
  fireEvent.click(button);
}

export function bodiesSent<Body = unknown>(server: RunningServer, route: Route): Body[] {
  return server.log
    .filter(({ request }) => {
      const [method = '', path = ''] = request.split(/[ ?]/);
      return matchRoute(route, method, path);
    })
    .map(({ body }) => body as Body);
}
