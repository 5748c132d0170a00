/*
 * Starts the inference worker, watches it, and starts another when it is lost, after growing
 * pauses. One state value governs everything and owns the worker and the timer of the moment;
 * #leaveFor releases both. A lost worker or a failed spawn goes to #lose, which plans a restart or
 * gives up, while missing model files end the trying at once. A ready message resolves the waiting
 * warm-ups, and from then on answers go to the owner through onAnswer.
 */
import { STT_CHANNELS } from '#shared/audio/channel';
import type { Clock, TimerHandle } from '#shared/time/clock';
import { missingSttModelFiles } from './model-files';
import {
  type HostToWorkerMessage,
  INIT_FAILED,
  parseWorkerToHost,
  type WorkerToHostMessage,
} from './protocol';

/** The last one repeats. */
const RESTART_BACKOFF_MS = [500, 1000, 2000, 4000] as const;
/** A worker that has lasted this long wasn't lost for the same reason as the one before. */
const BACKOFF_RESET_AFTER_MS = 10_000;
/**
 * Counts failures in a row, since each ready message sets the count back to zero.
 */
const MAX_INIT_FAILURES = 5;
/** A virus scanner may read the models first. */
const INIT_DEADLINE_MS = 60_000;

/** One process that has been started. */
export interface InferenceWorkerHandle {
  post(message: HostToWorkerMessage): void;
  onMessage(listener: (message: unknown) => void): void;
  onExit(listener: (code: number | undefined) => void): void;
  kill(): void;
}

export type InferenceLog = (level: 'info' | 'warn', text: string) => void;

export interface SupervisorOptions {
  readonly modelsDir: string;
  readonly clock: Clock;
  readonly spawn: () => InferenceWorkerHandle;
  readonly log: InferenceLog;
  /** Says why no start can succeed. By default it looks for the model files. */
  readonly preflight?: (modelsDir: string) => string | undefined;
}

interface SupervisorEvents {
  onAnswer(message: Exclude<WorkerToHostMessage, { t: 'ready' }>): void;
  /** Nothing that was sent will be answered any more. */
  onGone(): void;
}

/**
 * The timer is the init deadline in 'starting' and the restart in 'waiting'. Fields are looked up
 * by name with "in", so a new kind with a worker or timer field is released by #leaveFor too.
 */
type State =
  | { kind: 'new' }
  | { kind: 'starting'; worker: InferenceWorkerHandle; timer: TimerHandle }
  | { kind: 'ready'; worker: InferenceWorkerHandle; sinceMs: number }
  | { kind: 'waiting'; timer: TimerHandle }
  | { kind: 'ended'; why: string };

/** A failure of somebody else's code is told, and stops nothing. */
export function guarded<T>(log: InferenceLog, label: string, run: () => T): T | undefined {
  // Catches what run throws directly. If run returns a promise, its rejection passes through to
  // the caller.
  try {
    return run();
  } catch (error) {
    log('warn', `${label} threw: ${error}`);
    return undefined;
  }
}

function missingModels(modelsDir: string): string | undefined {
  const missing = missingSttModelFiles(modelsDir);
  return missing.length > 0 ? `models missing in ${modelsDir}: ${missing.join(', ')}` : undefined;
}

/** Keeps one worker process alive, from the first warm-up on, for as long as there is hope. */
export class WorkerSupervisor {
  lastLoadMs: number | undefined;
  readonly #options: SupervisorOptions;
  readonly #events: SupervisorEvents;
  #state: State = { kind: 'new' };
  /**
   * Index of the next pause. Unlike #initFailures, it isn't reset by a ready message, so a worker
   * that keeps crashing soon after loading is restarted without limit, in the end every 4000 ms.
   */
  #attempt = 0;
  #initFailures = 0;
  #waiters: { resolve(): void; reject(error: Error): void }[] = [];

  constructor(options: SupervisorOptions, events: SupervisorEvents) {
    this.#options = options;
    this.#events = events;
  }

  get ready(): boolean {
    return this.#state.kind === 'ready';
  }

  /** No later warm-up will bring it back. */
  get hasEnded(): boolean {
    return this.#state.kind === 'ended';
  }

  warmUp(): Promise<void> {
    const state = this.#state;
    if (state.kind === 'ended') return Promise.reject(new Error(state.why));
    if (state.kind === 'ready') return Promise.resolve();
    return new Promise((resolve, reject) => {
      // Queued before the start, which can fail at once and must find this waiter to reject it. In
      // 'starting' and 'waiting' the caller simply joins the start that is under way or planned.
      this.#waiters.push({ resolve, reject });
      if (state.kind === 'new') this.#start();
    });
  }

  post(message: HostToWorkerMessage): void {
    try {
      // Without a worker the message is silently dropped.
      this.#worker?.post(message);
    } catch (error) {
      // The loss is handled before post returns, onGone included. A caller must therefore register
      // what it waits for before posting, as InferenceHost.turnProb does.
      this.#fail(`post failed: ${error}`);
    }
  }

  dispose(): void {
    this.#leaveFor({ kind: 'ended', why: 'disposed' }, 'disposed');
  }

  get #worker(): InferenceWorkerHandle | undefined {
    return 'worker' in this.#state ? this.#state.worker : undefined;
  }

  #start(): void {
    const { modelsDir, clock, log, spawn, preflight = missingModels } = this.#options;
    // A preflight that throws gives undefined here, which counts as no obstacle, and the start
    // goes on.
    const obstacle = guarded(log, 'preflight', () => preflight(modelsDir));
    if (obstacle) {
      log('warn', `degraded (permanent): ${obstacle}`);
      this.#leaveFor({ kind: 'ended', why: obstacle }, obstacle);
      return;
    }

    let worker: InferenceWorkerHandle;
    try {
      worker = spawn();
    } catch (error) {
      this.#fail(`spawn failed: ${error}`);
      return;
    }
    // A killed worker may still send a message or its exit. By then the state holds no worker or a
    // newer one, so the late call does nothing and isn't counted as a second loss.
    const whileCurrent = (label: string, run: () => void) => {
      if (this.#worker === worker) guarded(log, label, run);
    };
    const timer = clock.setTimeout(
      () => whileCurrent('init deadline', () => this.#lose(`init timeout (${INIT_DEADLINE_MS}ms)`)),
      INIT_DEADLINE_MS,
    );
    // Must come before init is posted: post and whileCurrent both take the worker from the state.
    this.#state = { kind: 'starting', worker, timer };
    worker.onMessage((raw) => whileCurrent('message', () => this.#receive(raw, worker)));
    worker.onExit((code) =>
      whileCurrent('exit', () => this.#lose(`exited (code ${code ?? null})`)),
    );
    this.post({ t: 'init', modelsDir, channels: [...STT_CHANNELS] });
  }

  #receive(raw: unknown, worker: InferenceWorkerHandle): void {
    const message = parseWorkerToHost(raw);
    if (!message) return;
    const { clock, log } = this.#options;
    if (message.t === 'ready') {
      // Left running, the deadline would later find this same worker current and kill it although
      // it is ready.
      if ('timer' in this.#state) clock.clearTimeout(this.#state.timer);
      // Set directly, because #leaveFor would kill the worker that is to be kept.
      this.#state = { kind: 'ready', worker, sinceMs: clock.now() };
      this.#initFailures = 0;
      this.lastLoadMs = message.loadMs;
      log('info', `ready (load ${message.loadMs}ms, ${message.backend})`);
      for (const waiter of this.#waiters.splice(0)) waiter.resolve();
      return;
    }
    if (message.t === 'error') {
      log('warn', `worker error: ${message.message}`);
      const isFatal = message.reqId === undefined && message.message.startsWith(INIT_FAILED);
      if (isFatal && !this.ready) this.#lose(message.message);
    }
    // False after the #lose above, so a fatal error isn't passed on as an answer.
    if (this.ready) this.#events.onAnswer(message);
  }

  #fail(reason: string): void {
    this.#options.log('warn', reason);
    this.#lose(reason);
  }

  /** Only failed starts end the trying: a worker that has been ready once is worth another. */
  #lose(reason: string): void {
    const { clock, log } = this.#options;
    const state = this.#state;
    // Covers a failed spawn, an init timeout, a fatal init error and an exit before ready.
    if (state.kind !== 'ready') this.#initFailures++;
    else if (clock.now() - state.sinceMs >= BACKOFF_RESET_AFTER_MS) this.#attempt = 0;

    if (this.#initFailures >= MAX_INIT_FAILURES) {
      const why = `giving up after ${MAX_INIT_FAILURES} init failures: ${reason}`;
      this.#leaveFor({ kind: 'ended', why }, `stt-inference ${reason}`);
      log('warn', `degraded (${why})`);
      return;
    }
    // If no start ever succeeds, the pauses are 500, 1000, 2000 and 4000 ms, and the fifth failure
    // ends above. Past the end of the list the lookup gives undefined, and the longest pause is
    // used.
    const delayMs = RESTART_BACKOFF_MS[this.#attempt++] ?? Math.max(...RESTART_BACKOFF_MS);
    const timer = clock.setTimeout(() => guarded(log, 'restart', () => this.#start()), delayMs);
    this.#leaveFor({ kind: 'waiting', timer }, `stt-inference ${reason}`);
    log('warn', `degraded: worker ${reason}; restart in ${delayMs}ms`);
  }

  /** Gives back what the present state holds, and tells everybody who waited for it. */
  #leaveFor(next: State, failure: string): void {
    const state = this.#state;
    // Replaced first, so that whatever kill or onGone calls back into already sees the new state.
    this.#state = next;
    if ('timer' in state) this.#options.clock.clearTimeout(state.timer);
    if ('worker' in state) guarded(this.#options.log, 'kill', () => state.worker.kill());
    this.#events.onGone();
    // Waiters are rejected even when a restart is planned; they have to call warmUp again to wait
    // for it.
    for (const waiter of this.#waiters.splice(0)) waiter.reject(new Error(failure));
  }
}
