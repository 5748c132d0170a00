import type { CaptureError } from '#shared/audio/capture';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import type { InterviewStartRequest } from '#shared/interview/context';
import type { InterviewEndedNotice } from '#shared/interview/live-state';
import type { InflightQa } from '#shared/questions/qa-save';
import type { Clock } from '#shared/time/clock';
import type { AudioStopOptions, LiveContext } from '../activity/live-context';
import type { EndKeeper } from './end-keeper';
import type { KeptRounds } from './interview-ends';
import type { ServerLink } from './server-link';
import type { OwnedSession } from './unsent-answers';

type Tell = <N extends EventName>(name: N, ...args: EventArgs<N>) => boolean;

export interface InterviewWindows {
  hasFloating(): boolean;
  /** Gives whether its page has loaded in time. */
  openFloating(onClosed: () => void): Promise<boolean>;
  raiseFloating(): void;
  closeFloating(): void;
  /** Gives whether there was a page to tell. */
  readonly tellFloating: Tell;
  tellAll<N extends EventName>(name: N, ...args: EventArgs<N>): void;
  minimizeMain(): void;
  /** Only a main window that is still there, and not while the user quits. */
  restoreMain(options: { inFront: boolean }): void;
  /**
   * Tells the main window's page, and brings the window forward, a new one if need be, unless the
   * user quits.
   */
  announceEnd(notice: InterviewEndedNotice): void;
}

/** Capture, recognition and what is made of the words. */
export interface Hearing {
  stopPreview(): void;
  setContext(start: InterviewStartRequest): void;
  start(start: InterviewStartRequest): Promise<boolean>;
  /** Why the start has just failed, if capture knows. */
  captureError(): CaptureError | null;
  /** Stops at once, and completes when the last words are on their way to the floating window. */
  stop(keep?: AudioStopOptions): Promise<void>;
  pause(): void;
  resume(): void;
  /** Drops the providers' sessions with whatever they still had to say. */
  abort(): void;
  /** Takes the login for the usage report now. Call what it gives after the stop. */
  prepareReport(interviewId: string, options?: { skipIfEmpty: boolean }): () => void;
  /** Logs the latencies in place of a report. */
  giveUpReport(): void;
}

export interface Screenshots {
  /** For this interview: by button, shortcut and spoken phrase. */
  offer(start: InterviewStartRequest): void;
  /** No new one can be taken, and those under way are dropped. */
  withdraw(): void;
  forgetLogin(): void;
}

/** Everything outside itself that a live interview moves. */
export interface Surroundings {
  /** Never set back. */
  readonly clock: Clock;
  readonly live: LiveContext;
  readonly windows: InterviewWindows;
  readonly hearing: Hearing;
  readonly screenshots: Screenshots;
  readonly ends: Pick<EndKeeper<InflightQa>, 'bindOwner' | 'commit'> & KeptRounds;
  linkToServer(interviewId: string, token: string): ServerLink;
  /** Gives the numbers of those that a firewall keeps back. */
  saveRounds(rounds: readonly InflightQa[]): Promise<number[]>;
  /** Writes down the answers that only the floating window has. Never fails, and takes a moment. */
  keepUnsavedRounds(whose: OwnedSession): Promise<void>;
  invalidateKnowledgeHistory(): void;
  isPracticeActive(): boolean;
  setInterviewActive(active: boolean): void;
  /** For the installation statistics. */
  noteFinished(): void;
  reportError(report: { kind: string; message: string }): void;
}

/** For giving things back: a step that fails must not keep the next one from running. */
export function runEach(...steps: (() => unknown)[]): void {
  const log = (error: unknown) => console.error('[Interview] a step of tidying up failed:', error);
  for (const step of steps) new Promise((resolve) => resolve(step())).catch(log);
}
