/** What starting and quitting do for this area. */

export function notePromptVariant(): void {}

export function startInstallFunnel(): void {}
