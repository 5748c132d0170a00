/** What starting and quitting do for this area. */

export function registerPracticeIPC(): void {}

export function endPracticeBeforeQuit(): void {}
