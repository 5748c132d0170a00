/*
 * Takes a feedback from what is typed to the body of the request. feedbackSubmitBlockers lists
 * what still stands in the way of a draft, and buildFeedbackPayload expects that list to be empty,
 * because it cuts and leaves out but reports no error. Both get the names of the details from
 * detailsOf, so what is checked is also what is sent. No state is kept between calls, and the
 * draft itself isn't changed.
 */
import { parseUrl } from '#shared/base/parse-url';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { pageForPath } from './paths';
import type { FeedbackImpact, FeedbackModule, FeedbackType } from './vocabulary';

/** A feedback while it is written, and the request that is made of it. Limits count code points. */

export const FEEDBACK_CONTENT_MIN = 10;
export const FEEDBACK_CONTENT_MAX = 500;
export const FEEDBACK_CONTACT_MAX = 100;
export const FEEDBACK_MAX_SCREENSHOTS = 3;
export const FEEDBACK_SCREENSHOT_MAX_BYTES = 5 * 1024 * 1024;

/**
 * The keys also define FeedbackDetail. Too long a text is cut to its limit when the request is
 * built, except for a link, which isFeedbackLink refuses instead, as a cut link would lead
 * elsewhere.
 */
export const FEEDBACK_DETAIL_LIMITS = {
  product: 40,
  feature: 60,
  wish: 300,
  link: 300,
  scenario: 300,
  whyUnique: 300,
} as const;

const OS_VERSION_MAX = 64;

/**
 * The keys do double duty: osLabel takes its names from here, and buildFeedbackPayload sends a
 * platform only if it is one of them.
 */
const OS_NAMES: Readonly<Record<string, string>> = {
  darwin: 'macOS',
  win32: 'Windows',
  linux: 'Linux',
};

export type FeedbackDetail = keyof typeof FEEDBACK_DETAIL_LIMITS;
export type FeedbackDetails = Partial<Record<FeedbackDetail, string>>;

/** It keeps what was typed for every type; the chosen one decides what is sent. */
export interface FeedbackDraft {
  type: FeedbackType | null;
  content: string;
  /** Data URLs. */
  screenshots: string[];
  contact: string;
  module: FeedbackModule;
  impact: FeedbackImpact;
  attachErrorLogs: boolean;
  details: FeedbackDetails;
}

/** What is attached without being typed. */
export interface FeedbackEnv {
  /** Empty while it is unknown. */
  appVersion: string;
  platform: string;
  osVersion: string;
  source?: string | undefined;
  pathname: string;
}

/** The plain form sends the first four alone. */
export interface FeedbackPayload {
  type: FeedbackType;
  content: string;
  screenshots?: string[];
  contact?: string;
  module?: FeedbackModule;
  impact?: FeedbackImpact;
  appVersion?: string;
  platform?: string;
  osVersion?: string;
  source?: string;
  page?: string;
  /** The server may add this machine's recent error records; the pages send none themselves. */
  attachErrorLogs?: boolean;
  details?: FeedbackDetails;
}

/**
 * Spreading a string walks it by code point, so "😀" counts as 1 although its length is 2.
 */
export const feedbackLength = (text: string): number => [...text].length;

export const clipCodePoints = (text: string, max: number): string =>
  [...text].slice(0, max).join('');

/**
 * Must stay in step with detailsOf: a type that has details there but isn't named here would have
 * them checked and then not sent.
 */
export function feedbackTypeHasDetails(type: FeedbackType | null): boolean {
  return type === 'COMPETITOR' || type === 'FEATURE';
}

export function isFeedbackLink(text: string): boolean {
  const link = text.trim();
  if (link.length > FEEDBACK_DETAIL_LIMITS.link || !/^https?:\/\/\S+$/i.test(link)) return false;
  return /\.[a-z0-9-]{2,}$/i.test(parseUrl(link)?.hostname ?? '');
}

export function feedbackContentError(content: string): string | undefined {
  // Trimmed as in clip, so blanks around the text can't lift it to the minimum. Exactly 10 and
  // exactly 500 are both allowed.
  const length = feedbackLength(content.trim());
  if (length > FEEDBACK_CONTENT_MAX)
    return t('feedback.error.tooLong', { n: FEEDBACK_CONTENT_MAX });
  return length < FEEDBACK_CONTENT_MIN
    ? t('feedback.error.tooShort', { n: FEEDBACK_CONTENT_MIN })
    : undefined;
}

export function feedbackDetailError(name: FeedbackDetail, text = ''): string | undefined {
  if (text.trim() !== '') {
    return name === 'link' && !isFeedbackLink(text) ? t('feedback.error.link') : undefined;
  }
  // Only these two are required; any other detail may stay blank.
  if (name === 'feature') return t('feedback.error.featureRequired');
  return name === 'scenario' ? t('feedback.error.problemRequired') : undefined;
}

/** Why it can't be sent yet: the type, the first faulty detail, the content. */
export function feedbackSubmitBlockers({ type, content, details }: FeedbackDraft): string[] {
  // Without a type detailsOf gives an empty list, so an empty draft yields two messages, for the
  // type and for the content. At most one message comes from the details, in the order of
  // detailsOf.
  return [
    type ? undefined : t('feedback.error.typeRequired'),
    detailsOf(type)
      .map((name) => feedbackDetailError(name, details[name]))
      .find(Boolean),
    feedbackContentError(content),
  ].filter((text) => text !== undefined);
}

/** Makes the request of a draft, which must have no blockers left. */
export function buildFeedbackPayload(
  draft: FeedbackDraft & { type: FeedbackType },
  env: FeedbackEnv,
): FeedbackPayload {
  const { type, screenshots, module, impact } = draft;
  const hasDetails = feedbackTypeHasDetails(type);
  const contact = hasDetails ? '' : clip(draft.contact, FEEDBACK_CONTACT_MAX);
  const appVersion = env.appVersion.trim();
  const osVersion = clip(env.osVersion, OS_VERSION_MAX);
  // Spreading false or an empty string adds no key, so a field whose condition fails is absent
  // from the request, not empty. An app version that doesn't match the pattern is dropped whole,
  // while an OS version that is too long is cut.
  return {
    type,
    content: clip(draft.content, FEEDBACK_CONTENT_MAX),
    ...(screenshots.length > 0 && { screenshots: screenshots.slice(0, FEEDBACK_MAX_SCREENSHOTS) }),
    ...(contact && { contact }),
    ...(!hasDetails && { module, impact }),
    ...(/^[0-9A-Za-z.+-]{1,32}$/.test(appVersion) && { appVersion }),
    ...(Object.hasOwn(OS_NAMES, env.platform) && { platform: env.platform }),
    ...(osVersion && { osVersion }),
    ...(env.source && { source: env.source }),
    page: pageForPath(env.pathname),
    attachErrorLogs: !hasDetails && draft.attachErrorLogs,
    ...(hasDetails && { details: buildFeedbackDetails(draft) }),
  };
}

/** "macOS 15.4", "Windows 10.0.22631" */
export function osLabel(platform: string, osVersion: string): string {
  const version = osVersion.trim();
  // Drops one closing ".0" on macOS: "15.4.0" becomes "15.4", and "15.0" becomes "15".
  const shown = platform === 'darwin' ? version.replace(/\.0$/, '') : version;
  return joinPresent([OS_NAMES[platform], shown], ' ');
}

function detailsOf(type: FeedbackType | null): FeedbackDetail[] {
  if (type === 'COMPETITOR') return ['feature', 'product', 'wish', 'link'];
  return type === 'FEATURE' ? ['scenario', 'whyUnique'] : [];
}

function buildFeedbackDetails({ type, details }: FeedbackDraft): FeedbackDetails {
  const entries = detailsOf(type).map((name) => [
    name,
    clip(details[name] ?? '', FEEDBACK_DETAIL_LIMITS[name]),
  ]);
  // Details left blank get no key at all.
  return Object.fromEntries(entries.filter(([, text]) => text !== ''));
}

/**
 * It trims first, so that leading blanks don't use up the limit. Standing below its callers is
 * fine, as they run only after the module has loaded.
 */
const clip = (text: string, max: number): string => clipCodePoints(text.trim(), max);
