/** What starting and quitting do for this area. */

export function registerInterviewIPC(): void {}

export function prepareInterruptedSttReport(): void {}

export function recordInterruptedEnd(): void {}

export function sendInterruptedSttReport(): void {}
