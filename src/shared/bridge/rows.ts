/** Who may send a message to the core. The table of messages says it for each name. */
export type SenderRule = 'any page' | 'trusted page' | 'main window' | 'floating window' | 'own';

declare const types: unique symbol;

export interface Row<Args extends readonly unknown[], Reply, From extends SenderRule> {
  readonly from: From;
  /** Never there when the program runs: it only carries the types. */
  readonly [types]?: { args: Args; reply: Reply };
}

type Args = readonly unknown[];

/** The arguments of a row that has not been given its types. Neither side can use such a row. */
export type Untyped = readonly [{ readonly [types]: 'missing' }];

/** Every page of ours that reaches the bridge may ask. */
export const anyPage = <A extends Args = Untyped, R = void>(): Row<A, R, 'any page'> => ({
  from: 'any page',
});

/** Only the main frame of a window that shows our own page; anyone else fails loudly. */
export const trustedPage = <A extends Args = Untyped, R = void>(): Row<A, R, 'trusted page'> => ({
  from: 'trusted page',
});

/** Only the main window's main frame; anyone else gets the handler's refusal. */
export const mainWindow = <A extends Args = Untyped, R = void>(): Row<A, R, 'main window'> => ({
  from: 'main window',
});

/** Only the floating window's main frame; anyone else gets the handler's refusal. */
export const floatingWindow = <A extends Args = Untyped, R = void>(): Row<
  A,
  R,
  'floating window'
> => ({ from: 'floating window' });

/** The handler has a rule of its own, with more than the sender to go by. */
export const ownRule = <A extends Args = Untyped, R = void>(): Row<A, R, 'own'> => ({
  from: 'own',
});

/** What the core tells pages has no sender to check. */
export interface EventRow<A extends Args> {
  readonly awaitsListener?: true;
  readonly [types]?: { args: A };
}

export const event = <A extends Args = Untyped>(): EventRow<A> => ({});

/**
 * For what may have opened the window: a page has loaded well before it has drawn and listens. The
 * last one that came until then is kept for the first listener.
 */
export const arrivalEvent = <A extends Args = Untyped>(): EventRow<A> => ({ awaitsListener: true });
