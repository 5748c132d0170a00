import { isRecord } from '#shared/is-record';

/** What another page asks of the jobs page, in the navigation state. */
export interface JobsPageState {
  openJobId?: string;
  openJobTab?: 'prep';
  /** Adds a job in order to tailor a résumé for it. */
  addJobForResumeId?: string;
}

export function readJobsPageState(state: unknown): JobsPageState {
  const { openJobId, openJobTab, addJobForResumeId } = isRecord(state) ? state : {};
  return {
    ...(typeof openJobId === 'string' && { openJobId }),
    ...(openJobTab === 'prep' && { openJobTab }),
    ...(typeof addJobForResumeId === 'string' && { addJobForResumeId }),
  };
}
