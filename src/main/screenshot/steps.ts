/** What starting and quitting do for this area. */

export function registerScreenshotIPC(): void {}

export function abortAllScreenshotRequests(): void {}
