/**
 * The one source of time. Rules take a time as an argument; owners take a `Clock`.
 * Nothing else reads the time or sets a timer, so a test moves all of it by hand.
 */

export type TimerHandle = { readonly timer: unique symbol } | object | number;

export interface Clock {
  /** Milliseconds since 1970, as the system's clock tells it. */
  now(): number;
  setTimeout(run: () => void, delayMs: number): TimerHandle;
  clearTimeout(handle: TimerHandle | undefined): void;
}
