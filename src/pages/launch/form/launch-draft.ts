import type { FormDraft } from '#shared/launch/stored-draft';
import type { Opening } from '../../frame/hooks/use-hand-off';
import type { FormName } from '../../frame/session/form-memory';
import type { StartState } from '../start/use-start';

interface LaunchDraft extends FormDraft {
  readonly opening: Opening;
  readonly start: StartState;
}

/** What the launch page holds, for the next visit and for a restart. */
export const LAUNCH_FORM: FormName<LaunchDraft> = 'launch';
