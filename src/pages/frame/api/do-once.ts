import { isRefusal } from '#shared/api/failure';
import { lookBefore, sendOnce } from '#shared/api/repeat';
import { queryClient } from '../query/query-client';
import { pageClock } from '../time/page-clock';

/** What may be done though it failed. Kept with what is known of the account, it goes with it. */
const MAY_BE_DONE = ['account', 'may be done'];
/** Who tries once more does so soon. Later somebody may well want it a second time. */
queryClient.setQueryDefaults(MAY_BE_DONE, { gcTime: 1_800_000 });

/**
 * As `sendOnce`, also when it is tried again: what `look` couldn't tell after the last try, it tells
 * before the next. Until it can tell there is no next. `wanted` tells it from all others.
 */
export async function doOnce<Done>(
  wanted: object,
  send: () => Promise<Done>,
  look: () => Promise<Done | undefined>,
): Promise<Done> {
  const queryKey = [...MAY_BE_DONE, wanted];
  const forget = () => queryClient.removeQueries({ queryKey, exact: true });
  const isRepeat = queryClient.getQueryData(queryKey) === true;
  queryClient.setQueryData(queryKey, true);
  try {
    const found = isRepeat ? await lookBefore(pageClock, look) : undefined;
    const done = found ?? (await sendOnce(pageClock, send, look));
    forget();
    return done;
  } catch (error) {
    if (isRefusal(error)) forget();
    throw error;
  }
}
