import { fieldsOf } from '#shared/base/is-record';
import { readScheduleIntent, type SchedulePanelIntent } from '#shared/schedule/intent';

/** What another page asks of the jobs page, in the navigation state. */
export interface JobsPageState {
  openJobId?: string;
  openJobTab?: 'prep';
  /** Adds a job in order to tailor a résumé for it. */
  addJobForResumeId?: string;
  /** Short for an intent that only opens this round. */
  openScheduleId?: string;
  scheduleIntent?: SchedulePanelIntent;
}

export function readJobsPageState(state: unknown): JobsPageState {
  const { openJobId, openJobTab, addJobForResumeId } = fieldsOf(state);
  const scheduleIntent = readScheduleIntent(state);
  return {
    ...(scheduleIntent && { scheduleIntent }),
    ...(typeof openJobId === 'string' && { openJobId }),
    ...(openJobTab === 'prep' && { openJobTab }),
    ...(typeof addJobForResumeId === 'string' && { addJobForResumeId }),
  };
}
