export { useStartFromSchedule } from './start-from-schedule';
export { type ScheduleData, useJobSchedules } from './use-job-schedules';
