/** What starting and quitting do for this area. */

export function initReminderScheduler(): void {}

export function stopReminderScheduler(): void {}
