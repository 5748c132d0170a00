import type { DeviceKind } from '#shared/audio/capture';
import type { SttChannel } from '#shared/audio/channel';
import type { EventArgs } from '#shared/bridge/app-bridge';
import type { CredentialsReason, SttCredentials } from '#shared/recognition/credentials';
import type { Clock } from '#shared/time/clock';
import type { LiveContext } from '../../activity/live-context';
import type { InferenceHost, VadListener } from '../../inference/index';
import type { QuestionWiring, wireQuestions } from '../../questions/index';
import type {
  SttController,
  SttControllerOptions,
  TranscriptForwarder,
} from '../../recognition/index';
import type { ChannelPipeline } from '../channel/channel-pipeline';
import type { EchoProcessor } from '../evidence/echo-processor';
import type { InterviewerFrames } from './interviewer-frames';

type PracticeEventName =
  'practice:transcript' | 'practice:speech-edge' | 'practice:mic-level' | 'practice:capture-error';

/** An event of a practice's capture: its name, then its payload. */
export type PracticeCaptureEvent = {
  [Name in PracticeEventName]: [name: Name, ...payload: EventArgs<Name>];
}[PracticeEventName];

export type NotifyMainWindow = (...event: PracticeCaptureEvent) => void;

export const logAs = (what: string) => (error: unknown) =>
  console.error(`[AudioPipeline] ${what} failed:`, error);

/** What every run of recognition stands on. */
export interface RunWorld {
  readonly clock: Clock;
  /** Its timers don't keep the process alive. */
  readonly backgroundClock: Clock;
  readonly platform: string;
  readonly isPackaged: boolean;
  readonly env: NodeJS.ProcessEnv;
  readonly live: LiveContext;
  readonly notifyMainWindow: NotifyMainWindow;
  readonly wireQuestions: typeof wireQuestions;
  /** Comes before `host`, which it may replace. */
  warmUpHost(): Promise<void>;
  host(): Pick<InferenceHost, 'degraded' | 'pushFrame' | 'reset' | 'turnProb'>;
  setVadListener(listener: VadListener | null): void;
  createController(options: SttControllerOptions): SttController;
  credentialsFor(
    interviewId: string,
    onPaused?: () => Promise<void>,
  ): (channel: SttChannel, reason: CredentialsReason) => Promise<SttCredentials>;
  /** The interviewer has said a sentence, which may point at something on the screen. */
  autoTrigger(text: string): void;
}

/** What the capture that a run listens to brings along. */
export interface RunSources {
  readonly rates: Readonly<Record<DeviceKind, number>>;
  readonly makeEchoProcessor: (() => EchoProcessor) | undefined;
}

export interface RunContext extends RunWorld, RunSources {
  readonly interviewId: string;
  /** Until the next run is wired: what a stopped run still has to say is wanted. */
  isLive(): boolean;
}

/** One stretch of recognition, from its wiring to its teardown. */
export interface Run {
  readonly controller: SttController;
  readonly forwarder: TranscriptForwarder;
  readonly pipelines: Partial<Record<SttChannel, ChannelPipeline>>;
  readonly onVad: VadListener;
  /** Only a live interview has the rest. */
  readonly questions?: QuestionWiring;
  readonly frames?: InterviewerFrames;
  readonly interviewerConnected?: boolean;
  pause?(): void;
  resume?(): void;
  /** No more audio will come. */
  retire?(): void;
  /** No more words will come. */
  dispose?(): void;
}
