import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import type { NewRound } from './intent';
import { roundFromInviteText } from './invite/round';
import {
  byTurn,
  type ChecklistItem,
  isCalledOff,
  PLATFORM_LABELS,
  ROUND_TEXT_MAX,
  type Round,
  SCHEDULE_LIMITS,
  type ScheduleMode,
} from './round';

/** Which round of its job one is, and what it is called. */
interface NumberedRound {
  roundNo: number;
  roundLabel: string;
}

interface NamedJob {
  company?: string | null;
  position: string;
}

export const ROUND_PRESETS: readonly NumberedRound[] = (
  [
    [1, 'r1'],
    [2, 'r2'],
    [3, 'r3'],
    [4, 'r4'],
    [5, 'final'],
    [5, 'hr'],
    [1, 'test'],
    [1, 'group'],
    [3, 'cross'],
  ] as const
).map(([roundNo, name]) => ({ roundNo, roundLabel: t(`schedule.round.${name}`) }));

export const ROUND_TYPES: readonly string[] = [
  t('schedule.roundType.tech'),
  t('schedule.roundType.business'),
  t('schedule.roundType.manager'),
  t('schedule.roundType.general'),
  t('schedule.round.hr'),
  t('schedule.roundType.other'),
];

export const MODE_WORDS: Readonly<Record<ScheduleMode, string>> = {
  VIDEO: t('schedule.mode.video'),
  PHONE: t('schedule.mode.phone'),
  ONSITE: t('schedule.mode.onsite'),
};

const NUMBERS_WITH_A_NUMERAL = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const;

export function roundName({ roundLabel, roundNo }: Pick<Round, 'roundLabel' | 'roundNo'>): string {
  return roundLabel?.trim() || t('schedule.round.nth', { n: roundNo });
}

export function jobTitle({ company, position }: NamedJob): string {
  return joinPresent([company?.trim(), position]);
}

/** Where there is room for one of the two. */
export function shortJobName({ company, position }: NamedJob): string {
  return company?.trim() || position;
}

/** "星河科技 · 前端工程师 · 二面" */
export function roundTitle(round: Round): string {
  return joinPresent([jobTitle(round.job), roundName(round)]);
}

export function defaultRoundLabel(roundNo: number): string {
  const number = NUMBERS_WITH_A_NUMERAL.find((one) => one === roundNo);
  return number
    ? t('schedule.round.numeral', { num: t(`schedule.numeral.n${number}`) })
    : t('schedule.round.nth', { n: roundNo });
}

export function presetRoundNo(label: string): number | undefined {
  return ROUND_PRESETS.find(({ roundLabel }) => roundLabel === label)?.roundNo;
}

export function splitRoundLabel(label: string | null): { round: string; type: string } {
  const [round = '', type = ''] = (label ?? '').split('·').map((piece) => piece.trim());
  return { round, type };
}

export function joinRoundLabel(round: string, type: string): string | null {
  const pieces = new Set([round.trim(), type.trim()]);
  return joinPresent([...pieces]).slice(0, ROUND_TEXT_MAX.roundLabel) || null;
}

/** The one that follows the rounds of a job. One that was called off or missed may be held yet. */
export function nextRound(rounds: readonly Round[]): NumberedRound {
  const reached = rounds
    .filter((round) => !isCalledOff(round) && round.status !== 'NO_SHOW')
    .sort(byTurn)
    .reduce(countWith, 0);
  const roundNo = Math.min(reached + 1, SCHEDULE_LIMITS.maxRoundsPerJob);
  return { roundNo, roundLabel: defaultRoundLabel(roundNo) };
}

/** The one that follows this round, which `all` may still have as it was before. */
export function roundAfter(round: Round, all: readonly Round[] | undefined): NewRound {
  const { id, jobTargetId } = round;
  const others = all?.filter((one) => one.jobTargetId === jobTargetId && one.id !== id);
  return { jobTargetId, ...(others && nextRound([...others, round])) };
}

/** "复试" says which round it is. "HR 面" only says what it is, and counts as one more than `before`. */
function countWith(before: number, round: Round): number {
  const name = splitRoundLabel(roundName(round)).round.normalize('NFKC');
  const { roundLabel, roundNo } = roundFromInviteText(name);
  if (roundLabel === '笔试') return before;
  if (roundNo) return Math.max(before, roundNo);
  // The number that the form gives an "HR 面" is a guess.
  return Math.max(before + 1, presetRoundNo(name) ? 0 : round.roundNo);
}

/** The platform says more than "视频" does. */
export function scheduleModeText({ mode, platform }: Pick<Round, 'mode' | 'platform'>): string {
  if (mode === 'PHONE' || mode === 'ONSITE') return MODE_WORDS[mode];
  if (platform) return PLATFORM_LABELS[platform];
  return mode ? MODE_WORDS[mode] : '';
}

export function roundAndModeText(round: Round): string {
  return joinPresent([roundName(round), scheduleModeText(round)]);
}

export function checklistProgress(items: readonly ChecklistItem[]): string | null {
  if (items.length === 0) return null;
  const done = items.filter((item) => item.done).length;
  return t('schedule.prepProgress', { done, total: items.length });
}
