/** What starting and quitting do for this area. */

export function registerAudioIPC(): void {}

export function registerAmbientIPC(): void {}

export function stopAudioPipeline(): void {}

export function waitForPendingSttReport(): void {}
