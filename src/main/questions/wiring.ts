/*
 * Turns what recognition and voice activity deliver into inputs for a turn machine, and carries
 * out the commands that the machine returns. Transcripts, speech starts and ends, ticks and
 * outcomes of checks each go in with a time from #now, and the resulting commands go through
 * #execute to the marks, the notifications and the answers. During a pause that time stands still,
 * and transcripts and late results wait in a queue that resume replays in order. Ticks run only
 * between start and stop, while dispose ends everything for good. Failing steps are caught one by
 * one in #guard, so the next step still runs.
 */
import type { EventArgs } from '#shared/bridge/app-bridge';
import { QuestionTurnMachine } from '#shared/questions/turn/machine';
import type { CommitCommand, TurnCommand } from '#shared/questions/turn/records';
import {
  DEFAULT_TURN_CONFIG,
  resolveTurnConfig,
  type TurnConfig,
} from '#shared/questions/turn-config';
import type { LatencyRecorder } from '#shared/recognition/latency';
import type {
  QuestionMarkEvent,
  SpokenSentence,
  TranscriptEvent,
} from '#shared/recognition/transcript-event';
import { messageOf } from '#shared/text/error-message';
import { type Clock, every, type TimerHandle } from '#shared/time/clock';
import type { AnswerHooks } from './answers';
import { describeCommand, describeSentence } from './debug-lines';
import { DETECT_TIMEOUT_MS, type DetectResult } from './detect';
import { QuestionMarks } from './question-marks';
import { RoundTimes } from './round-times';

/**
 * A limit that is passed between two ticks is noticed at the next one, so a decision by time can
 * come about this much late.
 */
const TURN_TICK_MS = 50;

/** Shorter speech of the user is a "嗯" or a cough, not the beginning of an answer. */
const SPEAKER_CHANGE_MS = 600;

/**
 * Past this number the oldest input goes: the 501st pushes out the first, so a long pause keeps
 * the latest speech.
 */
const MAX_PAUSED_INPUTS = 500;

type QuestionEventName = 'question:new' | 'question:text' | 'question:round-state';

export interface QuestionWiringDeps {
  readonly clock: Clock;
  readonly latency: LatencyRecorder;
  allocateRound(): number;
  notify<Name extends QuestionEventName>(name: Name, ...args: EventArgs<Name>): void;
  emitTranscript(mark: QuestionMarkEvent): void;
  answer(round: number, text: string, hooks: AnswerHooks): void;
  regenerate(round: number, text: string, hooks: AnswerHooks): void;
  /** Gives nothing when the check failed. */
  detect(text: string): Promise<DetectResult | undefined>;
  /**
   * Only a finite number is used. Null, undefined, NaN and a rejection leave the machine without
   * this input.
   */
  turnProb(): Promise<number | null | undefined>;
  autoTrigger(text: string): void;
  provider(): { provider: string; model: string };
  log(line: string): void;
  /**
   * When it is absent, debug lines are not even built.
   */
  readonly debug?: ((line: string) => void) | undefined;
}

/** Feeds the question machine of a live interview and does what it says. No error gets out. */
export class QuestionWiring {
  readonly #deps: QuestionWiringDeps;
  /**
   * The constructor hands this very object to the machine, so new tuning is written into it in
   * place. Replacing it would leave the machine with the old one.
   */
  readonly #config: TurnConfig = { ...DEFAULT_TURN_CONFIG };
  readonly #machine: QuestionTurnMachine;
  readonly #marks: QuestionMarks;
  readonly #times: RoundTimes;
  /**
   * Holds one timer for each check still open. Being in the set is also what marks a check as
   * unsettled.
   */
  readonly #detectTimers = new Set<TimerHandle>();
  #configRevision: number | undefined;
  #smartTurn = true;
  /** A retired wiring ticks no more, but still takes what recognition delivers as it drains. */
  #life: 'live' | 'retired' | 'disposed' = 'live';
  #endTicks: (() => void) | undefined;
  /**
   * The real time at which the pause began, and the inputs that have waited since. Its presence is
   * what makes the wiring paused.
   */
  #pause: { readonly since: number; readonly inputs: (() => void)[] } | undefined;
  #pausedTotalMs = 0;
  /**
   * `speaks` is the latest report, `toldSpeaks` what the machine last heard; they may differ
   * during a pause. `starts` counts beginnings, so that a late probability can be recognised as
   * outdated.
   */
  readonly #interviewer = { speaks: false, toldSpeaks: false, starts: 0 };
  #meSpeaks = false;
  /** Until that speech has counted as a change of speaker. */
  #meSince: number | undefined;
  #detectFallbacks = 0;

  constructor(deps: QuestionWiringDeps) {
    this.#deps = deps;
    const trace = deps.debug && ((line: string) => this.#debug(() => `turn ${line}`));
    this.#machine = new QuestionTurnMachine(this.#config, () => deps.allocateRound(), trace);
    this.#marks = new QuestionMarks((mark) =>
      this.#guard('question-event', () => deps.emitTranscript(mark)),
    );
    this.#times = new RoundTimes(deps.latency);
  }

  get running(): boolean {
    return this.#endTicks !== undefined;
  }

  get paused(): boolean {
    return this.#pause !== undefined;
  }

  /** False when this revision of the server's tuning is in force already. */
  setTurnConfig(turn: Partial<TurnConfig>, smartTurnEnabled: boolean, revision?: number): boolean {
    // Without a revision the tuning is applied each time, and the revision remembered from before
    // stays in force for the next comparison.
    if (revision !== undefined && revision === this.#configRevision) return false;
    Object.assign(this.#config, resolveTurnConfig(turn));
    this.#smartTurn = smartTurnEnabled;
    this.#configRevision = revision ?? this.#configRevision;
    return true;
  }

  start(): void {
    // A second call must not begin a second row of ticks, since #endTicks could stop only the
    // later one.
    if (this.#life !== 'live' || this.paused || this.running) return;
    this.#endTicks = every(this.#deps.clock, TURN_TICK_MS, () =>
      this.#guard('tick', () => this.#tick()),
    );
  }

  stop(): void {
    this.#endTicks?.();
    this.#endTicks = undefined;
  }

  pause(): void {
    // A repeated pause keeps the first beginning and the inputs already waiting.
    if (this.#life === 'disposed' || this.paused) return;
    this.#pause = { since: this.#deps.clock.now(), inputs: [] };
    this.stop();
  }

  resume(): void {
    const pause = this.#pause;
    if (this.#life === 'disposed' || !pause) return;
    // A clock that was set back counts as a pause of zero, so the total never shrinks.
    const pauseMs = Math.max(0, this.#deps.clock.now() - pause.since);
    this.#pausedTotalMs += pauseMs;
    // Cleared before the replay, because #take would otherwise put each input straight back into a
    // queue.
    this.#pause = undefined;
    for (const input of pause.inputs) this.#guard('resume', input);
    this.#machine.resumed(pauseMs);
    // Only the net change is told: speech that began and ended within the pause leaves both flags
    // equal and passes unnoticed.
    this.onInterviewerSpeech(this.#interviewer.speaks);
    // Speech that goes on across the pause has to last the full window again from here.
    this.#meSince = this.#meSpeaks ? this.#now() : undefined;
    // Does nothing for a retired wiring, which may be paused and resumed but gets no ticks back.
    this.start();
  }

  retire(): void {
    if (this.#life === 'live') this.#life = 'retired';
    this.stop();
  }

  /**
   * Waiting inputs are dropped, not run. With its timer gone from the set, a check that answers
   * later finds nothing to settle.
   */
  dispose(): void {
    this.#life = 'disposed';
    this.#pause?.inputs.splice(0);
    this.stop();
    for (const timer of this.#detectTimers) this.#deps.clock.clearTimeout(timer);
    this.#detectTimers.clear();
  }

  onTranscript(event: TranscriptEvent): void {
    if (!('speaker' in event) || event.speaker !== 'interviewer') return;
    this.#take('transcript', () => {
      if (event.type === 'sentence') this.#sentence(event.sentence);
      else this.#partial(event.key, event.text);
    });
  }

  onInterviewerSpeech(active: boolean): void {
    const interviewer = this.#interviewer;
    if (this.#life === 'disposed') return;
    // Noted even during a pause, since resume compares this value with what the machine was last
    // told.
    interviewer.speaks = active;
    if (this.paused || active === interviewer.toldSpeaks) return;
    interviewer.toldSpeaks = active;
    this.#debug(() => `interviewer speech ${active ? 'start' : 'end'}`);
    this.#guard('interviewerSpeech', () => {
      const now = this.#now();
      if (active) {
        interviewer.starts++;
        this.#execute(this.#machine.speechStart(now));
        return;
      }
      // Noted before the machine is asked, because the commands it returns may commit a round, and
      // that round's times are recorded within the same call.
      this.#times.speechEnded(now);
      this.#execute(this.#machine.speechEnd(now));
      if (this.#smartTurn) this.#guard('turnProb', () => this.#askTurnProb());
    });
  }

  onMeSpeech(active: boolean): void {
    if (this.#life === 'disposed') return;
    this.#meSpeaks = active;
    if (this.paused) return;
    this.#debug(() => `me speech ${active ? 'start' : 'end'}`);
    // An end before the window is over clears the start, so a short sound never counts as a
    // change. A repeated start begins the window anew.
    this.#meSince = active ? this.#now() : undefined;
  }

  /** Stands still during a pause, so that no window runs out while nobody listens. */
  #now(): number {
    // Paused at 10,000 and resumed at 14,000, it gives 10,000 throughout the pause and 14,000 -
    // 4,000 = 10,000 right after it, so the machine sees no jump.
    return (this.#pause?.since ?? this.#deps.clock.now()) - this.#pausedTotalMs;
  }

  /** Runs an input now, or when the pause is over. */
  #take(name: string, input: () => void): void {
    if (this.#life === 'disposed') return;
    if (!this.#pause) {
      this.#guard(name, input);
      return;
    }
    const { inputs } = this.#pause;
    // Wrapped in #take again, so that the state is checked afresh when the input finally runs.
    inputs.push(() => this.#take(name, input));
    if (inputs.length > MAX_PAUSED_INPUTS) inputs.shift();
  }

  #tick(): void {
    const now = this.#now();
    this.#execute(this.#machine.tick(now));
    const meSince = this.#meSince;
    // With speech since 1000, a tick at 1590 has seen 590 ms and waits; the one at 1640 has seen
    // 640 and reports the change. The start is then cleared, so one stretch of speech counts once.
    if (meSince === undefined || now - meSince < SPEAKER_CHANGE_MS) return;
    this.#meSince = undefined;
    this.#debug(() => 'speaker change');
    this.#execute(this.#machine.speakerChange(now, meSince));
  }

  #partial(key: string, text: string): void {
    const now = this.#now();
    this.#debug(() => `partial key=${key} text=${JSON.stringify(text)}`);
    this.#times.partialArrived(key, now);
    this.#execute(this.#machine.partial(key, text, now));
  }

  #sentence(spoken: SpokenSentence): void {
    const now = this.#now();
    // A copy, so that trimming leaves the event of the caller as it was.
    const sentence = { ...spoken, text: spoken.text.trim() };
    const { key, text } = sentence;
    this.#debug(() => describeSentence(sentence));
    // A sentence of nothing but blanks still ends its key, but triggers nothing and is not timed.
    if (text === '') {
      this.#execute(this.#machine.closeKey(key, now));
      return;
    }
    this.#times.sentenceArrived(key, now);
    // Guarded on its own: if it throws, the sentence still reaches the machine.
    this.#guard('autoTrigger', () => this.#deps.autoTrigger(text));
    this.#execute(this.#machine.sentence(sentence, now));
    // Comes after the commands, when the marks they set or clear are already in place.
    this.#marks.repeat(key);
  }

  #askTurnProb(): void {
    const { starts } = this.#interviewer;
    const apply = (p: number): void => {
      // Compared when the result is applied, not when it arrives, so speech that begins in between
      // also counts. Asked at start 3 and applied at start 4, it is dropped.
      if (starts !== this.#interviewer.starts) return; // the interviewer has spoken again
      this.#debug(() => `turnProb ${p.toFixed(3)}`);
      this.#execute(this.#machine.turnProb(p, this.#now()));
    };
    this.#deps.turnProb().then(
      (p) => typeof p === 'number' && Number.isFinite(p) && this.#take('turnProb', () => apply(p)),
      () => {}, // the machine decides by its windows alone
    );
  }

  #execute(commands: readonly TurnCommand[]): void {
    for (const command of commands) {
      this.#debug(() => `cmd ${describeCommand(command)}`);
      // Each command has its own guard, so one that fails doesn't take the rest of the list with
      // it. The whole list goes along because a new wording is announced differently next to a
      // regeneration.
      this.#guard(command.type, () => this.#carryOut(command, commands));
    }
  }

  #carryOut(command: TurnCommand, together: readonly TurnCommand[]): void {
    const deps = this.#deps;
    switch (command.type) {
      case 'candidate':
        this.#marks.showCandidate(command.keys);
        break;
      case 'candidate-cleared':
        this.#marks.clear(command.keys);
        break;
      case 'commit':
        this.#commit(command);
        break;
      case 'update-question':
        this.#marks.grow(command.keys, command.round);
        this.#times.reworded(command.round);
        // The news of a new answer brings the words: the answer on screen was given to those before.
        if (!together.some((also) => also.type === 'regenerate' && also.round === command.round))
          deps.notify('question:text', { roundNum: command.round, text: command.text });
        break;
      case 'regenerate': {
        const { round, text } = command;
        deps.latency.count('autoRegenerate');
        // A failed notification must not keep the new answer from being asked for.
        this.#guard('notify', () =>
          deps.notify('question:round-state', { roundNum: round, state: 'regenerated', text }),
        );
        deps.regenerate(round, text, this.#hooksOf(round));
        break;
      }
      case 'followed-up':
        deps.notify('question:round-state', { roundNum: command.round, state: 'followed-up' });
        break;
      case 'detect':
        this.#check(command.text, command.keys);
    }
  }

  /**
   * The marks come first and the answer last. Timing and notification are guarded singly in
   * between, so a failure there doesn't cost the round its answer.
   */
  #commit(commit: CommitCommand): void {
    const deps = this.#deps;
    const { round, text, uncertain } = commit;
    this.#marks.commit(commit.keys, round);
    this.#guard('latency', () => this.#times.committed(commit, deps.provider()));
    this.#guard('notify', () =>
      deps.notify('question:new', {
        text,
        roundNum: round,
        sourceType: 'voice',
        ...(uncertain && { uncertain }),
      }),
    );
    this.#guard('latency', () => deps.latency.mark(round, 'tShown', this.#now()));
    deps.answer(round, text, this.#hooksOf(round));
  }

  #hooksOf(round: number): AnswerHooks {
    const { latency, log } = this.#deps;
    return {
      onRequest: () => this.#guard('latency', () => latency.mark(round, 'tRequest', this.#now())),
      // Runs at once even during a pause, with the time at which the pause began, and yields no
      // commands. A skipped answer does yield commands, so it goes through #take and waits.
      onFirstChunk: () =>
        this.#guard('firstChunk', () => {
          const now = this.#now();
          this.#machine.answerStarted(round, now);
          const line = this.#times.answerStarted(round, now);
          if (line) log(line);
        }),
      onSkipped: (kind) =>
        this.#take('skipped', () =>
          this.#execute(this.#machine.answerSkipped(round, kind, this.#now())),
        ),
    };
  }

  /**
   * Lets the check race a timeout, and whichever comes first settles it. The timeout runs on the
   * real clock, so it can expire during a pause, but its outcome then waits for the resume.
   */
  #check(text: string, keys: readonly string[]): void {
    const { clock } = this.#deps;
    const settle = (verdict?: DetectResult): void => {
      if (!this.#detectTimers.delete(timer)) return; // settled before, or disposed
      clock.clearTimeout(timer);
      if (verdict) this.#take('detectResult', () => this.#checkAnswered(keys, verdict));
      else this.#take('detectFailed', () => this.#checkFailed(keys));
    };
    const timer = clock.setTimeout(() => settle(), DETECT_TIMEOUT_MS);
    // Must be in the set before the check begins, since settle ignores a timer it can't find
    // there, even when detect throws at once.
    this.#detectTimers.add(timer);
    try {
      this.#deps.detect(text).then(settle, () => settle());
    } catch {
      settle();
    }
  }

  #checkAnswered(keys: readonly string[], verdict: DetectResult): void {
    // A skipped check counts as "not a question", whatever else the verdict says.
    const isQuestion = verdict.isQuestion && !verdict.skipped;
    this.#execute(
      this.#machine.detectResult(keys, isQuestion, verdict.refinedQuestion, this.#now()),
    );
  }

  #checkFailed(keys: readonly string[]): void {
    const commands = this.#machine.detectFailed(keys, this.#now());
    // Only a failure that still puts a question on screen is counted and logged. The log line is
    // written before the commands run.
    const commit = commands.find((command) => command.type === 'commit');
    if (commit) {
      const count = ++this.#detectFallbacks;
      this.#log(`detect failed, shown as uncertain round=${commit.round} count=${count}`);
    }
    this.#execute(commands);
  }

  #guard(name: string, step: () => void): void {
    try {
      step();
    } catch (error) {
      this.#log(`${name} failed: ${messageOf(error)}`);
    }
  }

  #log(line: string): void {
    quietly(() => this.#deps.log(`[QuestionTurn] ${line}`));
  }

  /** The line is made only for somebody who reads it. */
  #debug(line: () => string): void {
    const { debug } = this.#deps;
    // The line is built inside quietly, so an error while describing something is swallowed like
    // one from the log itself.
    if (debug) quietly(() => debug(`[SttDebug] t=${Math.round(this.#now())} ${line()}`));
  }
}

function quietly(write: () => void): void {
  try {
    write();
  } catch {
    // A log that fails must not cost a question, and there is nowhere left to say so.
  }
}
