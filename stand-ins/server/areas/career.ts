import * as v from 'valibot';
import {
  CATEGORY_OPTIONS,
  type CareerProfile,
  EMPTY_CAREER,
  STAGE_OPTIONS,
  TECH_SUB_OPTIONS,
} from '#shared/career/career-profile';
import { read } from '../body';
import { wireTime } from '../clock';
import type { Area, Call } from '../routes';
import type { World } from '../world';

const Change = v.strictObject({
  careerStage: v.exactOptional(v.nullable(v.picklist(STAGE_OPTIONS))),
  roleTrack: v.exactOptional(v.nullable(v.picklist([...CATEGORY_OPTIONS, ...TECH_SUB_OPTIONS]))),
  source: v.picklist(['settings', 'report_card']),
});

/** What kind of work each person is looking for. */
export function career({ clock, sessions }: World) {
  const profiles = new Map<string, CareerProfile>();

  function profileOf(call: Call): CareerProfile {
    const { id } = sessions.callerOf(call).profile;
    const profile = profiles.get(id) ?? { ...EMPTY_CAREER, careerProfileAskedAt: null };
    profiles.set(id, profile);
    return profile;
  }

  return {
    endpoints: {
      'GET /user/career-profile': profileOf,

      'PATCH /user/career-profile': (call): CareerProfile => {
        const profile = profileOf(call);
        const { source: _, ...fields } = read(Change, call.body);
        return Object.assign(profile, fields);
      },

      'POST /user/career-profile/ask-dismissed': (call): CareerProfile =>
        Object.assign(profileOf(call), { careerProfileAskedAt: wireTime(clock.now()) }),
    },
  } satisfies Area;
}
