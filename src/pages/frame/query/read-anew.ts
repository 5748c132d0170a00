import type { QueryClient, QueryKey } from '@tanstack/react-query';

/** For what has just changed: reads it again wherever it is shown, and as old everywhere else. */
export async function readAnew(client: QueryClient, queryKey: QueryKey): Promise<void> {
  // A first read that is still under way would be joined, and may be older than the change.
  await client.cancelQueries({ queryKey });
  await client.invalidateQueries({ queryKey }, { cancelRefetch: false });
}
