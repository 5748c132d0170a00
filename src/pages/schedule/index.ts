export { ROUND_FORM } from './form/use-round-form';
export { JobRoundsList } from './job-rounds-list';
export { SchedulePanel } from './schedule-panel';
export { useStartFromSchedule } from './start-from-schedule';
export { type ScheduleData, useJobSchedules } from './use-job-schedules';
