/*
 * Lets callers rename, move or delete their own account, which is found through the session of the
 * call.
 */
import * as v from 'valibot';
import type { UserProfile } from '#shared/api/session';
import { read, text } from '../body';
import { type Area, Refusal } from '../routes';
import type { World } from '../world';
import { mobileNumber } from './sign-in';

/**
 * Trimmed before it is measured, so a name of spaces is refused; so are unknown fields.
 */
const NEW_PROFILE = v.strictObject({
  nickname: v.pipe(v.string(), v.trim(), v.nonEmpty(), v.maxLength(30)),
});

/** What a person can change about the account. */
export function account({ accounts, sessions, smsCodes }: World) {
  return {
    endpoints: {
      'PUT /user/profile': (call): UserProfile =>
        Object.assign(sessions.accountOf(call).profile, read(NEW_PROFILE, call.body)),

      'POST /auth/rebind-phone': (call): void => {
        const own = sessions.accountOf(call);
        const phone = mobileNumber(call.body, 'newPhone');
        // Comes before the check for a taken number, so a 409 leaves the code spent.
        smsCodes.spend(phone, text(call.body, 'newCode'));
        if (accounts.find(phone)) throw new Refusal(409, '该手机号已绑定其他账号');
        sessions.endAll(own);
        // Taken out under the old number and added again under the new one, because accounts are
        // found by phone.
        accounts.remove(own);
        own.profile.phone = phone;
        accounts.add(own);
      },

      'DELETE /user/account': (call): void => {
        const own = sessions.accountOf(call);
        sessions.endAll(own);
        accounts.remove(own);
      },
    },
  } satisfies Area;
}
