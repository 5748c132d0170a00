import { followJobTargets } from '../frame/hooks/job-target-refresh';

const SCHEDULE_CHANGED_EVENT = 'qv:job-schedule-changed';
const SCHEDULE_SAVED_WITH_REMINDERS_EVENT = 'qv:job-schedule-saved-with-reminders';

/** To be called after every write that succeeded: whoever shows rounds reads them anew. */
export function notifyScheduleChanged(): void {
  window.dispatchEvent(new Event(SCHEDULE_CHANGED_EVENT));
}

export function notifySavedWithReminders(): void {
  window.dispatchEvent(new Event(SCHEDULE_SAVED_WITH_REMINDERS_EVENT));
}

/** A job that is deleted takes its rounds with it, so changes of the jobs count too. */
export function followSchedule(onChange: () => void): () => void {
  const ends = [follow(SCHEDULE_CHANGED_EVENT, onChange), followJobTargets(onChange)];
  return () => {
    for (const end of ends) end();
  };
}

export function followSavesWithReminders(onSave: () => void): () => void {
  return follow(SCHEDULE_SAVED_WITH_REMINDERS_EVENT, onSave);
}

function follow(name: string, listener: () => void): () => void {
  window.addEventListener(name, listener);
  return () => window.removeEventListener(name, listener);
}
