/*
 * Builds the pipelines of a session from one flat set of options. The live pair shares one echo
 * coordinator and the same optional evidence, so that what the interviewer's channel publishes can
 * decide how the microphone's frames are treated. Control also runs straight from one to the
 * other: an acoustic update in the interviewer's pipeline refreshes the microphone's. A practice
 * gets the microphone's pipeline alone, with neither coordinator nor evidence.
 */
import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import type { SttChannel } from '#shared/audio/channel';
import { ChannelPipeline, type ChannelPipelineOptions } from './channel-pipeline';
import { EchoCoordinator } from './echo-coordinator';

/** Fixed, so that the same audio gives the same frames, comfort noise included. */
const STREAM_GATE_SEED = { interviewer: 0x1f2e3d4c, me: 0x5a6b7c8d };

interface MicrophoneOptions extends Pick<ChannelPipelineOptions, 'host' | 'sink' | 'now'> {
  readonly meRate: number;
  readonly meRmsThreshold: number;
  readonly onMeSpeech?: (active: boolean) => void;
  readonly log: (line: string) => void;
}

export interface LiveChannelOptions
  extends MicrophoneOptions,
    Pick<ChannelPipelineOptions, 'preserveUnclassifiedAudio' | 'onSourceQualification'> {
  readonly interviewerRate: number;
  readonly interviewerRmsThreshold: number;
  readonly evidence?: ChannelPipelineOptions['acoustic'];
  readonly onRawAudio?:
    | ((channel: SttChannel, pcm: Int16Array, origin: AudioFrameOrigin) => void)
    | undefined;
  readonly onInterviewerRawPeak?: (peak: number) => void;
  readonly onMeRawPeak?: (peak: number) => void;
  readonly onInterviewerSpeech?: (active: boolean) => void;
}

/**
 * What a microphone needs in both modes. Echo and evidence are left out here, and the live setup
 * spreads them on top.
 */
function microphone(options: MicrophoneOptions): ChannelPipelineOptions {
  const { host, sink, now, log } = options;
  return {
    channel: 'me',
    host,
    sink,
    now,
    log,
    sourceRate: options.meRate,
    rmsThreshold: options.meRmsThreshold,
    seed: STREAM_GATE_SEED.me,
    onSpeechEdge: options.onMeSpeech,
  };
}

/** The two channels of a live interview, which know of each other's sound. */
export function createLiveChannelPipelines(
  options: LiveChannelOptions,
): Record<SttChannel, ChannelPipeline> {
  const { host, sink, now, log, onRawAudio } = options;
  // Both pipelines have to get the same coordinator: with one each, the microphone would ask for
  // its route where no interviewer had ever published. A preserve flag that is left out becomes
  // false.
  const shared = {
    echo: new EchoCoordinator(now),
    acoustic: options.evidence,
    preserveUnclassifiedAudio: options.preserveUnclassifiedAudio === true,
  };
  // Built first, because the interviewer's callback below refers to it. Without a raw listener the
  // option stays undefined, so no wrapper is made.
  const me = new ChannelPipeline({
    ...microphone(options),
    ...shared,
    onRawAudio: onRawAudio && ((...chunk) => onRawAudio('me', ...chunk)),
    onRawPeak: options.onMeRawPeak,
    onSourceQualification: options.onSourceQualification,
  });
  const interviewer = new ChannelPipeline({
    channel: 'interviewer',
    host,
    sink,
    now,
    log,
    ...shared,
    sourceRate: options.interviewerRate,
    rmsThreshold: options.interviewerRmsThreshold,
    seed: STREAM_GATE_SEED.interviewer,
    onRawAudio: onRawAudio && ((...chunk) => onRawAudio('interviewer', ...chunk)),
    onRawPeak: options.onInterviewerRawPeak,
    onSpeechEdge: options.onInterviewerSpeech,
    // New reference audio may be what the microphone's frames have been waiting for.
    onAcousticUpdate: () => me.refreshAcousticEvidence(),
  });
  return { interviewer, me };
}

/** In a practice the page itself stops the listening while its interviewer speaks. */
export function createPracticeChannelPipeline(options: MicrophoneOptions): ChannelPipeline {
  return new ChannelPipeline(microphone(options));
}
