/*
 * Checks replies about knowledge bases and returns fresh records of their known fields, with the
 * list parser sending each entry through the parser for a single base.
 */
import * as v from 'valibot';
import {
  allDistinct,
  demand,
  demandOwnRecord,
  filledText,
  identifier,
  integer,
  KNOWLEDGE_NAME_MAX,
  listOf,
  readReply,
  timestamp,
} from './checks';

const MAX_BASES = 3;

const managedBase = v.object({
  id: identifier,
  name: filledText(KNOWLEDGE_NAME_MAX),
  revision: integer,
  enabled: v.boolean(),
  createdAt: timestamp,
  updatedAt: timestamp,
});

export type ManagedBase = v.InferOutput<typeof managedBase>;

export function parseManagedBase(raw: unknown, ownerId: string, expectedId?: string): ManagedBase {
  // This has to read the raw record: managedBase does not name ownerId and deletedAt, so they are
  // gone from `base`.
  demandOwnRecord(raw, ownerId);
  const base = readReply(managedBase, raw);
  // Without an expected id the base is compared with itself and passes.
  demand(base.id === (expectedId ?? base.id));
  return base;
}

export function parseManagedBases(raw: unknown, ownerId: string): ManagedBase[] {
  // The entries stay unknown here so that parseManagedBase still sees their owner.
  const entries = readReply(listOf(v.unknown(), MAX_BASES), raw);
  const bases = entries.map((entry) => parseManagedBase(entry, ownerId));
  demand(allDistinct(bases.map(({ id }) => id)));
  return bases;
}
