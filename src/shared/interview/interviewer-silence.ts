import type { TranscriptParagraph } from '#shared/interview/transcript-model';

const INTERVIEWER_SILENCE_HINT_MS = 20_000;
/** People open the window well before the meeting begins, so plain silence gets longer. */
const NO_SOUND_CARD_MS = 90_000;
export const SOUND_PRECHECK_MS = 3000;
const SOUND_HEARD_SHOW_MS = 2000;
const FIRST_FRAME_WAIT_MAX_MS = 5000;

export type SilenceHint = 'no-sound' | 'no-speech';
export type InterviewerCard = SilenceHint | 'no-frames';
export type MeetingSoundStatus = 'checking' | 'heard' | 'waiting';

interface Listening {
  listeningMs: number;
  interviewerHeard: boolean;
  /** Spoken questions only: a typed one says nothing about the sound. */
  questionCount: number;
}

export function hasInterviewerSpeech(paragraphs: readonly TranscriptParagraph[]): boolean {
  return paragraphs.some(
    ({ speaker, sentences, live }) => speaker === 'interviewer' && (sentences.length > 0 || live),
  );
}

export function interviewerSilenceHint(
  facts: Listening & { systemSoundSeen: boolean; dismissed: boolean; revealed: boolean },
): SilenceHint | undefined {
  if (facts.dismissed || isHearing(facts)) return undefined;
  const waitMs = facts.systemSoundSeen ? INTERVIEWER_SILENCE_HINT_MS : NO_SOUND_CARD_MS;
  if (!facts.revealed && facts.listeningMs < waitMs) return undefined;
  return facts.systemSoundSeen ? 'no-speech' : 'no-sound';
}

/** Without frames, advice about silence would mislead: it stays away even once the card is gone. */
export function interviewerCard(facts: {
  active: boolean;
  framesStalled: boolean;
  framesDismissed: boolean;
  silenceHint: SilenceHint | undefined;
}): InterviewerCard | undefined {
  if (!facts.active || !facts.framesStalled) return facts.silenceHint;
  return facts.framesDismissed ? undefined : 'no-frames';
}

/** The listening time at which the check began; nothing while it waits for the first frame. */
export function soundCheckStartMs(
  firstFrameAtMs: number | undefined,
  listeningMs: number,
): number | undefined {
  if (firstFrameAtMs !== undefined) return Math.min(firstFrameAtMs, FIRST_FRAME_WAIT_MAX_MS);
  return listeningMs >= FIRST_FRAME_WAIT_MAX_MS ? FIRST_FRAME_WAIT_MAX_MS : undefined;
}

/** Both times count from the start of the check. */
export function meetingSoundStatus(
  facts: Listening & { soundAtMs: number | undefined },
): MeetingSoundStatus | undefined {
  const { listeningMs, soundAtMs } = facts;
  if (isHearing(facts)) return undefined;
  if (soundAtMs === undefined) return listeningMs < SOUND_PRECHECK_MS ? 'checking' : 'waiting';
  const isNews = soundAtMs < SOUND_PRECHECK_MS && listeningMs < soundAtMs + SOUND_HEARD_SHOW_MS;
  return isNews ? 'heard' : undefined;
}

function isHearing({ interviewerHeard, questionCount }: Listening): boolean {
  return interviewerHeard || questionCount > 0;
}
