/*
 * Works out what a practice session shows about its progress: the segments of a bar, a caption, a
 * list of questions and a clock. Segments and list both start from `mainQuestions`, which lays the
 * turns out by main question and decides what is done, current or still to come. The caption needs
 * only the current turn. Everything is computed afresh from a `Progress` value, with no state kept
 * between calls.
 */
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { minutesAndSeconds } from '#shared/time/duration';
import type { PracticePhase } from './flow';
import type { PracticeTurn } from './records';

/**
 * Counted in characters as `shortTitle` splits them, without the ellipsis.
 */
const TITLE_MAX = 18;

const KIND_LABELS = new Map<string, TextKey>([
  ['SELF_INTRO', 'practice.kind.intro'],
  ['PROJECT_DEEP_DIVE', 'practice.kind.project'],
  ['SKILL_CHECK', 'practice.kind.skill'],
  ['BEHAVIORAL', 'practice.kind.behavior'],
  ['JD_SCENARIO', 'practice.kind.scenario'],
  ['FOLLOW_UP', 'practice.followUp'],
  ['CLARIFY', 'practice.kind.clarify'],
]);

export type PresenterState = 'asking' | 'listening' | 'thinking' | 'typing' | 'ended';
type SegmentStatus = 'done' | 'current' | 'todo';

/**
 * The `Record` type demands an entry for each phase, so a new phase won't compile until it is
 * given a state here.
 */
export const PRESENTER_STATES: Readonly<Record<PracticePhase, PresenterState>> = {
  loading: 'thinking',
  speaking: 'asking',
  listening: 'listening',
  confirming: 'listening',
  finishing: 'listening',
  switching: 'listening',
  typing: 'typing',
  submitting: 'thinking',
  closing: 'ended',
  ended: 'ended',
};

/** Where a session stands. */
export interface Progress {
  answered: readonly PracticeTurn[];
  /**
   * Null when no question is open; `statusOf` then goes by what was asked.
   */
  current: PracticeTurn | null;
  /** How many main questions are planned; an interviewer may ask more. */
  total: number;
}

interface ProgressSegment {
  index: number;
  status: SegmentStatus;
  label: string;
}

interface QuestionListItem {
  index: number;
  status: SegmentStatus;
  title: string;
  note: string;
}

/** Empty for a kind that this release doesn't know. */
export function practiceKindLabel(kind: string): string {
  const label = KIND_LABELS.get(kind);
  return label ? t(label) : '';
}

/** "02:05" */
export function practiceClock(totalSeconds: number): string {
  // Fills up to five characters; a longer time such as "100:00" stays whole.
  return minutesAndSeconds(totalSeconds).padStart(5, '0');
}

export function progressSegments(progress: Progress): ProgressSegment[] {
  return mainQuestions(progress).map(({ index, status, asked }) => {
    const label = joinPresent([String(index), asked && practiceKindLabel(asked.kind)], ' ');
    return { index, status, label };
  });
}

export function progressCaption({ current, total }: Progress): string {
  if (!current) return '';
  const { mainIndex, followUpIndex } = current;
  // An extra question raises the total, so that the caption can't say 3 of 2.
  const base = t('practice.progress.main', { mainIndex, total: Math.max(total, mainIndex) });
  return followUpIndex > 0 ? t('practice.progress.follow', { base, followUpIndex }) : base;
}

export function questionListItems(progress: Progress): QuestionListItem[] {
  const followUpIndex = progress.current?.followUpIndex ?? 0;
  const activeNote =
    followUpIndex > 0
      ? t('practice.list.followActive', { followUpIndex })
      : t('practice.list.active');

  return mainQuestions(progress).map(({ index, status, asked }) => {
    if (!asked) {
      const title = t('practice.question', { n: index });
      return { index, status: 'todo', title, note: t('practice.list.hidden') };
    }
    const doneNote = t(asked.status === 'SKIPPED' ? 'practice.skipped' : 'practice.list.answered');
    const note = status === 'current' ? activeNote : doneNote;
    return { index, status, title: shortTitle(asked.question), note };
  });
}

/** A question is never given away before its turn has come. */
function mainQuestions({ answered, current, total }: Progress) {
  // During a follow-up, `current` isn't the main question; that one is then found among the
  // answered turns.
  const turns = current ? [...answered, current] : answered;
  // One entry for each planned question, and more if the current one lies beyond the plan.
  return Array.from({ length: Math.max(total, current?.mainIndex ?? 0) }, (_, at) => {
    const index = at + 1;
    const main = turns.find((turn) => turn.mainIndex === index && turn.followUpIndex === 0);
    const status = statusOf(index, current, main !== undefined);
    // Dropping the turn here keeps its text from both callers, whatever the turns contain.
    return { index, status, asked: status === 'todo' ? undefined : main };
  });
}

function statusOf(index: number, current: PracticeTurn | null, wasAsked: boolean): SegmentStatus {
  if (current?.mainIndex === index) return 'current';
  // With question 2 current, 1 is done and 3 is to come. Without a current turn, a main question
  // is done if it was asked.
  return (current ? index < current.mainIndex : wasAsked) ? 'done' : 'todo';
}

function shortTitle(question: string): string {
  // Spreading splits by code point, so the cut can't fall inside a surrogate pair as slicing the
  // string could.
  const characters = [...question.trim()];
  return characters.slice(0, TITLE_MAX).join('') + (characters.length > TITLE_MAX ? '…' : '');
}
