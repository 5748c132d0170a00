/** What starting and quitting do for this area. */

export function registerUpdaterIPC(): void {}

export function initUpdater(): void {}

export function startAnnouncementChecker(): void {}

export function stopUpdater(): void {}

export function stopAnnouncementChecker(): void {}
