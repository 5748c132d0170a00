import type { Connection } from '#shared/api/connection';
import { clamp } from '#shared/base/clamp';
import { ActivityHeartbeat, type SendBeat } from '#shared/interview/heartbeat';
import type { TakeoverInfo } from '#shared/interview/takeover';
import type {
  AnswerInHand,
  PracticeAttachRequest,
  PracticeAttachResult,
  PracticeCaptureRequest,
  PracticeCaptureResult,
  PracticeEndRequest,
  PracticeEndResult,
  PracticeExpiredEvent,
} from '#shared/practice/core-link';
import { lastActionAgoSeconds } from '#shared/practice/practice-idle';
import { TURN_TICK_MS } from '#shared/practice/turn-end-driver';
import { type Clock, every, ifInTime } from '#shared/time/clock';
import type { EndKeeper } from '../interview/index';
import { practiceBeats } from './beats';
import type { PracticeMicrophone } from './microphone';

const BUSY = { ok: false, reason: 'BUSY' } as const;

/** A page that lives hands over what it has within two. */
const PAGE_SILENCE_MS = 10_000;

const QUIT_WAIT_MS = 2500;

const MAX_DURATION_SECONDS = 7 * 24 * 3600;

interface PracticeSurroundings {
  /** One that is never set back. */
  clock: Clock;
  /** Goes on while the computer sleeps, as idleness does. */
  wallNow(): number;
  microphone: PracticeMicrophone;
  ends: Pick<EndKeeper<AnswerInHand>, 'noteLogin' | 'record' | 'commit' | 'settled'>;
  server(token: string): Connection;
  isInterviewActive(): boolean;
  setPracticeActive(on: boolean): void;
  tellExpired(event: PracticeExpiredEvent): void;
  tellPutAway(): void;
  onAuthExpired(errorCode: string | undefined): void;
}

interface Attachment extends PracticeAttachRequest {
  readonly startedAtMs: number;
  readonly heartbeat: ActivityHeartbeat;
  readonly stopTicking: () => void;
}

/** The core's owner of the one practice that may run at a time. */
export class PracticeController {
  readonly #around: PracticeSurroundings;
  #attached: Attachment | undefined;
  /** Outlives the attachment: the page asks for the end only after it has heard of an expiry. */
  #finished: { sessionId: string; durationSeconds: number } | undefined;
  #lastActionAtMs = 0;
  /** The window is hidden: a practice that begins now gets no microphone, and is ended. */
  #isPutAway = false;

  constructor(around: PracticeSurroundings) {
    this.#around = around;
  }

  goesOn(sessionId: string): boolean {
    return this.#attached?.sessionId === sessionId;
  }

  attach({ sessionId, ownerId, token }: PracticeAttachRequest): PracticeAttachResult {
    const { clock, microphone, ends, isInterviewActive, setPracticeActive } = this.#around;
    if (this.#attached) return this.goesOn(sessionId) ? { ok: true } : BUSY;
    if (isInterviewActive()) return BUSY;

    setPracticeActive(true);
    ends.noteLogin(ownerId, token);
    this.noteAction();
    const heartbeat = this.#newHeartbeat(sessionId, token);
    const stopTicking = every(clock, TURN_TICK_MS, () => {
      microphone.driver?.tick();
      heartbeat.pulse(false);
    });
    const earlier = this.#finished?.sessionId === sessionId ? this.#finished.durationSeconds : 0;
    const startedAtMs = clock.now() - earlier * 1000;
    this.#attached = { sessionId, ownerId, token, startedAtMs, heartbeat, stopTicking };
    this.#finished = undefined;
    heartbeat.pulse(false);
    if (this.#isPutAway) this.putAway();
    return { ok: true };
  }

  async startCapture(request: PracticeCaptureRequest): Promise<PracticeCaptureResult> {
    const { microphone } = this.#around;
    if (microphone.isBusy || !this.attach(request).ok || this.#isPutAway) return BUSY;
    return microphone.open(request);
  }

  noteAction(): void {
    this.#lastActionAtMs = this.#around.wallNow();
  }

  /** The computer has slept. */
  wake(): void {
    this.#attached?.heartbeat.wake();
    this.#attached?.heartbeat.pulse(false);
  }

  takenOver({ byDeviceClass }: TakeoverInfo): void {
    if (this.#attached) this.#expire({ reason: 'taken-over', byDeviceClass });
  }

  async end(request: PracticeEndRequest): Promise<PracticeEndResult> {
    const { sessionId, ownerId, token } = request;
    const { ends } = this.#around;
    const detaching = this.goesOn(sessionId) && this.#detach();
    if (token) ends.noteLogin(ownerId, token);
    const session = { interviewId: sessionId, ownerId };
    const { durable, sent } = ends.commit(session, this.#durationOf(request));
    const { outcome, saved } = await sent;
    await detaching;
    return { durable, ended: outcome === 'ended', saved };
  }

  putAway(): void {
    this.#isPutAway = true;
    this.askPage();
  }

  /** The window is in sight again. */
  bringBack(): void {
    this.#isPutAway = false;
  }

  /**
   * The practice can't go on, but its page lives and may hold an answer, which the server would refuse
   * after the end. So the end is the page's, unless it stays silent.
   */
  askPage(): void {
    const { clock, microphone, tellPutAway } = this.#around;
    const attached = this.#attached;
    if (!attached) return;
    void microphone.close();
    tellPutAway();
    clock.setTimeout(() => {
      if (this.#attached === attached) void this.abandon();
    }, PAGE_SILENCE_MS);
  }

  /** No page is left to ask. It began with a login that may have been renewed since. */
  abandon(): Promise<PracticeEndResult> | undefined {
    return this.#attached && this.end({ ...this.#attached, token: undefined });
  }

  /**
   * The process may be gone before the page has spoken, so the end is on disk when this returns. It is
   * sent once the page has handed over what it has, be that by the next start.
   */
  recordEnd(): void {
    const attached = this.#attached;
    if (!attached) return;
    void this.#detach();
    const session = { interviewId: attached.sessionId, ownerId: attached.ownerId };
    this.#around.ends.record(session, this.#durationOf(attached));
  }

  /** Says whether the server learned of all in time. If it didn't, it is told after the next start. */
  async endBeforeQuit(): Promise<boolean> {
    const { clock, ends } = this.#around;
    void this.abandon();
    const settled = ends.settled().then(() => true);
    return (await ifInTime(clock, QUIT_WAIT_MS, settled)) === true;
  }

  /** The login is lost, and the session goes on after the next one. */
  letGo(): void {
    void this.#detach();
  }

  async #detach(): Promise<void> {
    const { clock, microphone, setPracticeActive } = this.#around;
    if (!this.#attached) return;
    const { sessionId, startedAtMs, heartbeat, stopTicking } = this.#attached;
    this.#attached = undefined;
    stopTicking();
    heartbeat.stop();
    this.#finished = { sessionId, durationSeconds: (clock.now() - startedAtMs) / 1000 };
    await microphone.close();
    // The next session may have come while the capture was stopping.
    if (!this.#attached) setPracticeActive(false);
  }

  #expire(event: PracticeExpiredEvent): void {
    const refusalCode = this.#attached?.heartbeat.refusalCode;
    this.#around.tellExpired(event);
    // Otherwise the server has ended the session itself, or the candidate comes back to it.
    if (event.reason === 'gone') void this.abandon();
    else void this.#detach();
    // The capture that stops has yet to report with the login.
    if (event.reason === 'unauthorized') {
      void this.#around.microphone.close().then(() => this.#around.onAuthExpired(refusalCode));
    }
  }

  #newHeartbeat(sessionId: string, token: string): ActivityHeartbeat {
    const { server, wallNow, clock } = this.#around;
    const idleSeconds = (): number => lastActionAgoSeconds(this.#lastActionAtMs, wallNow());
    const beat = practiceBeats(server(token), sessionId, idleSeconds);
    const send: SendBeat = async (...args) => {
      const result = await beat(...args);
      if (result.unsupported && this.#attached?.heartbeat === heartbeat)
        this.#expire({ reason: 'gone' });
      return result;
    };
    const heartbeat = new ActivityHeartbeat(
      send,
      (reason, takeover = { byDeviceClass: 'unknown' }) => {
        if (reason === 'taken-over') this.takenOver(takeover);
        else this.#expire({ reason: reason ?? 'expired' });
      },
      clock,
    );
    return heartbeat;
  }

  /** What the core has measured wins over the page's figure. */
  #durationOf({ sessionId, nativeDurationSeconds }: PracticeEndRequest): number | null {
    const measured = this.#finished?.sessionId === sessionId ? this.#finished : undefined;
    const seconds = measured?.durationSeconds ?? nativeDurationSeconds;
    return seconds === undefined ? null : clamp(Math.floor(seconds), 0, MAX_DURATION_SECONDS);
  }
}
