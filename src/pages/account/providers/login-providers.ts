import { useQuery } from '@tanstack/react-query';
import { LOGIN_PROVIDERS, type LoginProvider } from '#shared/api/session';
import { QK } from '#shared/query/keys';
import { api } from '../../frame/api/api';

const LOGIN_PROVIDERS_TTL_MS = 300_000;

/**
 * The other providers through which the server lets people sign in. Without an answer none is
 * offered: the phone always works.
 */
export function useLoginProviders(): readonly LoginProvider[] {
  const { data: offer } = useQuery({
    queryKey: QK.authProviders,
    queryFn: () => api.getAuthProviders(),
    staleTime: LOGIN_PROVIDERS_TTL_MS,
  });
  return LOGIN_PROVIDERS.filter((provider) => offer?.[`${provider}Login`] === true);
}
