import { act } from '@testing-library/react';
import { post } from '#shared/api/call';
import type { RefreshedTokens } from '#shared/api/session';
import { matchRoute, type Route } from '../../../../stand-ins/server/routes';
import type { RunningServer } from '../../../../stand-ins/server/server';
import { api } from '../../frame/api/api';
import { useAuthStore } from '../../frame/session/auth-store';

/** Gets the next tokens, and gives the way to put them to use at the very moment that a test is about. */
export async function prepareRenewal(): Promise<() => void> {
  const { refreshToken } = useAuthStore.getState();
  const renewed = await api.send(post<RefreshedTokens>('/auth/refresh', { refreshToken }));
  return () => act(() => useAuthStore.setState(renewed));
}

export function bodiesSent<Body = unknown>(server: RunningServer, route: Route): Body[] {
  return server.log
    .filter(({ request }) => {
      const [method = '', path = ''] = request.split(/[ ?]/);
      return matchRoute(route, method, path);
    })
    .map(({ body }) => body as Body);
}
