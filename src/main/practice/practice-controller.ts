import type { Connection } from '#shared/api/connection';
import { ActivityHeartbeat, type SendBeat } from '#shared/interview/heartbeat';
import type { TakeoverInfo } from '#shared/interview/takeover';
import type {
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
import { type Clock, every } from '#shared/time/clock';
import { practiceBeats } from './beats';
import type { PracticeEndJournal } from './end-journal';
import { clampPracticeDuration } from './end-outcome';
import type { PracticeMicrophone } from './microphone';

const BUSY = { ok: false, reason: 'BUSY' } as const;

/** The page may wait for an answer or a skip on its way first, and then tries for up to 40 s. */
const LAST_ANSWER_WAIT_MS = 75_000;

interface PracticeSurroundings {
  /** One that is never set back. */
  clock: Clock;
  /** Goes on while the computer sleeps, as idleness does. */
  wallNow(): number;
  microphone: PracticeMicrophone;
  journal: Pick<PracticeEndJournal, 'resolveOwner' | 'takeBack' | 'commit'>;
  server(token: string): Connection;
  isInterviewActive(): boolean;
  setPracticeActive(on: boolean): void;
  tellExpired(event: PracticeExpiredEvent): void;
  tellPutAway(): void;
  onAuthExpired(errorCode: string | undefined): void;
}

/** Who a session belongs to is asked for at its start: at its end there may be no network. */
interface Owner {
  id: string | undefined;
  readonly lookup: Promise<unknown>;
}

interface Attachment extends PracticeAttachRequest {
  readonly owner: Owner;
  readonly startedAtMs: number;
  readonly heartbeat: ActivityHeartbeat;
  readonly stopTicking: () => void;
}

/** The core's owner of the one practice that may run at a time. */
export class PracticeController {
  readonly #around: PracticeSurroundings;
  #attached: Attachment | undefined;
  /** Outlives the attachment: the page asks for the end only after it has heard of an expiry. */
  #finished: { sessionId: string; owner: Owner; durationSeconds: number } | undefined;
  #lastActionAtMs = 0;
  /** The server may take a minute over its first question, and the window be closed meanwhile. */
  #isPutAway = false;

  constructor(around: PracticeSurroundings) {
    this.#around = around;
  }

  attach({ sessionId, token }: PracticeAttachRequest): PracticeAttachResult {
    const { clock, microphone, isInterviewActive, setPracticeActive } = this.#around;
    if (this.#attached) return this.#attached.sessionId === sessionId ? { ok: true } : BUSY;
    if (isInterviewActive()) return BUSY;

    setPracticeActive(true);
    this.noteAction();
    const heartbeat = this.#newHeartbeat(sessionId, token);
    const stopTicking = every(clock, TURN_TICK_MS, () => {
      microphone.driver?.tick();
      heartbeat.pulse(false);
    });
    const owner = this.#lookUpOwner(sessionId, token);
    const earlier = this.#finished?.sessionId === sessionId ? this.#finished.durationSeconds : 0;
    const startedAtMs = clock.now() - earlier * 1000;
    this.#attached = { sessionId, token, owner, startedAtMs, heartbeat, stopTicking };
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

  /** What the core has measured wins over the page's figure. */
  async end(
    request: PracticeEndRequest,
    lastAnswer?: Promise<unknown>,
  ): Promise<PracticeEndResult> {
    const { sessionId, token, nativeDurationSeconds: told, isHeldUp } = request;
    const detaching = this.#attached?.sessionId === sessionId && this.#detach();
    const measured = this.#finished?.sessionId === sessionId ? this.#finished : undefined;
    // Not a moment's wait where the owner is known: a log-off leaves time for nothing that waits.
    if (measured && !measured.owner.id) await measured.owner.lookup;

    const seconds = measured?.durationSeconds ?? told;
    const nativeDurationSeconds = seconds === undefined ? null : clampPracticeDuration(seconds);
    const intent = { interviewId: sessionId, nativeDurationSeconds };
    const end = { intent, token, ownerId: measured?.owner.id };
    const result = await this.#around.journal.commit(end, lastAnswer, isHeldUp);
    await detaching;
    return result;
  }

  /**
   * The window is hidden, but its page lives and may hold an answer, which the server would refuse
   * after the end. So the end is the page's, unless it doesn't come.
   */
  putAway(): void {
    const { clock, microphone, tellPutAway } = this.#around;
    const attached = this.#attached;
    this.#isPutAway = true;
    if (!attached) return;
    void microphone.close();
    tellPutAway();
    clock.setTimeout(() => {
      if (this.#attached === attached) void this.abandon();
    }, LAST_ANSWER_WAIT_MS);
  }

  /** The window is in sight again. */
  bringBack(): void {
    this.#isPutAway = false;
  }

  abandon(lastAnswer?: Promise<unknown>, isHeldUp = false): Promise<PracticeEndResult> | undefined {
    return this.#attached && this.end({ ...this.#attached, isHeldUp }, lastAnswer);
  }

  /** The login is lost, and the session goes on after the next one. */
  letGo(): void {
    void this.#detach();
  }

  async #detach(): Promise<void> {
    const { clock, microphone, setPracticeActive } = this.#around;
    if (!this.#attached) return;
    const { sessionId, owner, startedAtMs, heartbeat, stopTicking } = this.#attached;
    this.#attached = undefined;
    stopTicking();
    heartbeat.stop();
    this.#finished = { sessionId, owner, durationSeconds: (clock.now() - startedAtMs) / 1000 };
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

  #lookUpOwner(sessionId: string, token: string): Owner {
    const { journal } = this.#around;
    const owner: Owner = {
      id: undefined,
      lookup: journal.resolveOwner(token).then((id) => {
        journal.takeBack(sessionId, id);
        owner.id = id;
      }),
    };
    return owner;
  }
}
