import * as v from 'valibot';
import { at, get, put } from '#shared/api/call';
import { interviewEndpoints } from '#shared/endpoints/interviews';
import { type InflightQa, savePayload } from '#shared/questions/qa-save';
import { t } from '#shared/text/i18n';
import type { EndKeeper, SessionKind } from './end-keeper';
import type { OwnedSession } from './unsent-answers';

export const InflightRound = v.object({
  roundNum: v.number(),
  question: v.string(),
  answer: v.string(),
  sourceType: v.fallback(v.picklist(['voice', 'manual']), 'voice'),
});

/** Where saved answers wait. */
export type KeptRounds = Pick<EndKeeper<InflightQa>, 'answersOf' | 'keepAnswers'>;

/** Leaves rounds on the disk beside those that wait there already, until the server has them. */
export function keepRounds(
  ends: KeptRounds,
  whose: OwnedSession,
  rounds: readonly InflightQa[],
): void {
  if (rounds.length === 0) return;
  const renewed = rounds.map(({ roundNum }) => roundNum);
  const others = ends.answersOf(whose).filter(({ roundNum }) => !renewed.includes(roundNum));
  ends.keepAnswers(whose, [...others, ...rounds]);
}

/** How an interview ends. */
export const INTERVIEWS: SessionKind<InflightQa> = {
  code: 'NATIVE_END',
  folders: { ends: 'native-end-intents', answers: 'unsent-rounds' },
  serverTimed: false,
  answer: InflightRound,
  save: (id, round) => interviewEndpoints.saveQA(id, savePayload(round)),
  // Until it has heard of the end, the server refuses the next interview.
  waitWhileStuckMs: 0,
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
