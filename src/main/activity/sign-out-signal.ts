import { Signal } from '#shared/base/signal';

const signedOut = new Signal<void>('[sign-out] listener threw:');

/** For whoever runs or keeps something for the user. It comes before capture is torn down. */
export function onSignOut(listener: () => void): () => void {
  return signedOut.on(listener);
}

/** A page has given up the login. Every window says so, hence it can come more than once. */
export function signalSignOut(): void {
  signedOut.raise();
}
