const JOB_TARGET_REFRESH_EVENT = 'qv:job-target-refresh';

/** To be called whenever job targets have changed: whoever shows something of them reads anew. */
export function notifyJobTargetsChanged(): void {
  window.dispatchEvent(new Event(JOB_TARGET_REFRESH_EVENT));
}

export function followJobTargets(onChange: () => void): () => void {
  window.addEventListener(JOB_TARGET_REFRESH_EVENT, onChange);
  return () => window.removeEventListener(JOB_TARGET_REFRESH_EVENT, onChange);
}
