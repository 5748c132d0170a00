import { act } from '@testing-library/react';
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

export function bodiesSent<Body = unknown>(server: RunningServer, route: Route): Body[] {
  return server.log
    .filter(({ request }) => {
      const [method = '', path = ''] = request.split(/[ ?]/);
      return matchRoute(route, method, path);
    })
    .map(({ body }) => body as Body);
}
