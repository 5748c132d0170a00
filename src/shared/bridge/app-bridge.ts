/*
 * Derives the names, arguments and replies a page may use from the tables of rows, so that a
 * changed row changes the calls that compile. `TypedNames` picks the names, and the other helpers
 * infer the tuples that `AppBridge` spreads into its methods. The imports are types only and leave
 * nothing at run time.
 */
import type { EventRow, Row, SenderRule, Untyped } from '#shared/bridge/rows';
import type { EVENTS, MESSAGES, REQUESTS } from '#shared/bridge/table';

type TypedNames<Rows> = {
  /**
   * A row that matches the untyped form becomes `never`, which vanishes from the union, so its
   * name can't be used on the bridge.
   */
  [N in keyof Rows]: Rows[N] extends Row<Untyped, unknown, SenderRule> | EventRow<Untyped>
    ? never
    : N;
}[keyof Rows];

export type RequestName = TypedNames<typeof REQUESTS>;
export type MessageName = TypedNames<typeof MESSAGES>;
export type EventName = TypedNames<typeof EVENTS>;

export type RequestArgs<N extends RequestName> =
  (typeof REQUESTS)[N] extends Row<infer Args, unknown, SenderRule> ? Args : never;

/**
 * Leaves the arguments open and infers only the second parameter.
 */
export type RequestReply<N extends RequestName> =
  (typeof REQUESTS)[N] extends Row<readonly unknown[], infer Reply, SenderRule> ? Reply : never;

export type MessageArgs<N extends MessageName> =
  (typeof MESSAGES)[N] extends Row<infer Args, unknown, SenderRule> ? Args : never;

export type EventArgs<N extends EventName> =
  (typeof EVENTS)[N] extends EventRow<infer Args> ? Args : never;

/** The one object through which a page reaches the core. */
export interface AppBridge {
  readonly window: { minimize(): void; maximize(): void; close(): void };
  /** The operating system as the runtime names it: "darwin", "win32". */
  readonly platform: string;
  readonly osVersion: string;
  invoke<N extends RequestName>(name: N, ...args: RequestArgs<N>): Promise<RequestReply<N>>;
  /**
   * Returns nothing to wait for, unlike `invoke`.
   */
  send<N extends MessageName>(name: N, ...args: MessageArgs<N>): void;
  /** Gives back the end of the subscription. */
  on<N extends EventName>(name: N, listener: (...args: EventArgs<N>) => void): () => void;
}
