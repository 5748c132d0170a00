/*
 * Settles the interview ends still held, once at mount and again whenever the core reports an end.
 * Both ways go through settled, which may warn and open another page. If the last try failed, the
 * server's return starts another, whose result is not shown.
 */
import { App } from 'antd';
import { useEffect, useEffectEvent } from 'react';
import { useLocation, useNavigate } from 'react-router-dom';
import type { NativeEndResolution } from '#shared/interview/held-ends';
import type { InterviewEndedNotice } from '#shared/interview/live-state';
import { t } from '#shared/text/i18n';
import { api } from '../api/api';
import { resolveNativeEnds } from '../api/held-ends';
import { core } from '../bridge';
import type { AsyncViewScope } from '../hooks/async-view-scope';
import { useAsyncViewScope } from '../hooks/use-async-view-scope';
import { onServerBack } from '../root/server-reach';
import { useAuthStore } from '../session/auth-store';
import { destinationAfterInterview } from './after-interview';

/** Takes people to where an interview leaves them, also one that ended while this window was closed. */
export function useInterviewEnds(): void {
  const token = useAuthStore((session) => session.token);
  const scope = useAsyncViewScope(`interview-ends:${token}`);
  const { message } = App.useApp();
  const { pathname } = useLocation();
  const navigate = useNavigate();

  // As an effect event it sees the path of the latest render without being a dependency, so
  // changing pages neither settles again nor subscribes anew.
  const settled = useEffectEvent((ends?: NativeEndResolution, notice?: InterviewEndedNotice) => {
    if (ends?.volatile) {
      // The fixed key makes a repeated warning replace the one on show.
      message.warning({ key: 'native-end-volatile', content: t('layout.main.endNotSaved') });
    }
    const endedId = ends?.notice ?? null;
    const destination = destinationAfterInterview({ notice, endedId, path: pathname });
    if (!destination) return;
    // Nobody waits for the profile: if it can't be read, people are still taken on.
    useAuthStore
      .getState()
      .refreshProfile()
      .catch(() => {});
    navigate(destination.path, { state: destination.state });
  });

  useEffect(() => {
    // Cleared when a try begins, so a server that comes back meanwhile doesn't start a second one
    // beside it.
    let hasFailed = false;
    const resolve = async (): Promise<NativeEndResolution | undefined> => {
      hasFailed = false;
      const ends = await resolveNativeEnds(api.signInScope()).catch(() => undefined);
      hasFailed = !ends;
      return ends;
    };
    const settle = async (scope: AsyncViewScope, notice?: InterviewEndedNotice): Promise<void> => {
      // Captured before the wait, because the scope may have changed by the time the answer is
      // there.
      const isWanted = scope.capture();
      const ends = await resolve();
      // A failed try gives no ends, but the notice alone may still lead somewhere.
      if (isWanted()) settled(ends, notice);
    };
    void settle(scope);
    // An event without a notice becomes an empty one, which keeps it apart from the call at mount,
    // where notice is undefined.
    const endHearing = core().on('interview:ended', (notice) => void settle(scope, notice ?? {}));
    // By then people may be at something else, so this leads them nowhere.
    const endWaiting = onServerBack(() => hasFailed && void resolve());
    return () => {
      endHearing();
      endWaiting();
    };
  }, [scope]);
}
