import { useQuery, useQueryClient } from '@tanstack/react-query';
import { App } from 'antd';
import { jobTargetErrorText } from '#shared/jobs/errors';
import { t } from '#shared/text/i18n';

interface JobRead<Data> {
  /** What was read last; it stays when a later read fails. */
  data: Data | undefined;
  /** Nothing could be read, and nothing is under way. */
  failed: boolean;
  /** Reads anew; an answer that is still on its way counts no more. Never fails. */
  reload(): Promise<void>;
  /** Takes in what the server has just agreed to, in case the next read fails. */
  amend(change: (data: Data) => Data): void;
}

/** Jobs as the server has them, read with each visit. A failure is told at once. */
export function useJobRead<Data>(
  name: string,
  read: () => Promise<Data>,
  enabled = true,
): JobRead<Data> {
  const { message } = App.useApp();
  const client = useQueryClient();
  const queryKey = ['account', 'job-target', 'shown', name];
  const { data, isError, isFetching } = useQuery({
    queryKey,
    enabled,
    staleTime: 0,
    gcTime: 0,
    retry: false,
    async queryFn({ signal }) {
      try {
        return await read();
      } catch (error) {
        if (!signal.aborted) message.error(jobTargetErrorText(error, t('jobs.loadFailed')));
        throw error;
      }
    },
  });

  return {
    data,
    failed: isError && !isFetching && data === undefined,
    async reload() {
      // By itself a first read would be waited for, though it began before the change.
      await client.cancelQueries({ queryKey });
      await client.invalidateQueries({ queryKey });
    },
    amend(change) {
      client.setQueryData<Data>(queryKey, (old) => old && change(old));
    },
  };
}
