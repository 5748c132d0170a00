import type { LiveContext } from '../activity/live-context';

/** The interview for which pictures are taken. */
export interface CaptureContext {
  readonly token: string;
  readonly interviewId: string;
  /** Its answers draw on knowledge bases, so its pictures take that road. */
  readonly knowledge: boolean;
  /** False once the interview has ended or another has begun: late work is thrown away then. */
  isCurrent(): boolean;
}

/** Tells the floating window. */
export type Notify = LiveContext['notify'];

let current: CaptureContext | undefined;

export const currentCaptureContext = (): CaptureContext | undefined => current;

/** Nothing can be captured for an interview without a login, or the other way round. */
export function setScreenshotContext(
  token: string | undefined,
  interviewId: string | undefined,
  knowledge = false,
): void {
  const next: CaptureContext | undefined =
    token && interviewId
      ? { token, interviewId, knowledge, isCurrent: () => current === next }
      : undefined;
  current = next;
}

export function forgetCaptureContext(): void {
  current = undefined;
}
