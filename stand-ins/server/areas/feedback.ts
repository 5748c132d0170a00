/*
 * Tells whether a person is still to be asked for a rating, takes that rating, and passes on the
 * endpoints and steering of the feedback centre. Both rating endpoints first look the interview up
 * for the caller, so an unknown or foreign id is refused. The set of rated ids links them: PUT
 * fills it and GET reads it.
 */
import * as v from 'valibot';
import { RATING_COMMENT_MAX } from '#shared/feedback/rating';
import { read } from '../body';
import type { Area, Call } from '../routes';
import type { World } from '../world';
import { feedbackCentre } from './feedback-centre';
import { interviewOf } from './interviews';

const CLIENT = { appVersion: v.exactOptional(v.string()), platform: v.string() };

/**
 * Strict objects refuse unknown keys, so reasons and a comment can come with DOWN alone.
 */
const Submission = v.variant('rating', [
  v.strictObject({ rating: v.picklist(['UP', 'DISMISSED']), ...CLIENT }),
  v.strictObject({
    rating: v.literal('DOWN'),
    reasons: v.array(v.string()),
    comment: v.exactOptional(v.pipe(v.string(), v.nonEmpty(), v.maxLength(RATING_COMMENT_MAX))),
    ...CLIENT,
  }),
]);

/** The feedback centre, and how people rate their interviews. */
export function feedback(world: World) {
  const { sessions } = world;
  const centre = feedbackCentre(world);
  const rated = new Set<string>();
  const subjectOf = (call: Call) =>
    interviewOf(world, sessions.callerOf(call), call.params.id ?? '');

  return {
    endpoints: {
      ...centre.endpoints,

      'GET /feedbacks/ratings/{id}': (call) => {
        const { id, status } = subjectOf(call);
        // A running interview reads as DONE too, which keeps the question back until it has ended.
        return { state: status === 'IN_PROGRESS' || rated.has(id) ? 'DONE' : 'ASK' };
      },

      'PUT /feedbacks/ratings/{id}': (call) => {
        const { id } = subjectOf(call);
        read(Submission, call.body);
        rated.add(id);
        return { state: 'DONE' };
      },
    },
    steer: centre.steer,
  } satisfies Area;
}
