import { Signal } from '#shared/base/signal';
import type { SignOutReason } from '#shared/session/sign-out';

const signedOut = new Signal<SignOutReason>('[sign-out] listener threw:');

/** For whoever runs or keeps something for the user. It comes before capture is torn down. */
export function onSignOut(listener: (reason: SignOutReason) => void): () => void {
  return signedOut.on(listener);
}

/** A page has given up the login. Every window says so, hence it can come more than once. */
export function signalSignOut(reason: SignOutReason): void {
  signedOut.raise(reason);
}
