import type { Caller } from './people/sessions';
import { Refusal } from './routes';

/** A record as the server keeps it: with its owner, who is no part of a reply. */
export type Owned<Item> = Item & { ownerId: string };

/** The caller's own records, as they are sent. */
export function ownedBy<Item>(caller: Caller, all: readonly Owned<Item>[]) {
  return all
    .filter(({ ownerId }) => ownerId === caller.profile.id)
    .map(({ ownerId: _, ...item }) => item);
}

/** One of the caller's own records, to be changed in place. Somebody else's doesn't exist for them. */
export function ownRecord<Item extends { id: string }>(
  caller: Caller,
  all: readonly Owned<Item>[],
  id: string | undefined,
  whenMissing: string,
): Owned<Item> {
  const found = all.find((one) => one.id === id && one.ownerId === caller.profile.id);
  if (!found) throw new Refusal(404, whenMissing);
  return found;
}
