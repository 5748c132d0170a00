/*
 * Sound enters through the channel pipelines, whose sink passes it to the controller; recognized
 * text comes back as lane events, which the forwarder turns into transcript events for the window
 * and the questions. The constructor only wires this: the owner then starts the frames, the
 * questions and the controller. Transcripts, status and aborts are held back once isLive is false,
 * which happens when a newer run is wired, not at the stop. Ending takes two steps: retire while
 * last words may still come, and dispose after the controller has stopped and the forwarder has
 * been flushed.
 */
import { MIC_SPEECH_RMS_THRESHOLD, systemSoundRms } from '#shared/audio/capture';
import type { SttChannel } from '#shared/audio/channel';
import { INTERVIEW_TAKEN_OVER } from '#shared/interview/takeover';
import { resolveTurnConfig } from '#shared/questions/turn-config';
import { capturePolicyOf, modelOf, type SttCredentials } from '#shared/recognition/credentials';
import type { ConnectTiming } from '#shared/recognition/latency';
import type { LaneStatus } from '#shared/recognition/status';
import type { TranscriptEvent } from '#shared/recognition/transcript-event';
import { t } from '#shared/text/i18n';
import { every } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import type { VadListener } from '../../inference/index';
import type { QuestionWiring } from '../../questions/index';
import {
  type SttAbortKind,
  type SttController,
  type SttLatencyState,
  TranscriptForwarder,
} from '../../recognition/index';
import type { ChannelPipeline } from '../channel/channel-pipeline';
import { createLiveChannelPipelines } from '../channel/live-channels';
import { type AcousticEvidence, createCaptureEvidence } from '../evidence/acoustic-evidence';
import {
  createSourcePublicationExperiment,
  type SourcePublicationExperiment,
} from '../evidence/source-publication';
import { InterviewerFrames } from './interviewer-frames';
import { logAs, type Run, type RunContext } from './run';
import { RunDiagnostics } from './run-diagnostics';

/** As long as one block of the acoustic evidence. */
const EVIDENCE_REFRESH_MS = 20;

/** Whoever has paused by mistake has gone on by then. */
const SECOND_THOUGHTS_MS = 1000;

/**
 * RecognitionRuns adds these two to the common context. Its onPaused looks up the recovery at each
 * call, and does nothing while the interview's owner has set none.
 */
interface LiveRunContext extends RunContext {
  /** Belongs to the interview, which may have had runs before this one. */
  readonly latency: SttLatencyState;
  /** Called when the server takes the interview for paused, to correct it before we ask again. */
  onPaused(): Promise<void>;
}

/** Turns the sound of an interview's two sides into a transcript, and finds the questions in it. */
export class LiveRun implements Run {
  readonly questions: QuestionWiring;
  readonly forwarder: TranscriptForwarder;
  readonly controller: SttController;
  readonly pipelines: Record<SttChannel, ChannelPipeline>;
  readonly frames: InterviewerFrames;
  /**
   * Goes true at the interviewer's first ready or failover and stays so for the rest of the run,
   * even if the lane drops later.
   */
  interviewerConnected = false;
  readonly #context: LiveRunContext;
  readonly #diagnostics: RunDiagnostics;
  readonly #evidence: AcousticEvidence | undefined;
  readonly #experiment: SourcePublicationExperiment | undefined;
  readonly #stopEvidenceRefresh: (() => void) | undefined;
  readonly #endOfSessions: Timer;
  #isPaused = false;
  /**
   * Stays 'unknown' until the interviewer's first credentials arrive.
   */
  #provider = { provider: 'unknown', model: 'unknown' };

  /**
   * The order of the steps counts: wiring the questions reads the debug sink of the diagnostics,
   * and the pipelines take the controller, the questions, the evidence and the experiment as they
   * stand at that moment.
   */
  constructor(context: LiveRunContext) {
    const { clock, backgroundClock, env, live } = context;
    const now = () => clock.now();
    this.#context = context;
    this.#endOfSessions = new Timer(clock);
    this.#diagnostics = new RunDiagnostics(context);
    this.questions = this.#wireQuestions();

    const isExperiment = env.QUORVEL_STT_SOURCE_EXPERIMENT === '1';
    // The experiment needs the evidence and so is made after it; onMeasurement therefore looks the
    // field up at each block instead of capturing it here.
    const evidence = createCaptureEvidence({
      env,
      now,
      factory: context.makeEchoProcessor,
      warn: (line) => console.warn(line),
      onMeasurement: isExperiment
        ? (block) => this.#experiment?.observeMeasurement(block)
        : undefined,
    });
    this.#evidence = evidence;
    // The epoch is read anew at each call, and is undefined for as long as the evidence is
    // unavailable.
    this.#experiment = createSourcePublicationExperiment(
      isExperiment && evidence !== undefined,
      () => (evidence?.available ? evidence.epoch : undefined),
      now,
    );

    // The experiment's options are spread first, so clock, emit and log below win over options of
    // the same name.
    this.forwarder = new TranscriptForwarder({
      ...this.#experiment?.forwarderOptions,
      clock,
      emit: (event) => this.#publish(event),
      log: (line) => console.log(line),
    });
    this.controller = this.#makeController();
    this.pipelines = this.#makePipelines();
    this.frames = new InterviewerFrames(clock, (flowing) =>
      live.notify('audio:interviewer-frames', { flowing }),
    );
    // Without evidence there is nothing to refresh and no timer is made. With it, the microphone's
    // pipeline is refreshed 50 times a second until retire.
    this.#stopEvidenceRefresh =
      evidence &&
      every(backgroundClock, EVIDENCE_REFRESH_MS, () =>
        this.pipelines.me.refreshAcousticEvidence(),
      );
  }

  readonly onVad: VadListener = (channel, probs, dropped) => {
    // The trace gets its own copy of the probabilities, so later writes to the caller's array
    // can't change what was recorded.
    this.#diagnostics.trace?.event('vad', channel, { probs: [...probs], dropped });
    this.pipelines[channel].onVad(probs, dropped);
  };

  /**
   * Nothing is heard from now on. The sessions end a moment later, since that cuts a sentence in two: who
   * goes on before that has it whole.
   */
  pause(): void {
    // From here the sink drops sound, although the sessions stay open for up to another second.
    this.#isPaused = true;
    this.questions.pause();
    this.frames.pause();
    // A resume after 900 ms clears this timer and the sessions never notice; after 1000 ms the
    // controller has been paused.
    this.#endOfSessions.set(SECOND_THOUGHTS_MS, () => {
      this.controller.pause().catch(logAs('STT pause'));
    });
  }

  resume(): void {
    this.#isPaused = false;
    this.#endOfSessions.clear();
    this.questions.resume();
    // Starting the frames anew resets their watch, so the time spent in the pause doesn't count as
    // a stall.
    this.frames.start();
    this.controller.resume().catch(logAs('STT resume'));
  }

  /**
   * Called before the controller is stopped. A pending pause must be cleared here, or it would
   * fire on a run that is already being wound down.
   */
  retire(): void {
    this.#endOfSessions.clear();
    this.#stopEvidenceRefresh?.();
    this.#experiment?.retire();
    this.#evidence?.dispose();
  }

  /**
   * Must wait for the forwarder's last flush: the experiment feeds the forwarder's options, and
   * the trace still records what that flush publishes.
   */
  dispose(): void {
    this.#experiment?.dispose();
    this.#diagnostics.finish();
  }

  #wireQuestions(): QuestionWiring {
    const { wireQuestions, isLive, live, host, autoTrigger, latency } = this.#context;
    const debug = this.#diagnostics.debugSink;
    return wireQuestions({
      isLive,
      autoTrigger,
      emitTranscript: (mark) => live.notify('stt:transcript', mark),
      // The host is asked for at each call, unlike in the pipelines, which get it once when they
      // are made.
      turnProb: () => host().turnProb('interviewer'),
      latency: latency.recorder,
      // Passed as a function because #follow replaces the value after the questions have been
      // wired.
      provider: () => this.#provider,
      ...(debug && { debug }),
    });
  }

  #makeController(): SttController {
    const { clock, isLive, interviewId, onPaused, credentialsFor } = this.#context;
    const fetchCredentials = credentialsFor(interviewId, onPaused);
    return this.#context.createController({
      clock,
      // Pure zeros mean a broken microphone; from the system output they are ordinary silence.
      noAudioChannels: ['me'],
      noFrameChannels: ['interviewer'],
      // A replaced run still gets its credentials back, but they no longer change the questions,
      // the pipelines or the latency state.
      credentials: async (channel, reason) => {
        const credentials = await fetchCredentials(channel, reason);
        if (isLive()) this.#follow(channel, credentials);
        return credentials;
      },
      // Not guarded by isLive: the forwarder's statistics are recorded for usage even after a
      // replacement, and #publish holds the text back.
      onEvent: (channel, event) => {
        this.#diagnostics.laneEvent(channel, event);
        this.forwarder.handle(channel, event);
      },
      onStatus: (status, channel) => isLive() && this.#relayStatus(channel, status),
      onAbort: (kind, errorCode) => isLive() && this.#relayAbort(kind, errorCode),
      // The connect latency is that of the interviewer's channel alone; the microphone's first
      // ready is ignored.
      onFirstReady: (channel, timing) => {
        if (isLive() && channel === 'interviewer') this.#noteConnected(timing);
      },
    });
  }

  #makePipelines(): Record<SttChannel, ChannelPipeline> {
    const { clock, host, rates, platform, live } = this.#context;
    const { controller, questions } = this;
    const diagnostics = this.#diagnostics;
    const { trace } = diagnostics;
    const experiment = this.#experiment;
    return createLiveChannelPipelines({
      host: host(),
      now: () => clock.now(),
      log: (line) => console.warn(line),
      interviewerRate: rates.output,
      meRate: rates.input,
      interviewerRmsThreshold: systemSoundRms(platform),
      meRmsThreshold: MIC_SPEECH_RMS_THRESHOLD,
      evidence: this.#evidence,
      preserveUnclassifiedAudio: experiment !== undefined,
      sink: {
        send: (channel, pcm, origin) => {
          // Leaves before the trace and the send count, so both show what was really handed to the
          // controller.
          if (this.#isPaused) return;
          trace?.audio('sent', channel, pcm, origin);
          controller.send(channel, pcm, origin);
          diagnostics.sent(channel, pcm.length);
        },
        // Passes during a pause too. The count of 0 samples is what marks a keep-alive in the
        // diagnostics.
        keepAlive(channel) {
          controller.keepAlive(channel);
          diagnostics.sent(channel, 0);
        },
        setSpeechActive: (channel, active) => controller.setSpeechActive(channel, active),
      },
      onRawAudio: trace && ((...chunk) => trace.audio('raw', ...chunk)),
      onSourceQualification(qualification) {
        trace?.event('qualification', 'me', qualification);
        experiment?.observeVoice(qualification);
      },
      onInterviewerSpeech(active) {
        trace?.event('speech-edge', 'interviewer', { active });
        // The window is told only of the beginning of speech, while the questions get both edges.
        if (active) live.notify('audio:speaking-side', { speaker: 'interviewer' });
        questions.onInterviewerSpeech(active);
      },
      onMeSpeech(active) {
        trace?.event('speech-edge', 'me', { active });
        questions.onMeSpeech(active);
      },
      onMeRawPeak: (peak) => controller.noteRawAudio('me', peak),
      // The peak's height doesn't matter to the frames: a chunk of pure silence still proves that
      // the output delivers.
      onInterviewerRawPeak: (peak) => {
        this.frames.note();
        controller.noteRawAudio('interviewer', peak);
      },
    });
  }

  #publish(event: TranscriptEvent): void {
    const { isLive, live } = this.#context;
    // An event without a speaker is filed under the interviewer. The channel serves the trace
    // alone; the event itself goes on unchanged.
    const channel = 'speaker' in event ? event.speaker : 'interviewer';
    // Traced before the check below, with its result, so that the trace also shows what a replaced
    // run held back.
    this.#diagnostics.trace?.event('published', channel, { live: isLive(), event });
    if (!isLive()) return;
    live.notify('stt:transcript', event);
    // Words that arrive after the end are still shown, but no answer is asked to them any more.
    if (live.authToken && !live.authExpiredTerminated) this.questions.onTranscript(event);
  }

  /** The server's credentials also say how to listen: applies that. */
  #follow(channel: SttChannel, credentials: SttCredentials): void {
    const { turn, smartTurnEnabled, configRevision, metrics, provider } = credentials;
    // Taken from both channels, so the credentials that arrive last decide.
    this.#context.latency.metricsUpload = metrics.upload;
    // Turns and questions follow the interviewer's speech, so the microphone's credentials must
    // not overwrite these settings.
    if (channel === 'interviewer') {
      this.questions.setTurnConfig(turn, smartTurnEnabled, configRevision);
      this.pipelines.interviewer.setSpeechOffMs(resolveTurnConfig(turn).interviewerOffMs);
      this.#provider = { provider, model: modelOf(credentials) };
    }
    this.#diagnostics.credentials(channel, credentials);
    this.pipelines[channel].applyPolicy(capturePolicyOf(credentials));
  }

  #relayStatus(channel: SttChannel, status: LaneStatus): void {
    this.#diagnostics.status(channel, status);
    // Failover counts as connected, just like ready.
    const isReady = status === 'ready' || status === 'failover';
    if (channel === 'interviewer' && isReady) this.interviewerConnected = true;
    this.#context.live.notify('stt:status', { channel, status });
  }

  /**
   * Tells why the server broke recognition off. A takeover by another device is left out: the
   * interview's owner learns of it by a signal of its own.
   */
  #relayAbort(kind: SttAbortKind, errorCode: string | undefined): void {
    const { live } = this.#context;
    // An expired login takes the path of the login and sends no 'stt:error', so the user isn't
    // told twice.
    if (kind === 'auth-expired') {
      live.notifyAuthExpired(errorCode);
    } else if (errorCode !== INTERVIEW_TAKEN_OVER) {
      // An end without a code is told as 'STT_INTERVIEW_ENDED'; a code from the server is passed
      // on as it is.
      const code = errorCode ?? 'STT_INTERVIEW_ENDED';
      live.notify('stt:error', { code, message: t('system.audio.interviewEnded') });
    }
  }

  /**
   * Records the timing in the interview's latency state, which outlives this run. A missing
   * credentialsMs is logged as '-'.
   */
  #noteConnected(timing: ConnectTiming): void {
    const { credentialsMs, handshakeMs, attempts } = timing;
    this.#context.latency.recorder.setConnect(timing);
    console.log(
      `[Latency] connect channel=interviewer credentialsMs=${credentialsMs ?? '-'}`,
      `handshakeMs=${Math.round(handshakeMs)} attempts=${attempts}`,
    );
  }
}
