/*
 * Checks whether the meeting's sound arrives, and derives the hints, cards and status shown about
 * it. The raw facts (listening time, first frame, first sound, what the user dismissed or
 * revealed) live in the soundCheck state, and soundView works out the rest from them without
 * storing it. Each change of the store runs the review of the current check, which starts or
 * pauses the counter and reports to telemetry. The counter and the sound listener write back into
 * the state, which brings on the next review.
 */
import { systemSoundRms } from '#shared/audio/capture';
import {
  hasInterviewerSpeech,
  interviewerCard,
  interviewerSilenceHint,
  meetingSoundStatus,
  soundCheckStartMs,
} from '#shared/interview/interviewer-silence';
import { voiceQuestionCount } from '#shared/interview/qa-round';
import { every } from '#shared/time/clock';
import { core } from '../../frame/bridge';
import { createFirstSoundDetector } from './first-sound';
import { type Live, together } from './live';
import { openSettings } from './panels';
import { isConnecting, phaseOf } from './phase';
import type { LiveState, SoundCheckState } from './state';

/**
 * Both the interval of the counter and the amount each tick adds, so the two can't drift apart.
 */
const TICK_MS = 1000;

/** Whether the meeting's sound reaches us, as far as can be said before the interviewer speaks. */
export function soundView(state: LiveState) {
  const { listeningMs, firstFrameAtMs, soundAtMs, dismissed, revealed } = state.soundCheck;
  // Nobody is listened to any more, however long the end takes.
  const isEnding = state.isDrained || state.ending === state.interviewId;
  // Better sound wouldn't help where recognition was refused, and the status line says so.
  const isDeaf = isEnding || state.sttStatuses.interviewer === 'disabled';
  const active = state.interviewState === 'active' && !isDeaf;
  // An error or a pending connection pauses the check, but unlike isDeaf it doesn't by itself take
  // the hint away.
  const isListening = active && !state.sttError && !isConnecting(state);
  const heard = {
    interviewerHeard: hasInterviewerSpeech(state.transcript.model.paragraphs),
    questionCount: voiceQuestionCount(state.rounds),
  };
  const systemSoundSeen = soundAtMs !== undefined;
  const facts = { ...heard, listeningMs, systemSoundSeen, dismissed, revealed };
  const hint = isDeaf ? undefined : interviewerSilenceHint(facts);

  const startMs = soundCheckStartMs(firstFrameAtMs, listeningMs);
  // Times count from the start of the check and never go below zero. With a start at 2000, a
  // listening time of 9000 gives 7000, and a sound at 1500 gives 0. Before there is a start,
  // everything is 0.
  const sinceStart = (ms: number) => (startMs === undefined ? 0 : Math.max(0, ms - startMs));
  // A sound not yet heard stays undefined, because 0 means one heard at or before the start.
  const check = {
    listeningMs: sinceStart(listeningMs),
    soundAtMs: systemSoundSeen ? sinceStart(soundAtMs) : undefined,
  };
  const isChecking = isListening && !dismissed;
  // Counting ends with the interviewer's first speech, the first voice question or a dismissal,
  // and the listening time then stands still.
  return {
    hint,
    card: interviewerCard({
      active,
      framesStalled: state.frames !== 'flowing',
      framesDismissed: state.frames === 'dismissed',
      silenceHint: hint,
    }),
    status: isChecking ? meetingSoundStatus({ ...heard, ...check }) : undefined,
    soundAtMs: check.soundAtMs,
    hasStarted: isListening && startMs !== undefined,
    isCounting: isChecking && !heard.interviewerHeard && heard.questionCount === 0,
  };
}

/** The check speaks only while nothing else is going on. */
export function idleSoundStatus(state: LiveState) {
  return phaseOf(state) === 'idle' ? soundView(state).status : undefined;
}

/** Every interview gets a check of its own. */
export function followSoundCheck(live: Live): () => void {
  let check = startCheck(live);
  const stopWatching = live.store.subscribe((state, before) => {
    if (state.interviewId !== before.interviewId) {
      // The old check must let go of its listener and counter first, or both checks would write
      // into the same state.
      check.stop();
      check = startCheck(live);
    }
    check.review();
  });
  // The check is looked up when the end comes, since by then it may be another than the first.
  return together(stopWatching, () => check.stop(), live.telemetry.stop);
}

export function revealSilenceHint(live: Live): void {
  live.telemetry.action(live.get().interviewId, 'check');
  note(live, { revealed: true });
}

export function openAudioSettings(live: Live): void {
  live.telemetry.action(live.get().interviewId, 'check');
  openSettings(live, 'audio');
}

export function dismissSilenceCard(live: Live): void {
  // Missing frames are put away in a field of their own. The silence hint isn't dismissed with
  // them and may still come up later, and telemetry hears nothing.
  if (soundView(live.get()).card === 'no-frames') {
    live.set({ frames: 'dismissed' });
    return;
  }
  live.telemetry.action(live.get().interviewId, 'dismiss');
  note(live, { dismissed: true });
}

/**
 * Reads whatever interview is current, so it has to run before the state passes to the next one.
 * The count takes in all rounds, screenshots too.
 */
export function endSilenceTelemetry(live: Live): void {
  const { interviewId, rounds, soundCheck } = live.get();
  const systemSoundSeen = soundCheck.soundAtMs !== undefined;
  live.telemetry.end({ interviewId, questionCount: rounds.length, systemSoundSeen });
}

function startCheck(live: Live) {
  const { clock, telemetry } = live;
  const hearsSound = createFirstSoundDetector(systemSoundRms(core().platform));
  const log = (kind: string, more = '') =>
    console.info(`[SoundCheck] ${kind} at=${clock.now()}${more}`);
  // The state is read afresh on each tick, because other notes may have replaced it in between.
  const tick = () => note(live, { listeningMs: live.get().soundCheck.listeningMs + TICK_MS });
  let stopCounting: (() => void) | undefined;
  let wasStarted = false;
  let observed = '';

  const stopHearing = core().on('audio:output-level', ({ rms = 0 }) => {
    const { listeningMs, firstFrameAtMs } = live.get().soundCheck;
    // Any level event counts as the first frame, even a silent one. It shows that capture runs,
    // not that something is heard.
    if (firstFrameAtMs === undefined) {
      log('first-frame');
      note(live, { firstFrameAtMs: listeningMs });
    }
    if (!hearsSound(rms, clock.now())) return;
    // One sound is enough: with the listener gone, soundAtMs is written once per check.
    stopHearing();
    log('sound-detected');
    note(live, { soundAtMs: listeningMs });
  });

  function review(): void {
    const state = live.get();
    const { hint, status, soundAtMs, hasStarted, isCounting } = soundView(state);
    // Reviews come with every state change; the counter is created only if none is running, or
    // ticks would pile up.
    if (isCounting) stopCounting ??= every(clock, TICK_MS, tick);
    else pauseCounting();
    if (hasStarted && !wasStarted)
      log('check-start', ` listeningMs=${state.soundCheck.listeningMs}`);
    // Once set it stays set, so a pause and a resumption don't log a second start.
    wasStarted ||= hasStarted;

    // A tick that changes none of these three values is not reported again.
    const seen = [hint, status, soundAtMs].join();
    if (seen === observed) return;
    observed = seen;
    const { interviewId, elapsedSeconds } = state;
    // 90 seconds become 90000; an unknown time stays undefined rather than turning into NaN.
    const interviewElapsedMs = elapsedSeconds === undefined ? undefined : elapsedSeconds * 1000;
    telemetry.observe({ interviewId, hint, soundCheck: status, soundAtMs, interviewElapsedMs });
  }

  function pauseCounting(): void {
    stopCounting?.();
    stopCounting = undefined;
  }

  return { review, stop: together(stopHearing, pauseCounting) };
}

function note(live: Live, change: Partial<SoundCheckState>): void {
  live.set({ soundCheck: { ...live.get().soundCheck, ...change } });
}
