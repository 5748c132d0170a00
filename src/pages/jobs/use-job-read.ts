import { useQuery, useQueryClient } from '@tanstack/react-query';
import { App } from 'antd';
import { isMissing } from '#shared/api/failure';
import { jobTargetErrorText } from '#shared/jobs/errors';
import { t } from '#shared/text/i18n';
import { readAnew } from '../frame/query/read-anew';

interface JobRead<Data> {
  /** What was read last; it stays when a later read fails. */
  data: Data | undefined;
  /** Nothing could be read, and nothing is under way. */
  failed: boolean;
  /** It failed because there is no such job any more. */
  isDeleted: boolean;
  /** Reads anew; an answer that is still on its way counts no more. Never fails. */
  reload(): Promise<void>;
  /** Takes in what the server has just agreed to, in case the next read fails. */
  amend(change: (data: Data) => Data): void;
}

/** Jobs as the server has them, read with each visit. A failure is told at once, a row of them once. */
export function useJobRead<Data>(
  name: string,
  read: () => Promise<Data>,
  enabled = true,
): JobRead<Data> {
  const { message } = App.useApp();
  const client = useQueryClient();
  const queryKey = ['account', 'job-target', 'shown', name];
  const { data, error, isError, isFetching } = useQuery({
    queryKey,
    enabled,
    staleTime: 0,
    gcTime: 0,
    retry: false,
    async queryFn({ signal }) {
      const { errorUpdatedAt = 0, dataUpdatedAt = 0 } = client.getQueryState(queryKey) ?? {};
      const isTold = errorUpdatedAt > dataUpdatedAt;
      try {
        return await read();
      } catch (error) {
        const isGone = isMissing(error);
        // That it is gone stands in the place of a job that was never shown.
        if (!signal.aborted && !isTold && !(isGone && dataUpdatedAt === 0))
          message.error(jobTargetErrorText(error, t(isGone ? 'jobs.gone' : 'jobs.loadFailed')));
        throw error;
      }
    },
  });

  const failed = isError && !isFetching && data === undefined;
  return {
    data,
    failed,
    isDeleted: failed && isMissing(error),
    reload: () => readAnew(client, queryKey),
    amend(change) {
      client.setQueryData<Data>(queryKey, (old) => old && change(old));
    },
  };
}
