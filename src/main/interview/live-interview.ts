import type { InterviewContext } from '#shared/interview/context';
import { ActivityHeartbeat } from '#shared/interview/heartbeat';
import type { InterviewExpiredEvent } from '#shared/interview/live-state';
import type { TakeoverInfo } from '#shared/interview/takeover';
import { every } from '#shared/time/clock';
import { twoDigits } from '#shared/time/local-time';
import type { ServerLink } from './server-link';
import { runEach, type Surroundings } from './surroundings';
import type { OwnedSession } from './unsent-answers';

const TICK_MS = 1000;

type Stage =
  | { readonly kind: 'starting' | 'active' | 'paused' }
  /** Over for the server, but it stays until the person has read why and ends it. */
  | { readonly kind: 'expired'; readonly why: InterviewExpiredEvent }
  | { readonly kind: 'ending'; readonly sinceMs: number }
  | { readonly kind: 'over' };

export function formatTime(seconds: number): string {
  return [seconds / 3600, (seconds % 3600) / 60, seconds % 60]
    .map((part) => twoDigits(Math.floor(part)))
    .join(':');
}

/** One interview from its claim to its end: its clock, its heartbeat, pause and expiry. */
export class LiveInterview {
  readonly context: InterviewContext;
  /** Completes when it has left the slot, by whichever way. */
  readonly over: Promise<void>;
  readonly #around: Surroundings;
  #sayOver = (): void => {};
  #stage: Stage = { kind: 'starting' };
  #elapsedSeconds = 0;
  #stopTicking = (): void => {};
  #link: ServerLink | undefined;
  #heartbeat: ActivityHeartbeat | undefined;
  /** Gone once the end is recorded, which therefore happens once. */
  #whose: OwnedSession | undefined;

  constructor(context: InterviewContext, around: Surroundings) {
    this.context = context;
    this.#around = around;
    this.over = new Promise((resolve) => {
      this.#sayOver = resolve;
    });
  }

  get id(): string {
    return this.context.interviewId;
  }

  get stage(): Stage {
    return this.#stage;
  }

  /** Whole seconds, paused ones left out. */
  get elapsedSeconds(): number {
    return this.#elapsedSeconds;
  }

  /** Whose it is, from its start until its end is recorded. */
  get whose(): OwnedSession | undefined {
    return this.#whose;
  }

  bind(whose: OwnedSession, token: string): void {
    const { linkToServer, live, clock } = this.#around;
    this.#whose = whose;
    this.#link = linkToServer(this.id, token);
    const heartbeat = new ActivityHeartbeat(
      this.#link.sendBeat,
      (reason, takeover) => {
        if (reason === 'unauthorized') live.notifyAuthExpired(heartbeat.refusalCode);
        else this.#expire(takeover);
      },
      clock,
    );
    this.#heartbeat = heartbeat;
  }

  run(): void {
    this.#stage = { kind: 'active' };
    this.#pulse();
    this.#stopTicking = every(this.#around.clock, TICK_MS, () => {
      if (this.#stage.kind === 'active') this.#elapsedSeconds++;
      this.#pulse();
      this.#tellTime();
    });
    this.#around.windows.tellFloating('interview:context-changed', this.context);
  }

  pause(): void {
    if (this.#isRunning) {
      this.#stage = { kind: 'paused' };
      this.#pulse();
      this.#around.hearing.pause();
    }
    this.#tellState();
  }

  /**
   * Listens from the press on, however long the server takes to hear of it: until it gives recognition
   * again, the lanes keep the sound.
   */
  resume(): void {
    if (this.#isRunning) this.#stage = { kind: 'active' };
    this.#tellState();
    if (!this.#isRunning) return;
    void this.#heartbeat?.beatNow(false, { edge: true });
    this.#around.hearing.resume();
  }

  /** The server takes the interview for paused: if it isn't, the server is told so. */
  async correctServer(): Promise<void> {
    if (this.#stage.kind !== 'paused') await this.#heartbeat?.correct();
  }

  wake(): void {
    if (!this.#isRunning) return;
    this.#heartbeat?.wake();
    this.#pulse();
  }

  /** Recognition was refused for that reason. A start or an end that is under way goes its own way. */
  takenOver(takeover: TakeoverInfo): void {
    if (this.#isRunning) this.#expire(takeover);
  }

  /** For a floating page that has come late or anew, and so has missed what was told. */
  retell(): void {
    const stage = this.#stage;
    const { tellFloating } = this.#around.windows;
    if (stage.kind === 'starting') return;
    this.#tellTime();
    if (stage.kind === 'paused') this.#tellState();
    if (stage.kind === 'expired') tellFloating('interview:expired', stage.why);
    if (stage.kind === 'ending') {
      // The page before it died over the end. Nothing is heard any more, so this one carries it out.
      tellFloating('interview:context-changed', this.context);
      tellFloating('quit:end-interview');
    }
  }

  beginEnding(): void {
    this.#halt({ kind: 'ending', sinceMs: this.#around.clock.now() });
  }

  close(): void {
    this.#halt({ kind: 'over' });
    this.#sayOver();
  }

  /** The end is on disk when this returns. With a notice, the main window will open the interview. */
  recordEnd(options: { notify: boolean }): void {
    const whose = this.#whose;
    this.#whose = undefined;
    if (whose) this.#around.ends.commit(whose, this.#elapsedSeconds, options);
  }

  voidPhonePair(): void {
    this.#link?.voidPhonePair();
  }

  /** Between a successful start and an expiry or the end. */
  get #isRunning(): boolean {
    return this.#stage.kind === 'active' || this.#stage.kind === 'paused';
  }

  /** The server has ended it, or another device goes on with it. */
  #expire(takeover?: TakeoverInfo): void {
    const why: InterviewExpiredEvent = takeover
      ? { reason: 'taken-over', ...takeover }
      : { reason: 'ended' };
    this.#halt({ kind: 'expired', why });
    this.#around.windows.tellFloating('interview:expired', why);
    runEach(() => this.#around.hearing.stop({ keepQASaveAuth: true, keepReportAuth: true }));
  }

  #halt(stage: Stage): void {
    this.#stage = stage;
    this.#heartbeat?.stop();
    this.#stopTicking();
  }

  #pulse(): void {
    this.#heartbeat?.pulse(this.#stage.kind === 'paused');
  }

  #tellTime(): void {
    const elapsed = this.#elapsedSeconds;
    const formatted = formatTime(elapsed);
    this.#around.windows.tellFloating('interview:timer', { elapsed, formatted });
  }

  /** The page shows a pause before it asks for it, so it also has to hear when none has come of it. */
  #tellState(): void {
    const { kind } = this.#stage;
    if (kind === 'ending' || kind === 'over') return;
    const state = kind === 'starting' ? 'active' : kind;
    this.#around.windows.tellFloating('interview:state', { state });
  }
}
