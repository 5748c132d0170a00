/*
 * Wires a run that listens to the microphone only and tells the main window of its words, speech
 * edges and failures. Sound goes from the pipeline straight to the controller, which serves as its
 * sink, and lane events return through the forwarder. A single notify guards what is told, so a
 * replaced run falls silent.
 */
import { MIC_SPEECH_RMS_THRESHOLD } from '#shared/audio/capture';
import { INTERVIEW_TAKEN_OVER } from '#shared/interview/takeover';
import { capturePolicyOf } from '#shared/recognition/credentials';
import { type SttAbortKind, TranscriptForwarder } from '../../recognition/index';
import { createPracticeChannelPipeline } from '../channel/live-channels';
import type { NotifyMainWindow, Run, RunContext } from './run';

/**
 * The server's code wins: 'ended' with 'INTERVIEW_NOT_FOUND' gives that code, and 'auth-expired'
 * without one gives 'AUTH_EXPIRED'.
 */
function practiceAbortCode(kind: SttAbortKind, errorCode: string | undefined): string {
  return errorCode ?? (kind === 'auth-expired' ? 'AUTH_EXPIRED' : 'STT_INTERVIEW_ENDED');
}

/** The microphone alone, for the main window. */
export function wirePracticeRun(context: RunContext): Run {
  const { clock, isLive } = context;
  const startedAt = clock.now();
  const notify: NotifyMainWindow = (...event) => isLive() && context.notifyMainWindow(...event);

  const forwarder = new TranscriptForwarder({
    clock,
    log: (line) => console.log(line),
    emit(event) {
      // Events without a speaker are dropped here too, since the practice shows nothing but the
      // candidate's words.
      if ('speaker' in event && event.speaker === 'me') notify('practice:transcript', event);
    },
  });
  const fetchCredentials = context.credentialsFor(context.interviewId);
  const controller = context.createController({
    clock,
    channels: ['me'],
    async credentials(channel, reason) {
      const credentials = await fetchCredentials(channel, reason);
      // The pipeline is declared further down, but the await above lets this function finish
      // first, so it exists by now.
      if (isLive()) me.applyPolicy(capturePolicyOf(credentials));
      return credentials;
    },
    onEvent: (channel, event) => forwarder.handle(channel, event),
    onStatus(status) {
      if (status === 'disabled') notify('practice:capture-error', { code: 'STT_UNAVAILABLE' });
    },
    onAbort(kind, errorCode) {
      // The practice learns of a takeover by another device through a signal of its own.
      if (errorCode === INTERVIEW_TAKEN_OVER) return;
      notify('practice:capture-error', { code: practiceAbortCode(kind, errorCode) });
    },
  });
  const me = createPracticeChannelPipeline({
    host: context.host(),
    sink: controller,
    now: () => clock.now(),
    log: (line) => console.warn(line),
    meRate: context.rates.input,
    meRmsThreshold: MIC_SPEECH_RMS_THRESHOLD,
    // Edges are timed from the wiring of the run: wired at 5000 and heard at 6200 gives atMs 1200,
    // and never less than 0.
    onMeSpeech: (active) =>
      notify('practice:speech-edge', { active, atMs: Math.max(0, clock.now() - startedAt) }),
  });
  return {
    controller,
    forwarder,
    pipelines: { me },
    // Probabilities for the other channel are ignored, as there is no pipeline for them.
    onVad: (channel, probs, dropped) => channel === 'me' && me.onVad(probs, dropped),
  };
}
