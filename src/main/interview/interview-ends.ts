import * as v from 'valibot';
import { at, get, put } from '#shared/api/call';
import { interviewEndpoints } from '#shared/endpoints/interviews';
import { type InflightQa, savePayload } from '#shared/questions/qa-save';
import { t } from '#shared/text/i18n';
import type { SessionKind } from './end-keeper';

export const InflightRound = v.object({
  roundNum: v.number(),
  question: v.string(),
  answer: v.string(),
  sourceType: v.fallback(v.picklist(['voice', 'manual']), 'voice'),
});

/** How an interview ends. */
export const INTERVIEWS: SessionKind<InflightQa> = {
  code: 'NATIVE_END',
  folders: { ends: 'native-end-intents', answers: 'unsent-rounds' },
  serverTimed: false,
  answer: InflightRound,
  save: (id, round) => interviewEndpoints.saveQA(id, savePayload(round)),
  // Until it has heard of the end, the server refuses the next interview.
  triesBeforeEnd: 0,
  keepTryingMs: 0,
  end: ({ interviewId, nativeDurationSeconds }) =>
    put(at`/interviews/${interviewId}/end`, { nativeDurationSeconds }),
  /** A 404 alone may as well come from a proxy or a server that is being replaced. */
  async isOver({ status }, id, ask) {
    if (status !== 404) return false;
    const reply = await ask(get(at`/interviews/${id}`));
    return reply?.status === 404 && reply.refusal?.message === t('system.interviewNotFound');
  },
  rejections: [401, 403, 404],
};
