import type { Caller } from './people/sessions';

/** A record as the server keeps it: with its owner, who is no part of a reply. */
export type Owned<Item> = Item & { ownerId: string };

/** The caller's own records, as they are sent. */
export function ownedBy<Item>(caller: Caller, all: readonly Owned<Item>[]) {
  return all
    .filter(({ ownerId }) => ownerId === caller.profile.id)
    .map(({ ownerId: _, ...item }) => item);
}
