/*
 * Follows one interview at a time and turns what its caller observes into telemetry events. A
 * shared record, opened by the first call that names an interview and replaced when another id
 * comes, remembers what was already told, so that repeated hints and actions send nothing more.
 * Output snapshots are folded into it asynchronously: on opening, at a check and, once the sound
 * check has ended in silence, at regular polls. Ending closes the record and sends the summary
 * drawn from it.
 */
import type { LoopbackDiagSnapshot } from '#shared/audio/loopback-diagnostics';
import {
  type MeetingSoundStatus,
  type SilenceHint,
  SOUND_PRECHECK_MS,
} from '#shared/interview/interviewer-silence';
import {
  accumulateDiag,
  buildSoundDiagnostics,
  type DiagAccumulator,
  newDiagAccumulator,
} from '#shared/interview/sound-diagnostics';
import { type Clock, every } from '#shared/time/clock';

const SOUND_DIAG_POLL_MS = 5000;

type SilenceAction = 'check' | 'dismiss';

type SilenceEvent =
  | ['interview.silence_hint_shown', { where: 'card'; kind: SilenceHint }]
  | ['interview.silence_hint_action', { action: SilenceAction }]
  | ['interview.sound_precheck', { heard: boolean }]
  | ['interview.sound_diagnostics', ReturnType<typeof buildSoundDiagnostics>]
  | [
      'interview.ended_without_questions',
      {
        duration: ReturnType<typeof noQuestionDuration>;
        hadsystemsound: boolean;
        hintshown: boolean;
      },
    ];

interface Options {
  track(...event: SilenceEvent): void;
  clock: Clock;
  readDiagnostics(): Promise<LoopbackDiagSnapshot | null | undefined>;
}

interface Observation {
  interviewId: string;
  hint: SilenceHint | undefined;
  soundCheck: MeetingSoundStatus | undefined;
  /** Since the start of the sound check. */
  soundAtMs: number | undefined;
  interviewElapsedMs: number | undefined;
}

/** What is known of one interview's sound. Its times count from `startedAtMs`. */
interface SoundRecord {
  readonly id: string;
  readonly startedAtMs: number;
  readonly hints: Set<SilenceHint>;
  readonly actions: Set<SilenceAction>;
  /**
   * Goes from ahead to running and then to heard or silent, where it stays. Only a silent record
   * gets diagnostics at its end.
   */
  precheck: 'ahead' | 'running' | 'heard' | 'silent';
  ended: boolean;
  diag: DiagAccumulator;
  checkAtMs?: number;
  /**
   * Stays unset when the reading fails; the diagnostics then fall back on the latest snapshot.
   */
  checkSnap?: LoopbackDiagSnapshot;
  firstSoundAtMs?: number;
  stopPolling?: () => void;
}

export type SilenceTelemetry = ReturnType<typeof createSilenceTelemetry>;

/** Reports, without a word of content, how a silent meeting went. It changes nothing on screen. */
export function createSilenceTelemetry({ track, clock, readDiagnostics }: Options) {
  let current: SoundRecord | undefined;

  const ageMs = (record: SoundRecord) => Math.max(0, clock.now() - record.startedAtMs);

  // Gives nothing for an empty id or for an interview that has ended. An ended record stays
  // current, so late calls with its id neither reopen it nor report twice.
  function openRecord(id: string): SoundRecord | undefined {
    if (!id) return undefined;
    if (current?.id !== id) {
      current?.stopPolling?.();
      current = {
        id,
        startedAtMs: clock.now(),
        hints: new Set(),
        actions: new Set(),
        precheck: 'ahead',
        ended: false,
        diag: newDiagAccumulator(),
      };
      void sample(current);
    }
    return current.ended ? undefined : current;
  }

  async function sample(record: SoundRecord, { asCheck = false } = {}): Promise<void> {
    const snapshot = await readDiagnostics().catch(() => undefined);
    // While the reading was awaited, the interview may have ended or another may have begun; its
    // snapshot must not be counted then.
    if (!snapshot || record !== current || record.ended) return;
    record.diag = accumulateDiag(record.diag, snapshot);
    if (asCheck) record.checkSnap = snapshot;
  }

  function check(record: SoundRecord): void {
    record.checkAtMs = ageMs(record);
    void sample(record, { asCheck: true });
  }

  function observe({ interviewId, hint, soundCheck, soundAtMs, interviewElapsedMs }: Observation) {
    const record = openRecord(interviewId);
    if (!record) return;
    // The first sound is kept and later ones don't move it. The time of soundAtMs isn't stored, as
    // it counts from the sound check; the interview's elapsed time is, or else the record's age.
    if (soundAtMs !== undefined) record.firstSoundAtMs ??= interviewElapsedMs ?? ageMs(record);
    if (hint && !record.hints.has(hint)) {
      record.hints.add(hint);
      track('interview.silence_hint_shown', { where: 'card', kind: hint });
      // This replaces the time of an earlier check. diagnosticsOf relies on it, since it takes the
      // check's time for that of the hint.
      if (hint === 'no-sound') check(record);
    }
    if (soundCheck === 'checking') {
      // A precheck is reported only if it was seen running first, and once settled it doesn't run
      // again.
      if (record.precheck === 'ahead') record.precheck = 'running';
    } else if (record.precheck === 'running') {
      const heard = soundAtMs !== undefined && soundAtMs < SOUND_PRECHECK_MS;
      record.precheck = heard ? 'heard' : 'silent';
      track('interview.sound_precheck', { heard });
      if (heard) return;
      // A no-sound hint in this same observation has already made the check.
      if (record.checkAtMs === undefined) check(record);
      record.stopPolling = every(clock, SOUND_DIAG_POLL_MS, () => void sample(record));
    }
  }

  function action(interviewId: string, action: SilenceAction) {
    const record = openRecord(interviewId);
    if (!record || record.actions.has(action)) return;
    record.actions.add(action);
    track('interview.silence_hint_action', { action });
  }

  function end(facts: { interviewId: string; questionCount: number; systemSoundSeen: boolean }) {
    const record = openRecord(facts.interviewId);
    if (!record) return;
    // Set before anything is sent, so that snapshots still being read are dropped and a second end
    // does nothing.
    record.ended = true;
    record.stopPolling?.();
    const endAtSec = ageMs(record) / 1000;
    // Sent whether or not there were questions; the event below is for interviews without any.
    if (record.precheck === 'silent')
      track('interview.sound_diagnostics', diagnosticsOf(record, endAtSec));
    if (facts.questionCount > 0) return;
    track('interview.ended_without_questions', {
      duration: noQuestionDuration(endAtSec),
      hadsystemsound: facts.systemSoundSeen,
      hintshown: record.hints.size > 0,
    });
  }

  return { observe, action, end, stop: () => current?.stopPolling?.() };
}

function diagnosticsOf(record: SoundRecord, endAtSec: number) {
  const { diag: acc, checkSnap, checkAtMs = 0, firstSoundAtMs } = record;
  const checkAtSec = checkAtMs / 1000;
  return buildSoundDiagnostics({
    acc,
    checkSnap,
    checkAtSec,
    firstSoundAtSec: firstSoundAtMs === undefined ? undefined : firstSoundAtMs / 1000,
    hintAtSec: record.hints.has('no-sound') ? checkAtSec : undefined,
    endAtSec,
  });
}

function noQuestionDuration(seconds: number) {
  if (seconds < 60) return 'under-one-min';
  // Exactly 180 s still counts as one to three minutes, unlike in hintToEndBucket.
  return seconds <= 180 ? 'one-to-three-min' : 'over-three-min';
}
