let quitting = false;

/** Once true, always true: windows close instead of hiding, and none is made any more. */
export function isAppQuitting(): boolean {
  return quitting;
}

export function markAppQuitting(): void {
  quitting = true;
}
