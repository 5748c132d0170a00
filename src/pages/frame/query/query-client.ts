import { QueryClient } from '@tanstack/react-query';
import { shouldRetryQuery } from '#shared/query/retry';

/** A result younger than this is used as it is. */
const QUERY_STALE_MS = 30_000;
/** So long a result is kept that no page reads any more. */
const QUERY_GC_MS = 300_000;
const RETRY_DELAY_MS = 800;

/** Holds the server data that pages read again and again. */
export function createDesktopQueryClient(): QueryClient {
  return new QueryClient({
    defaultOptions: {
      queries: {
        // Without a network a read would otherwise wait for it for ever, where it can say that it failed.
        networkMode: 'always',
        staleTime: QUERY_STALE_MS,
        gcTime: QUERY_GC_MS,
        retry: shouldRetryQuery,
        retryDelay: RETRY_DELAY_MS,
        refetchOnWindowFocus: false,
        refetchOnReconnect: false,
      },
      mutations: { networkMode: 'always', retry: false },
    },
  });
}

/** The one of this page window. */
export const queryClient = createDesktopQueryClient();
