import type { Said } from '#shared/launch/job-form';
import type { LaunchForm } from '#shared/launch/launch-form';
import type { Opening } from '../../frame/hooks/use-hand-off';
import type { FormName } from '../../frame/session/form-memory';
import type { StartState } from '../start/start-state';

interface LaunchDraft extends Said<LaunchForm> {
  readonly opening: Opening;
  readonly start: StartState;
}

/** What the launch page holds, for the next visit and for a restart. */
export const LAUNCH_FORM: FormName<LaunchDraft> = 'launch';
