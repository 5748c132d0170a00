import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { expect } from 'vitest';
import { post } from '#shared/api/call';
import type { RefreshedTokens } from '#shared/api/session';
import { matchRoute, type Route } from '../../../../stand-ins/server/routes';
import type { RunningServer } from '../../../../stand-ins/server/server';
import { api } from '../../frame/api/api';
import { useAuthStore } from '../../frame/session/auth-store';

/** As the session check does it, when a token is a day old. */
export async function renewToken(): Promise<void> {
  const { refreshToken } = useAuthStore.getState();
  const renewed = await api.send(post<RefreshedTokens>('/auth/refresh', { refreshToken }));
  act(() => useAuthStore.setState(renewed));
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
