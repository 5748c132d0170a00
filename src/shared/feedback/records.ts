import { isRecord } from '#shared/base/is-record';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { dayKey, monthDay, sameDay, twoDigits } from '#shared/time/local-time';
import {
  type AdoptionStage,
  FEEDBACK_MODULE_LABELS,
  FEEDBACK_TYPE_LABELS,
  type FeedbackStatus,
  labelIn,
  SHOWCASE_STAGE_LABELS,
  type ShowcaseFilter,
  valuesOf,
} from './vocabulary';

/** What has become of feedback: one's own, and everybody's adopted suggestions. */

export const ADOPTION_STEPS = valuesOf(SHOWCASE_STAGE_LABELS);

export interface FeedbackAdoption {
  stage: AdoptionStage;
  shippedVersion?: string | null;
  /** It stands in the showcase, under the nickname or else under the alias. */
  published: boolean;
  showNickname: boolean;
  alias: string;
}

export interface FeedbackItem {
  id: string;
  type: string;
  module?: string | null;
  content: string;
  status: FeedbackStatus;
  createdAt: string;
  reply?: string | null;
  repliedAt?: string | null;
  /** Whether the reply has solved it; nothing until the user has said. */
  userConfirmed?: boolean | null;
  replyUnread: boolean;
  adoption?: FeedbackAdoption | null;
}

export interface ShowcaseItem {
  id: string;
  summary: string;
  stage: AdoptionStage;
  /** An idea that the user had first. */
  original: boolean;
  shippedVersion?: string | null;
  author: string;
  adoptedAt?: string | null;
  mine: boolean;
}

/** "今天 09:42", "12-24", "2025-12-24"; empty for what is no time. */
export function formatFeedbackDate(iso: string | null | undefined, nowMs: number): string {
  const at = new Date(iso ?? '');
  if (Number.isNaN(at.getTime())) return '';
  if (sameDay(at, nowMs)) {
    return t('feedback.date.today', { h: twoDigits(at.getHours()), m: twoDigits(at.getMinutes()) });
  }
  return at.getFullYear() === new Date(nowMs).getFullYear() ? monthDay(at) : dayKey(at);
}

export function feedbackMetaLine({ type, module, createdAt }: FeedbackItem, nowMs: number): string {
  const moduleLabel = labelIn(FEEDBACK_MODULE_LABELS, module);
  return joinPresent([
    t(labelIn(FEEDBACK_TYPE_LABELS, type) ?? 'feedback.other'),
    moduleLabel && t(moduleLabel),
    t('feedback.mine.submittedAt', { date: formatFeedbackDate(createdAt, nowMs) }),
  ]);
}

/** The last line of a feedback: the question whether it is solved, a sentence, or none. */
export function feedbackStatusNote(item: FeedbackItem): 'ask' | TextKey | undefined {
  if (item.adoption) return undefined;
  if (item.userConfirmed === true) return 'feedback.mine.confirmed';
  if (item.userConfirmed === false) return 'feedback.mine.reopened';
  if (item.reply) return 'ask';
  if (item.status === 'PENDING') return 'feedback.mine.pending';
  return item.status === 'PROCESSING' ? 'feedback.mine.processing' : undefined;
}

export function adoptionStepIndex(stage: AdoptionStage): number {
  return Math.max(0, ADOPTION_STEPS.indexOf(stage));
}

/** Anything but a list counts as empty; what can't be shown is left out. */
export function readFeedbacks(raw: unknown): FeedbackItem[] {
  return Array.isArray(raw) ? raw.filter(isFeedbackItem) : [];
}

/** Original ideas first, else as the server has them; what can't be shown is left out. */
export function sortShowcase(raw: unknown): ShowcaseItem[] {
  const items = Array.isArray(raw) ? raw.filter(isShowcaseItem) : [];
  return [...items.filter(isOriginal), ...items.filter((item) => !isOriginal(item))];
}

export function filterShowcase(items: ShowcaseItem[], filter: ShowcaseFilter): ShowcaseItem[] {
  if (filter === 'ORIGINAL') return items.filter(isOriginal);
  return items.filter(({ stage }) => filter === 'ALL' || stage === filter);
}

export const isOriginal = ({ original }: ShowcaseItem): boolean => original === true;

function isFeedbackItem(entry: unknown): entry is FeedbackItem {
  return isRecord(entry) && typeof entry.id === 'string' && typeof entry.content === 'string';
}

function isShowcaseItem(entry: unknown): entry is ShowcaseItem {
  return (
    isRecord(entry) &&
    typeof entry.id === 'string' &&
    typeof entry.summary === 'string' &&
    ADOPTION_STEPS.some((stage) => stage === entry.stage)
  );
}
