import type { SignInScope } from '#shared/api/sign-in-scope';
import { type NativeEndResolution, parseNativeEndResolution } from '#shared/interview/held-ends';
import { core } from '../bridge';

/** Has the core send every interview end that it still holds for the signed-in user. */
export async function resolveNativeEnds(
  scope: SignInScope | undefined,
): Promise<NativeEndResolution> {
  if (!scope) throw new Error('INTERVIEW_SCOPE_CHANGED');
  const { token, owner: ownerId } = scope;
  const reply = await core().invoke('interview:settle-ends', { token, ownerId });
  if (!scope.isCurrent()) throw new Error('INTERVIEW_SCOPE_CHANGED');
  return parseNativeEndResolution(reply);
}
