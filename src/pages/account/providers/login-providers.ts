import { useEffect } from 'react';
import { create } from 'zustand';
import { LOGIN_PROVIDERS, type LoginProvider } from '#shared/api/session';
import { singleFlight } from '#shared/session/session-refresh';
import { api } from '../../frame/api/api';
import { pageClock } from '../../frame/time/page-clock';

const LOGIN_PROVIDERS_TTL_MS = 300_000;

const useOffer = create(() => ({
  providers: [] as LoginProvider[],
  readAtMs: Number.NEGATIVE_INFINITY,
}));

/** Without an answer none is offered: the phone always works. */
const readOffer = singleFlight(async () => {
  const offer = await api.getAuthProviders().catch(() => undefined);
  useOffer.setState({
    providers: LOGIN_PROVIDERS.filter((provider) => offer?.[`${provider}Login`] === true),
    readAtMs: pageClock.now(),
  });
});

/** The other providers through which the server lets people sign in. */
export function useLoginProviders(): readonly LoginProvider[] {
  useEffect(() => {
    if (pageClock.now() - useOffer.getState().readAtMs >= LOGIN_PROVIDERS_TTL_MS) void readOffer();
  }, []);
  return useOffer(({ providers }) => providers);
}
