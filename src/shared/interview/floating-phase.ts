/*
 * Boils the facts of an interview down to one phase for the status row, then puts it into words.
 * `deriveFloatingPhase` picks the phase by a fixed ranking, and `floatingPhaseLabel` needs the
 * same input again, since the phase alone doesn't tell which error or question it is about.
 * Neither keeps any state.
 */
import type { InterviewStateChange } from '#shared/interview/live-state';
import { type QaRound, questionTag } from '#shared/interview/qa-round';
import { t } from '#shared/text/i18n';

export type FloatingPhase =
  | 'none'
  | 'idle'
  | 'connecting'
  | 'listening'
  | 'understanding'
  | 'generating'
  | 'done'
  | 'paused'
  | 'error';

/** With "none", the window was called up without an interview. */
export type FloatingInterviewState = InterviewStateChange['state'] | 'none';

export interface FloatingPhaseInput {
  interviewState: FloatingInterviewState;
  hasEndFailed: boolean;
  sttError: string | undefined;
  sttConnecting: boolean;
  /** What the interviewer is saying at this moment. */
  partialInterviewer: string;
  /** The last round, under its display number. */
  latest:
    | Pick<QaRound, 'roundNum' | 'isAnswering' | 'answer' | 'errored' | 'sourceType'>
    | undefined;
}

export function deriveFloatingPhase(input: FloatingPhaseInput): FloatingPhase {
  const { interviewState, latest } = input;
  if (interviewState === 'none') return 'none';
  // Goes before the pause: a paused interview whose end failed has to show the failure.
  if (interviewState === 'expired' || input.hasEndFailed) return 'error';
  if (interviewState === 'paused') return 'paused';
  // Ahead of the next check, so an attempt to connect hides an audio error or a failed round while
  // it lasts.
  if (input.sttConnecting) return 'connecting';
  if (input.sttError || latest?.errored) return 'error';
  // An answer of whitespace alone, such as "\n", counts as none, so a round being answered is
  // still "understanding".
  const hasAnswer = Boolean(latest?.answer.trim());
  if (latest?.isAnswering) return hasAnswer ? 'generating' : 'understanding';
  if (input.partialInterviewer.trim()) return 'listening';
  return hasAnswer ? 'done' : 'idle';
}

export function floatingPhaseLabel(phase: FloatingPhase, input: FloatingPhaseInput): string {
  const { latest } = input;
  const isScreenshot = latest?.sourceType === 'screenshot';
  if (phase === 'understanding' && isScreenshot) return t('floating.phase.recognizingScreenshot');
  const tag = latest ? questionTag(latest.roundNum) : 'Q';
  const q = isScreenshot ? t('floating.phase.screenshotQuestion') : tag;
  // One error phase covers four causes with texts of their own. The checks below follow the
  // ranking above: with broken audio and a failed round, the audio is named.
  if (phase !== 'error') return t(`floating.phase.${phase}`, { q });
  if (input.interviewState === 'expired') return t('floating.phase.expired');
  if (input.hasEndFailed) return t('floating.phase.notEnded');
  return input.sttError ? t('floating.phase.audioError') : t('floating.phase.failed', { q });
}

export const waveAnimated = (phase: FloatingPhase): boolean => phase === 'listening';
