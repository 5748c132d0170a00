let ready = false;

export function isReady(): boolean {
  return ready;
}

export function becomeReady(): void {
  ready = true;
}

/** Most of the real shell refuses to work before it is ready, so a core that hurries fails here. */
export function needReady(part: string): void {
  if (!ready) throw new Error(`${part} can't be used before the application is ready`);
}
