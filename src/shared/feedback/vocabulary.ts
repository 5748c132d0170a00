/*
 * Maps the values that feedback uses to the keys of their texts, and derives the types of those
 * values from the same tables. A new choice is therefore added in one place, and both the type and
 * the offered list follow. valuesOf turns a table into its ordered list, and labelIn looks up a
 * value that may have come from outside and needn't be in the table.
 */
import type { TextKey } from '#shared/text/i18n';

/** The words of the feedback centre. Each table is in the order in which its choices are offered. */

type Labels = Readonly<Record<string, TextKey>>;

/**
 * "as const satisfies" checks every entry against Labels but keeps the exact keys, from which the
 * types below are made.
 */
export const FEEDBACK_TYPE_LABELS = {
  BUG: 'feedback.legacy.bug',
  SUGGESTION: 'feedback.legacy.suggestion',
  FEATURE: 'feedback.types.feature',
  COMPETITOR: 'feedback.types.competitor',
  ACCOUNT: 'feedback.legacy.account',
  AI_CONTENT: 'feedback.types.aiContent',
  OTHER: 'feedback.other',
} as const satisfies Labels;

/** The part of the product that a feedback is about. */
export const FEEDBACK_MODULE_LABELS = {
  interview: 'feedback.modules.interview',
  practice: 'feedback.page.practice',
  review: 'feedback.page.review',
  resume: 'feedback.page.resume',
  knowledge: 'feedback.modules.knowledge',
  jobs: 'feedback.modules.jobs',
  account: 'feedback.modules.account',
  settings: 'feedback.page.settings',
  other: 'feedback.other',
} as const satisfies Labels;

export const FEEDBACK_IMPACT_LABELS = {
  BLOCKER: 'feedback.impacts.blocker',
  ANNOYING: 'feedback.impacts.annoying',
  SUGGESTION: 'feedback.impacts.suggestion',
} as const satisfies Labels;

export const FEEDBACK_STATUS_LABELS = {
  PENDING: 'feedback.mine.received',
  PROCESSING: 'feedback.status.processing',
  REPLIED: 'feedback.status.replied',
  RESOLVED: 'feedback.status.resolved',
  WONT_DO: 'feedback.status.wontDo',
} as const satisfies Labels;

/**
 * The order is also the order of progress: ADOPTION_STEPS is built from it, so SHIPPED has the
 * step index 2. Moving an entry changes the steps that are shown as reached.
 */
export const SHOWCASE_STAGE_LABELS = {
  ADOPTED: 'feedback.filter.adopted',
  IN_PROGRESS: 'feedback.filter.building',
  SHIPPED: 'feedback.status.shipped',
} as const satisfies Labels;

/**
 * Apart from ALL and ORIGINAL the keys must be stages, since filterShowcase compares them directly
 * with the stage of an item.
 */
export const SHOWCASE_FILTER_LABELS = {
  ALL: 'feedback.filter.all',
  ORIGINAL: 'feedback.filter.original',
  SHIPPED: SHOWCASE_STAGE_LABELS.SHIPPED,
  IN_PROGRESS: SHOWCASE_STAGE_LABELS.IN_PROGRESS,
  ADOPTED: SHOWCASE_STAGE_LABELS.ADOPTED,
} as const satisfies Labels;

export type FeedbackType = keyof typeof FEEDBACK_TYPE_LABELS;
export type FeedbackModule = keyof typeof FEEDBACK_MODULE_LABELS;
export type FeedbackImpact = keyof typeof FEEDBACK_IMPACT_LABELS;
export type FeedbackStatus = keyof typeof FEEDBACK_STATUS_LABELS;
export type AdoptionStage = keyof typeof SHOWCASE_STAGE_LABELS;
export type ShowcaseFilter = keyof typeof SHOWCASE_FILTER_LABELS;

/**
 * Object.keys is typed as plain strings, hence the cast. Names like these come back in the order
 * in which they are written.
 */
export const valuesOf = <Table extends Labels>(table: Table) =>
  Object.keys(table) as (keyof Table & string)[];

/** Nothing for a value that a newer server knows and we don't. */
export function labelIn(table: Labels, value: string | null | undefined): TextKey | undefined {
  // The check for own keys keeps inherited names such as "constructor" from being taken for
  // labels. Null and an empty string give undefined as well.
  return value && Object.hasOwn(table, value) ? table[value] : undefined;
}
