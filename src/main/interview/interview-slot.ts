import type { InterviewContext } from '#shared/interview/context';
import { LiveInterview } from './live-interview';
import { runEach, type Surroundings } from './surroundings';

/**
 * The one place for a live interview, and the ways out of it that have no page to help them.
 * Whoever waits for something looks afterwards whether its interview is still the current one.
 */
export class InterviewSlot {
  readonly around: Surroundings;
  #current: LiveInterview | undefined;
  #handedOver: Promise<void> = Promise.resolve();
  #leaving: Promise<void> | undefined;
  #signOuts = 0;

  constructor(around: Surroundings) {
    this.around = around;
  }

  get current(): LiveInterview | undefined {
    return this.#current;
  }

  /**
   * Completes when the window of an interview that was cut short has closed. A start has to wait for
   * that: the next interview would get this window.
   */
  get leaving(): Promise<void> | undefined {
    return this.#leaving;
  }

  /** Grows with each sign-out. A start that was asked for under another number has lost its login. */
  get signOuts(): number {
    return this.#signOuts;
  }

  /** Completes when the latest interview that was cut short has handed over its unsaved answers. */
  get handedOver(): Promise<void> {
    return this.#handedOver;
  }

  claim(context: InterviewContext): LiveInterview {
    const interview = new LiveInterview(context, this.around);
    this.#current = interview;
    this.around.setInterviewActive(true);
    return interview;
  }

  /** Frees the slot. Capture, the report, the recorded end and the windows are the caller's. */
  release(): void {
    const { live, screenshots, setInterviewActive } = this.around;
    this.#current?.close();
    this.#current = undefined;
    live.clearStoppedQASaveContext();
    runEach(screenshots.withdraw, screenshots.forgetLogin);
    setInterviewActive(false);
  }

  /**
   * Frees the slot, and gives back the main window that the start took away. Whoever still waits for
   * that start has to see what has come of it.
   */
  cleanUp(isAwaited = this.#current?.stage.kind === 'starting'): void {
    const wasTaken = this.#current !== undefined;
    this.release();
    if (wasTaken) runEach(() => this.around.windows.restoreMain({ inFront: isAwaited }));
  }

  /** Gives the sender of the usage report, which is to be called once capture has stopped. */
  prepareInterruptedReport(): () => void {
    const interview = this.#current;
    // An end has prepared a report of its own.
    if (!interview || interview.stage.kind === 'ending') return () => {};
    return this.around.hearing.prepareReport(interview.id, { skipIfEmpty: true });
  }

  /**
   * The end is on disk when this returns, and the answers that the server lacks a moment later. Both
   * are sent from there, the answers first.
   */
  recordInterruptedEnd(): Promise<void> {
    const whose = this.#current?.whose;
    if (whose) this.#handedOver = this.around.keepUnsavedRounds(whose);
    this.#current?.recordEnd({ notify: false });
    return this.#handedOver;
  }

  /** The page that asked for the start ends the interview on the server. */
  giveUpStart(): void {
    this.#stopAndReport();
    runEach(this.around.windows.closeFloating);
    this.cleanUp(true);
  }

  abandon(reason: 'no-floating' | 'end-stuck' | 'floating-closed'): void {
    console.warn(`[Interview] stale interview cleared: ${reason}`);
    runEach(
      () => this.around.reportError({ kind: 'interview_stale_cleared', message: reason }),
      () => this.#stopAndReport(),
      () => this.#leave(),
    );
  }

  /** The server has refused the login of an interview or a practice. Many may say so at once. */
  loginExpired(errorCode: string | undefined): void {
    const { hearing, screenshots, windows, clock } = this.around;
    if (!this.#dropLogin()) return;
    runEach(hearing.abort, screenshots.forgetLogin);
    windows.tellAll('interview:login-expired', errorCode ? { errorCode } : {});
    // Whoever met the refusal is in the middle of a step, on things that the teardown takes away.
    clock.setTimeout(() => this.#tearDown(), 0);
  }

  signedOut(): void {
    this.#signOuts++;
    this.#dropLogin();
    this.#tearDown();
  }

  /** Gives whether that is news. */
  #dropLogin(): boolean {
    const { live, invalidateKnowledgeHistory } = this.around;
    const isNews = !live.authExpiredTerminated;
    live.dropLogin();
    invalidateKnowledgeHistory();
    return isNews;
  }

  /** Without a login there is no report and no saving: all that is kept waits for the next one. */
  #tearDown(): void {
    const { hearing } = this.around;
    runEach(
      hearing.giveUpReport,
      hearing.abort,
      () => hearing.stop(),
      () => this.#leave(),
    );
  }

  /** Frees the slot at once. The window stays until it has handed over what the server lacks. */
  #leave(): void {
    const leaving = this.recordInterruptedEnd().then(() => {
      if (this.#leaving === leaving) this.#leaving = undefined;
      runEach(this.around.windows.closeFloating);
    });
    this.#leaving = leaving;
    this.cleanUp();
  }

  #stopAndReport(): void {
    let sendReport = (): void => {};
    runEach(
      () => {
        sendReport = this.prepareInterruptedReport();
      },
      () => this.around.hearing.stop(),
      () => sendReport(),
    );
  }
}
