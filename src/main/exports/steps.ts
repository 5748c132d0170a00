/** What starting and quitting do for this area. */

export function registerAccountExportIPC(): void {}

export function registerResumePdfIPC(): void {}
