/*
 * Derives the phase of the floating window from the live state, without changing that state.
 * `phaseInput` gathers the connection, the last round and the interviewer's unfinished words, and
 * `phaseOf` hands them to the shared rule.
 */
import { deriveFloatingPhase, type FloatingPhaseInput } from '#shared/interview/floating-phase';
import { sttConnecting } from '#shared/interview/line-state';
import type { LiveState, TranscriptState } from './state';

/** Every paragraph on screen asks for the phase, and the transcript is long. */
const partials = new WeakMap<TranscriptState, string>();

export function isConnecting(state: LiveState): boolean {
  const { interviewState, sttConnected: connected, sttError, sttStatuses: statuses } = state;
  return sttConnecting({ active: interviewState === 'active', connected, sttError, statuses });
}

export function phaseInput(state: LiveState): FloatingPhaseInput {
  const { interviewState, hasEndFailed, sttError, rounds, displayNumbers } = state;
  // The last round goes out under its display number; if it has none, the count of rounds stands
  // in, such as 3 for three rounds.
  const last = rounds.at(-1);
  return {
    interviewState,
    hasEndFailed,
    sttError,
    sttConnecting: isConnecting(state),
    partialInterviewer: interviewerPartial(state.transcript),
    latest: last && { ...last, roundNum: displayNumbers.get(last.roundNum) ?? rounds.length },
  };
}

export const phaseOf = (state: LiveState) => deriveFloatingPhase(phaseInput(state));

function interviewerPartial(transcript: TranscriptState): string {
  const { model, hidden } = transcript;
  // The cache goes by object identity, so a transcript must be replaced, not altered in place, for
  // new words to be seen.
  const text =
    partials.get(transcript) ??
    model.paragraphs.findLast(
      ({ id, speaker, live, edited }) =>
        live?.text && speaker === 'interviewer' && !edited && !hidden.has(id),
    )?.live?.text ??
    '';
  partials.set(transcript, text);
  return text;
}
