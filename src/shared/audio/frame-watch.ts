/** A working output delivers chunks even while it is silent. */
const INTERVIEWER_NO_FRAMES_MS = 15_000;

interface InterviewerFrameWatch {
  readonly flowing: boolean;
  reset(now: number): void;
  note(now: number): void;
  /** Gives the verdict when it has changed. */
  check(now: number): boolean | null;
}

/** Notices that the system output has stopped delivering, and that it has come back. */
export function createInterviewerFrameWatch(
  thresholdMs = INTERVIEWER_NO_FRAMES_MS,
): InterviewerFrameWatch {
  let lastFrameAt = 0;
  let flowing = true;
  return {
    get flowing() {
      return flowing;
    },
    reset(now) {
      lastFrameAt = now;
      flowing = true;
    },
    note(now) {
      lastFrameAt = now;
    },
    check(now) {
      const verdict = now - lastFrameAt < thresholdMs;
      if (verdict === flowing) return null;
      flowing = verdict;
      return verdict;
    },
  };
}
