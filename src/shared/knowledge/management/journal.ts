/*
 * Keeps a list of unsettled writes in page storage, one item per operation, under a prefix made of
 * server address and owner. The operation id lives in the key and the rest in a versioned JSON
 * value, which is validated on the way in and on the way out. `begin` and `remove` first compare
 * the given receipt with what is stored under its id, then change the storage and read it back to
 * see that the change took hold. A damaged entry makes `load` throw, and with it any `begin` that
 * would add an entry.
 */
import * as v from 'valibot';
import { keysWithPrefix, type PageStorage } from '#shared/base/page-storage';
import { parseJson } from '#shared/base/parse-json';
import { knowledgeApiBase, MAX_STORAGE_ITEMS } from '../answers/journal';
import { demand, identifier, integer, knowledgeId, readReply } from '../checks';
import { documentKind } from '../documents';

const KEY_PREFIX = 'quorvel-knowledge-management-v1:';
/**
 * `load` still accepts exactly 200 entries; `begin` refuses to add to them.
 */
const MAX_ENTRIES = 200;
const MAX_VALUE_CHARS = 1024;
const INVALID = 'KNOWLEDGE_RECEIPT_INVALID';

/**
 * One shape per kind of write, with null stated for what doesn't apply. The shapes are strict, so
 * an extra member, such as a piece of the written text, is refused. For a new version, document
 * and expected revision come together: `d1` with revision 0 passes, `d1` with null doesn't.
 */
const write = v.union([
  v.strictObject({
    action: v.literal('BASE'),
    baseId: v.null(),
    documentId: v.null(),
    versionId: v.null(),
    documentKind: v.null(),
    expectedRevision: v.null(),
  }),
  v.pipe(
    v.strictObject({
      action: documentKind,
      baseId: identifier,
      /** The document that gets a new version; none for a new document. */
      documentId: v.nullable(identifier),
      versionId: v.null(),
      documentKind,
      expectedRevision: v.nullable(integer),
    }),
    v.check((entry) => entry.documentKind === entry.action),
    v.check((entry) => (entry.documentId === null) === (entry.expectedRevision === null)),
  ),
  v.strictObject({
    action: v.literal('FACT'),
    baseId: identifier,
    documentId: identifier,
    versionId: identifier,
    documentKind,
    expectedRevision: v.null(),
  }),
]);

/** All that is needed to ask for the outcome of a write, and nothing of what was written. */
export type ManagementReceipt = v.InferOutput<typeof write> & { operationId: string };
export type ManagementAction = ManagementReceipt['action'];

/** The writes whose final outcome the user hasn't confirmed yet. All windows share it. */
export interface ManagementJournal {
  load(): ManagementReceipt[];
  /** When it returns, the entry is safe from a crash. */
  begin(receipt: ManagementReceipt): void;
  remove(receipt: ManagementReceipt): void;
}

export function knowledgeManagementJournal(
  storage: PageStorage,
  apiBase: string,
  ownerId: string,
): ManagementJournal {
  demand(knowledgeId(ownerId), 'KNOWLEDGE_SCOPE_INVALID');
  const scope = JSON.stringify([knowledgeApiBase(apiBase), ownerId]);
  // Encoding turns the colons within the scope into `%3A`, so the last colon clearly ends it and
  // one owner's prefix can't match the keys of another.
  const prefix = `${KEY_PREFIX}${encodeURIComponent(scope)}:`;

  function read(operationId: string): ManagementReceipt | undefined {
    demand(knowledgeId(operationId), INVALID);
    const text = storage.getItem(prefix + operationId);
    if (text === null) return undefined;
    // Checked before parsing, so that an oversized value costs no more than its length check.
    demand(text.length <= MAX_VALUE_CHARS, INVALID);
    // The version is checked and taken out first, because the strict shapes of `write` would
    // refuse it as an extra member.
    const { v: _, ...entry } = readReply(
      v.looseObject({ v: v.literal(1) }),
      parseJson(text),
      INVALID,
    );
    return { operationId, ...readReply(write, entry, INVALID) };
  }

  function load(): ManagementReceipt[] {
    // Counts the items of the whole storage, not just those of this journal, before the keys are
    // searched.
    demand(storage.length <= MAX_STORAGE_ITEMS, 'KNOWLEDGE_RECOVERY_REQUIRED');
    // A key may be gone by the time it is read, as other windows share the storage; such an entry
    // is skipped.
    const entries = keysWithPrefix(storage, prefix).flatMap(
      (key) => read(key.slice(prefix.length)) ?? [],
    );
    demand(entries.length <= MAX_ENTRIES, 'KNOWLEDGE_RECOVERY_REQUIRED');
    return entries.sort((one, other) => one.operationId.localeCompare(other.operationId));
  }

  // Tells whether this very receipt is stored. An invalid receipt fails before the storage is
  // read, and another content under the same id throws instead of counting as absent.
  function holds(receipt: ManagementReceipt): boolean {
    const text = storedForm(receipt);
    const stored = read(receipt.operationId);
    demand(!stored || storedForm(stored) === text, 'KNOWLEDGE_RECEIPT_CONFLICT');
    return stored !== undefined;
  }

  return {
    load,
    begin(receipt) {
      // Comes before the count, so repeating a `begin` succeeds even when the journal is full.
      if (holds(receipt)) return;
      demand(load().length < MAX_ENTRIES, 'KNOWLEDGE_RECOVERY_REQUIRED');
      const [key, text] = [prefix + receipt.operationId, storedForm(receipt)];
      storage.setItem(key, text);
      demand(storage.getItem(key) === text, 'KNOWLEDGE_JOURNAL_UNAVAILABLE');
    },
    remove(receipt) {
      if (!holds(receipt)) return;
      const key = prefix + receipt.operationId;
      storage.removeItem(key);
      demand(storage.getItem(key) === null, 'KNOWLEDGE_JOURNAL_UNAVAILABLE');
    },
  };
}

/**
 * Validation rebuilds the entry in the order of the schema, so equal receipts give equal text
 * however their members were ordered. `holds` and the check after writing rely on this.
 */
function storedForm({ operationId: _, ...entry }: ManagementReceipt): string {
  return JSON.stringify({ v: 1, ...readReply(write, entry, INVALID) });
}
