import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { FeedbackCapabilities } from '#shared/api/capabilities';
import {
  FEEDBACK_CONTENT_MAX,
  FEEDBACK_CONTENT_MIN,
  FEEDBACK_MAX_SCREENSHOTS,
  feedbackLength,
} from '#shared/feedback/draft';
import type { ShowcaseItem } from '#shared/feedback/records';
import {
  FEEDBACK_IMPACT_LABELS,
  FEEDBACK_MODULE_LABELS,
  FEEDBACK_TYPE_LABELS,
  valuesOf,
} from '#shared/feedback/vocabulary';
import { read } from '../body';
import { type Area, type Call, Refusal } from '../routes';
import type { World } from '../world';
import { seedFeedback, seedShowcase, UNANSWERED } from './feedback-seed';

const optionalText = v.exactOptional(v.pipe(v.string(), v.nonEmpty()));
const Picture = v.pipe(v.string(), v.regex(/^data:image\/(png|jpeg);base64,/));

const NewFeedback = v.strictObject({
  type: v.picklist(valuesOf(FEEDBACK_TYPE_LABELS)),
  content: v.pipe(
    v.string(),
    v.minLength(FEEDBACK_CONTENT_MIN),
    v.check((text) => feedbackLength(text) <= FEEDBACK_CONTENT_MAX, 'too long'),
  ),
  screenshots: v.exactOptional(v.pipe(v.array(Picture), v.maxLength(FEEDBACK_MAX_SCREENSHOTS))),
  contact: optionalText,
  module: v.exactOptional(v.picklist(valuesOf(FEEDBACK_MODULE_LABELS))),
  impact: v.exactOptional(v.picklist(valuesOf(FEEDBACK_IMPACT_LABELS))),
  appVersion: optionalText,
  platform: optionalText,
  osVersion: optionalText,
  source: optionalText,
  page: optionalText,
  attachErrorLogs: v.exactOptional(v.boolean()),
  details: v.exactOptional(v.record(v.string(), v.string())),
});

/** What people tell the makers, the replies, and the suggestions that were taken up. */
export function feedbackCentre({ sessions, clock }: World) {
  const stored = seedFeedback(clock.now());
  const ofOthers = seedShowcase(clock.now());
  const offered = { v2: true, satisfaction: true, showcase: true };
  const now = () => new Date(clock.now()).toISOString();

  function itemsOf(call: Call) {
    const { profile } = sessions.callerOf(call);
    return stored.filter(({ ownerId }) => ownerId === profile.id).map(({ item }) => item);
  }

  function itemOf(call: Call) {
    const item = itemsOf(call).find(({ id }) => id === call.params.id);
    if (!item) throw new Refusal(404, '这条反馈不存在');
    return item;
  }

  return {
    endpoints: {
      'GET /feedbacks/capabilities': (call): FeedbackCapabilities => ({
        ...offered,
        unreadReplies: itemsOf(call).filter(({ replyUnread }) => replyUnread).length,
      }),

      'GET /feedbacks': itemsOf,

      'POST /feedbacks': (call) => {
        const ownerId = sessions.callerOf(call).profile.id;
        const { type, content, module = null } = read(NewFeedback, call.body);
        const item = { ...UNANSWERED, id: randomUUID(), type, module, content, createdAt: now() };
        stored.unshift({ ownerId, item });
        return item;
      },

      'POST /feedbacks/{id}/read': (call): void => {
        itemOf(call).replyUnread = false;
      },

      'POST /feedbacks/{id}/confirm': (call) => {
        const item = itemOf(call);
        const { resolved } = read(v.strictObject({ resolved: v.boolean() }), call.body);
        if (!item.reply) throw new Refusal(409, '这条反馈还没有回复');
        const changes = { userConfirmed: resolved, status: resolved ? 'RESOLVED' : 'PROCESSING' };
        Object.assign(item, changes);
        return changes;
      },

      'PUT /feedbacks/{id}/showcase-name': (call) => {
        const { adoption } = itemOf(call);
        const choice = read(v.strictObject({ showNickname: v.boolean() }), call.body);
        if (!adoption?.published) throw new Refusal(409, '这条建议还没有公开');
        Object.assign(adoption, choice);
        return choice;
      },

      'GET /feedbacks/showcase': (call): ShowcaseItem[] => {
        const { nickname } = sessions.callerOf(call).profile;
        const own = itemsOf(call).flatMap(({ id, content, createdAt, adoption }) => {
          if (!adoption?.published) return [];
          const { stage, shippedVersion = null, showNickname, alias } = adoption;
          const author = (showNickname && nickname) || alias;
          const shown = { stage, shippedVersion, author, adoptedAt: createdAt };
          return { id, summary: content, original: true, mine: true, ...shown };
        });
        return [...own, ...ofOthers];
      },
    },

    steer: {
      offer: (capabilities: Partial<typeof offered>) => void Object.assign(offered, capabilities),
      /** The staff answer the newest feedback that has no reply yet. */
      reply(text: string): void {
        const waiting = stored.find(({ item }) => !item.reply);
        if (!waiting) throw new Error('Every feedback has its reply');
        const answered = { status: 'REPLIED', reply: text, repliedAt: now(), replyUnread: true };
        Object.assign(waiting.item, answered);
      },
    },
  } satisfies Area;
}
