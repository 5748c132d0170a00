import * as v from 'valibot';
import { fieldsOf } from '#shared/base/is-record';

const INTENT = v.partial(
  v.object({
    openScheduleId: v.string(),
    // While the job's other rounds aren't known, nobody can say which one it is.
    newRound: v.object({
      jobTargetId: v.string(),
      roundNo: v.optional(v.number()),
      roundLabel: v.optional(v.string()),
    }),
    paste: v.boolean(),
    export: v.boolean(),
  }),
);

/** What the schedule is asked to open. */
export type SchedulePanelIntent = v.InferOutput<typeof INTENT>;

export type NewRound = NonNullable<SchedulePanelIntent['newRound']>;

/** Other pages ask in the navigation state: by `scheduleIntent`, or for one round by its id alone. */
export function readScheduleIntent(state: unknown): SchedulePanelIntent | undefined {
  const { openScheduleId, scheduleIntent } = fieldsOf(state);
  if (v.is(INTENT, scheduleIntent)) return scheduleIntent;
  return typeof openScheduleId === 'string' ? { openScheduleId } : undefined;
}
