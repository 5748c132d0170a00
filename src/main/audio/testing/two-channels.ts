import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import { STT_CHANNELS, type SttChannel } from '#shared/audio/channel';
import { FRAME_SAMPLES, FULL_SCALE, VAD_WINDOW_SAMPLES } from '#shared/audio/units';
import { createLiveChannelPipelines, type LiveChannelOptions } from '../channel/live-channels';

const CHUNK_MS = 20;
const CHUNK_SAMPLES = 320;
/** Louder than comfort noise, too soft to matter otherwise. */
const MARK = 40;

/** How loud a channel is, and what the model makes of it. */
interface Sound {
  readonly level: number;
  readonly prob: number;
}

export const speech = (level = 0.1): Sound => ({ level, prob: 0.9 });
export const noise = (level: number): Sound => ({ level, prob: 0.05 });

/** Each block of 20 ms begins with the number of its frame, so that what is sent tells what it was. */
function chunkAt(timeMs: number, { level }: Sound): Int16Array {
  const chunk = new Int16Array(CHUNK_SAMPLES).fill(level * FULL_SCALE);
  chunk.set([Math.floor(timeMs / 100), MARK]);
  return chunk;
}

function numberOf(frame: Int16Array): number | undefined {
  for (let at = 0; at < FRAME_SAMPLES; at += CHUNK_SAMPLES) {
    if (frame[at + 1] === MARK) return frame[at];
  }
  return undefined;
}

/** Writes 3, 4, 5, 9 as "3-5 9". */
function ranges(numbers: number[]): string {
  const follows = (at: number) => numbers[at] === (numbers[at - 1] ?? Number.NaN) + 1;
  return numbers
    .map((number, at) => (!follows(at) ? ` ${number}` : follows(at + 1) ? '' : `-${number}`))
    .join('')
    .trim();
}

/** The two pipelines of an interview at 16 kHz, with a model that answers as it is told, at once. */
export function twoChannels(
  options: (now: () => number) => Partial<LiveChannelOptions> = () => ({}),
) {
  let nowMs = 0;
  const now = () => nowMs;
  const unanswered = { interviewer: 0, me: 0 };
  const sent: { channel: SttChannel; pcm: Int16Array; origin: AudioFrameOrigin | undefined }[] = [];
  const told: string[] = [];
  const hooks = { answers: true, onSend: () => {} };
  const host = {
    degraded: false,
    pushFrame(channel: SttChannel, samples: Float32Array) {
      unanswered[channel] += samples.length;
    },
    reset(channel: SttChannel) {
      unanswered[channel] = 0;
    },
  };
  const pipelines = createLiveChannelPipelines({
    host,
    now,
    log: () => {},
    interviewerRate: 16_000,
    meRate: 16_000,
    interviewerRmsThreshold: 0.005,
    meRmsThreshold: 0.005,
    sink: {
      send(channel, pcm, origin) {
        sent.push({ channel, pcm, origin });
        hooks.onSend();
      },
      keepAlive: (channel) => told.push(`${nowMs} ${channel} keep-alive`),
      setSpeechActive: (channel, on) => told.push(`${nowMs} ${channel} lane ${on ? 'on' : 'off'}`),
    },
    onInterviewerSpeech: (on) => told.push(`${nowMs} interviewer edge ${on ? 'on' : 'off'}`),
    onMeSpeech: (on) => told.push(`${nowMs} me edge ${on ? 'on' : 'off'}`),
    ...options(now),
  });

  /** Plays until that time. A channel that isn't named is silent. */
  function until(endMs: number, sounds: Partial<Record<SttChannel, Sound>> = {}): void {
    while (nowMs < endMs) {
      nowMs += CHUNK_MS;
      for (const channel of STT_CHANNELS) {
        const sound = sounds[channel] ?? noise(0);
        pipelines[channel].push(chunkAt(nowMs - CHUNK_MS, sound), nowMs);
        if (!hooks.answers) continue;
        const windows = Math.floor(unanswered[channel] / VAD_WINDOW_SAMPLES);
        unanswered[channel] -= windows * VAD_WINDOW_SAMPLES;
        if (windows > 0) pipelines[channel].onVad(Array(windows).fill(sound.prob));
      }
    }
  }

  /** The captured frames that recognition has got, without the comfort noise. */
  const frames = (channel: SttChannel) =>
    ranges(sent.flatMap((frame) => (frame.channel === channel ? (numberOf(frame.pcm) ?? []) : [])));

  return { ...pipelines, host, hooks, sent, told, until, frames };
}
