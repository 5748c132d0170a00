import { STT_CHANNELS, type SttChannel } from '#shared/audio/channel';
import type { SttUsageItem } from '#shared/recognition/usage';
import { t } from '#shared/text/i18n';
import type { QuestionWiring } from '../../questions/index';
import type { SttAbortKind } from '../../recognition/index';
import type { ChannelPipeline } from '../channel/channel-pipeline';
import { LiveRun } from './live-run';
import { wirePracticeRun } from './practice-run';
import { logAs, type Run, type RunContext, type RunSources, type RunWorld } from './run';
import type { UsageBook } from './usage-book';

/** Holds the one run of recognition that there is at a time, and winds each down in good order. */
export class RecognitionRuns {
  readonly usage: UsageBook;
  /** The interview's owner puts here how the server is told that the interview isn't paused. */
  pausedRecovery: (() => Promise<void>) | null = null;
  readonly #world: RunWorld;
  #current: { interviewId: string; run: Run } | undefined;
  #generation = 0;
  /** The last run's. They still hear its last sentences, for as long as the interview goes on. */
  #retiredQuestions: QuestionWiring | undefined;

  constructor(world: RunWorld, usage: UsageBook) {
    this.#world = world;
    this.usage = usage;
  }

  get interviewerConnected(): boolean {
    return this.#run?.interviewerConnected ?? false;
  }

  get interviewerFramesFlowing(): boolean {
    return this.#run?.frames?.flowing ?? true;
  }

  pipelineOf(channel: SttChannel): ChannelPipeline | undefined {
    return this.#run?.pipelines[channel];
  }

  /** Whether words may still come of what has been said up to now. */
  get owesWords(): boolean {
    return this.#run?.controller.owesWords ?? false;
  }

  giveUpWords(): void {
    this.#run?.controller.giveUpWords();
  }

  noteMicUnavailable(isUnavailable: boolean): void {
    this.#run?.controller.noteDeviceUnavailable('me', isUnavailable);
  }

  /** No output can be opened. */
  noteOutputLost(): void {
    this.#run?.frames?.noteLost();
  }

  /** Refuses without a login and an interview, and then leaves a run that there is alone. */
  wireLive(sources: RunSources): boolean {
    const isWired = this.#wire(sources, 'STT start', (context) => {
      const latency = this.usage.latencyOf(context.interviewId);
      return new LiveRun({ ...context, latency, onPaused: async () => this.pausedRecovery?.() });
    });
    if (isWired) return true;
    console.warn('[AudioPipeline] start aborted: interview auth context missing (STT_CONFIG)');
    const message = t('system.audio.incomplete');
    this.#world.live.notify('stt:error', { code: 'STT_CONFIG', message });
    return false;
  }

  wirePractice(sources: RunSources): boolean {
    if (this.#wire(sources, 'practice STT start', wirePracticeRun)) return true;
    this.#world.notifyMainWindow('practice:capture-error', { code: 'STT_CONFIG' });
    return false;
  }

  pause(): void {
    this.#run?.pause?.();
  }

  resume(): void {
    this.#run?.resume?.();
  }

  /** Cuts the connections, and drops whatever words were still to come. */
  abort(reason: SttAbortKind): void {
    try {
      this.#run?.controller.abortAll(reason);
    } finally {
      this.#run?.forwarder.dispose();
    }
  }

  /** Returns at once. The run's last words, and with them its usage, come afterwards. */
  teardown(): void {
    if (!this.#current) return;
    const { interviewId, run } = this.#current;
    this.#current = undefined;
    run.frames?.stop();
    this.#world.setVadListener(null);
    run.questions?.retire();
    this.dismissRetiredQuestions();
    this.#retiredQuestions = run.questions;
    for (const channel of STT_CHANNELS) {
      try {
        run.pipelines[channel]?.flush();
      } catch (error) {
        logAs('STT flush')(error);
      }
    }
    run.retire?.();
    this.usage.record(interviewId, { usage: drain(run), stats: run.forwarder.stats });
  }

  dismissRetiredQuestions(): void {
    this.#retiredQuestions?.dispose();
    this.#retiredQuestions = undefined;
  }

  get #run(): Run | undefined {
    return this.#current?.run;
  }

  #wire(sources: RunSources, start: string, make: (context: RunContext) => Run): boolean {
    const world = this.#world;
    const { authToken, interviewIdRef: interviewId } = world.live;
    if (!authToken || !interviewId) return false;
    this.teardown();
    this.dismissRetiredQuestions();
    const generation = ++this.#generation;
    // Until the models are there, and if they never are, speech is told by loudness.
    world.warmUpHost().catch(() => {});

    const isLive = () => generation === this.#generation;
    const run = make({ ...world, ...sources, interviewId, isLive });
    this.#current = { interviewId, run };
    world.setVadListener(run.onVad);
    run.frames?.start();
    run.questions?.start();
    run.controller.start().catch(logAs(start));
    return true;
  }
}

async function drain(run: Run): Promise<SttUsageItem[]> {
  const { controller, forwarder } = run;
  const usage = await controller.stop().catch(() => controller.usageSummary());
  try {
    forwarder.flush();
  } catch {
    console.warn('[AudioPipeline] STT transcript drain failed');
  }
  run.dispose?.();
  forwarder.dispose();
  return usage;
}
