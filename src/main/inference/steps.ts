/** What starting and quitting do for this area. */

export function scheduleSttWarmUp(): void {}

export function disposeSharedInferenceHost(): void {}
