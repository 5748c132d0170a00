import type { CaptureError } from '#shared/audio/capture';
import { contextOf, type InterviewStartRequest } from '#shared/interview/context';
import type { InterviewLaunchState, LaunchPreparation } from '#shared/interview/live-state';
import { staleInterviewReason } from '#shared/interview/stale';
import type { InterviewSlot } from './interview-slot';
import type { LiveInterview } from './live-interview';
import { runEach, type Surroundings } from './surroundings';

const MAX_BLOCKED_LAUNCHES = 256;

/** Decides whether an interview may start, and starts it. */
export class Launches {
  readonly #slot: InterviewSlot;
  readonly #around: Surroundings;
  /** Creations that a page is closing on the server: a late start must not bring one to life. */
  readonly #blockedKeys = new Set<string>();
  /** An interview was lost with its window, and no launch page has heard of it yet. */
  #clearedSinceLastLaunch = false;
  /** Kept for the launch page: by the time that it asks, the level meters have started capture anew. */
  #captureError: CaptureError | undefined;

  constructor(slot: InterviewSlot) {
    this.#slot = slot;
    this.#around = slot.around;
  }

  state(): InterviewLaunchState {
    const interview = this.#slot.current;
    return {
      active: interview !== undefined,
      starting: interview?.stage.kind === 'starting',
      interviewId: interview?.id ?? null,
      practiceActive: this.#around.isPracticeActive(),
      captureError: this.#captureError,
    };
  }

  prepare(): LaunchPreparation {
    const settled = this.#settle();
    if (settled.active || !this.#clearedSinceLastLaunch) return settled;
    this.#clearedSinceLastLaunch = false;
    return { active: false, cleared: true };
  }

  /** Refused while an interview runs, which may be that very creation. */
  block(requestKey: string): boolean {
    const key = requestKey.toLowerCase();
    const hasRoom = this.#blockedKeys.has(key) || this.#blockedKeys.size < MAX_BLOCKED_LAUNCHES;
    if (this.#slot.current || !hasRoom) return false;
    this.#blockedKeys.add(key);
    return true;
  }

  /** Gives whether the interview runs. Nothing is waited for between the checks and the claim. */
  async start(request: InterviewStartRequest): Promise<boolean> {
    this.#captureError = undefined;
    if (!this.#admits(request)) return false;
    const { leaving, signOuts } = this.#slot;
    if (leaving) {
      await leaving;
      // Another start may have waited, too.
      return signOuts === this.#slot.signOuts && this.start(request);
    }
    const { hearing, windows, ends } = this.#around;
    const { token, interviewId, knowledge } = request;
    runEach(hearing.stopPreview);
    const interview = this.#slot.claim(contextOf(request));
    runEach(windows.minimizeMain);

    const whose = await ends.bindOwner(token, interviewId, knowledge?.ownerId).catch(() => {});
    if (!isStarting(interview)) return false;
    if (!whose) {
      this.#slot.cleanUp();
      return false;
    }
    interview.bind(whose, token);

    const isUp = await this.#bringUp(interview, request).catch((error: unknown) => {
      console.error('[Interview] start failed:', error);
    });
    if (isUp && isStarting(interview)) {
      interview.run();
      return true;
    }
    // Whatever else has overtaken the start, an end or a teardown, has the interview in hand.
    if (isStarting(interview) || interview.stage.kind === 'expired') this.#slot.giveUpStart();
    return false;
  }

  #admits({ launchRequestKey }: InterviewStartRequest): boolean {
    if (launchRequestKey && this.#blockedKeys.has(launchRequestKey.toLowerCase())) return false;
    if (this.#settle().active) return false;
    if (!this.#around.isPracticeActive()) return true;
    console.warn('[Interview] start refused: PRACTICE_ACTIVE');
    return false;
  }

  async #bringUp(interview: LiveInterview, request: InterviewStartRequest): Promise<boolean> {
    const { hearing, screenshots, windows } = this.#around;
    hearing.setContext(request);
    screenshots.offer(request);
    const hasLoaded = await windows.openFloating(() => this.#floatingClosed(interview));
    if (!hasLoaded || !isStarting(interview)) return false;
    // The window can be closed while the system asks about the microphone.
    if (await hearing.start(request)) return windows.hasFloating();
    // Where the start was called off, capture may serve somebody else by now.
    if (isStarting(interview)) this.#captureError = hearing.captureError() ?? undefined;
    return false;
  }

  #floatingClosed(interview: LiveInterview): void {
    if (this.#slot.current !== interview || isStarting(interview)) return;
    this.#slot.abandon('floating-closed');
    this.#clearedSinceLastLaunch = true;
  }

  /** Makes room where the interview in the slot can't be alive; one that is, is shown. */
  #settle(): LaunchPreparation {
    const { windows, clock, reportError } = this.#around;
    const stage = this.#slot.current?.stage;
    if (!stage) return { active: false };
    const staleReason = staleInterviewReason({
      active: true,
      starting: stage.kind === 'starting',
      floatingOpen: windows.hasFloating(),
      ...(stage.kind === 'ending' && { endStartedAtMs: stage.sinceMs }),
      nowMs: clock.now(),
    });
    if (staleReason) {
      this.#slot.abandon(staleReason);
      return { active: false, cleared: true };
    }
    if (stage.kind !== 'starting') {
      console.warn('[Interview] start refused: interview still active');
      reportError({ kind: 'interview_launch_refused', message: 'interview-active' });
      runEach(windows.raiseFloating);
    }
    return { active: true };
  }
}

const isStarting = (interview: LiveInterview): boolean => interview.stage.kind === 'starting';
