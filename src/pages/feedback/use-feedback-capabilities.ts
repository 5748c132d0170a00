import { useEffect } from 'react';
import type { FeedbackCapabilities } from '#shared/api/capabilities';
import { failureStatus } from '#shared/api/failure-status';
import {
  capabilitiesAfterError,
  FEEDBACK_CAPS_OFF,
  normalizeFeedbackCapabilities,
} from '#shared/feedback/capabilities';
import { api } from '../frame/api/api';
import { useAsyncViewScope } from '../frame/hooks/use-async-view-scope';
import { useOnWindowFocus } from '../frame/hooks/use-on-window-focus';
import { onServerBack } from '../frame/root/server-reach';
import { useAuthStore } from '../frame/session/auth-store';
import { useFeedbackDrawerStore } from './drawer-store';

/** All off until the server has said otherwise to this very user. */
export function useFeedbackCapabilities(): FeedbackCapabilities {
  const scope = useFeedbackScope();
  return useFeedbackDrawerStore(({ known }) =>
    known?.scope === scope ? known.caps : FEEDBACK_CAPS_OFF,
  );
}

/** Keeps the capabilities current for everybody; for the drawer's host. */
export function useFeedbackCapabilitiesSync(): void {
  const token = useAuthStore((session) => session.token);
  const view = useAsyncViewScope(`feedback-capabilities:${token}`);
  const scope = useFeedbackScope();
  const { tick, refresh } = useFeedbackDrawerStore();
  useOnWindowFocus(refresh);
  useEffect(() => onServerBack(() => refresh()), [refresh]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new tick is the order to read again
  useEffect(() => {
    if (scope === null) return;
    const isWanted = view.begin('capabilities');
    void readCapabilities(scope).then((caps) => {
      if (isWanted()) useFeedbackDrawerStore.getState().setKnown({ scope, caps });
    });
  }, [view, scope, tick]);
}

/**
 * Without the token: a new one has the capabilities read again, but must not take them away
 * meanwhile, or a renewal would close the drawer over what is being written.
 */
function useFeedbackScope(): string | null {
  return useAuthStore(({ user, token }) =>
    user && token ? [api.getBaseURL(), user.id].join('|') : null,
  );
}

async function readCapabilities(scope: string): Promise<FeedbackCapabilities> {
  try {
    return normalizeFeedbackCapabilities(await api.getFeedbackCapabilities());
  } catch (error) {
    const { known } = useFeedbackDrawerStore.getState();
    const previous = known?.scope === scope ? known.caps : undefined;
    return capabilitiesAfterError(previous, failureStatus(error));
  }
}
