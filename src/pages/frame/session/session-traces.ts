import { clearAllLastConfigs } from '#shared/launch/last-config';
import { clearRelaunchResume } from '#shared/permissions/relaunch-markers';
import type { Clock } from '#shared/time/clock';
import { tryCore } from '../bridge';
import { forgetForms, noteUser } from './kept-forms';
import { loginKind } from './login-kind';
import type { SessionEvents } from './session-events';

/** What every window does about a login and a sign-out, whichever areas it has loaded. */
export function keepSessionTraces(events: SessionEvents, clock: Clock): void {
  events.signedIn.on(({ user, isNewUser }) => {
    void tryCore('statistics:login-kind', loginKind(isNewUser, user, clock.now()));
    void tryCore('attribution:clear');
    clearAllLastConfigs(localStorage, user.id);
  });
  events.accountChanged.on(({ userId }) => noteUser(userId));
  events.signedOut.on(({ reason }) => {
    if (reason === 'logout') {
      forgetForms();
      clearRelaunchResume(localStorage);
      clearAllLastConfigs(localStorage);
    }
    void tryCore('interview:drop-login', reason);
  });
}
