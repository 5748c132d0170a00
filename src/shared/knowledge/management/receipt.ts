/*
 * Checks the server's answer about a journaled write, first for its shape and then against the
 * journal entry that was asked about. A reply that contradicts itself or the entry throws; a
 * consistent `UNAVAILABLE` is returned like any other outcome.
 */
import * as v from 'valibot';
import { demand, identifier, readReply } from '../checks';
import { documentKind } from '../documents';
import type { ManagementReceipt } from './journal';

const operationReceipt = v.object({
  protocolVersion: v.literal(1),
  operationId: v.string(),
  kind: v.picklist(['BASE', 'VERSION']),
  outcome: v.picklist(['RECORDED', 'UNAVAILABLE']),
  baseId: v.nullable(identifier),
  documentId: v.nullable(identifier),
  versionId: v.nullable(identifier),
  documentKind: v.nullable(documentKind),
  state: v.nullable(
    v.picklist(['UPLOADING', 'QUEUED', 'PROCESSING', 'READY', 'FAILED', 'CANCELED']),
  ),
});

/** What the server knows of the write that made a base or a version. */
export type ManagementOperationReceipt = v.InferOutput<typeof operationReceipt>;

export function parseManagementOperationReceipt(
  raw: unknown,
  entry: ManagementReceipt,
): ManagementOperationReceipt {
  const receipt = readReply(operationReceipt, raw);
  const { baseId, documentId, versionId, documentKind, state } = receipt;
  // Fact writes have a reply format and a parser of their own.
  demand(entry.action !== 'FACT' && receipt.operationId === entry.operationId);
  demand(receipt.kind === (entry.action === 'BASE' ? 'BASE' : 'VERSION'));

  const isRecorded = receipt.outcome === 'RECORDED';
  const namesVersion = isRecorded && receipt.kind === 'VERSION';
  demand((baseId !== null) === isRecorded);
  // These four are set together for a recorded version, and are null for a recorded base or an
  // unavailable outcome.
  demand(
    [documentId, versionId, documentKind, state].every(
      (value) => (value !== null) === namesVersion,
    ),
  );
  if (namesVersion) {
    demand(baseId === entry.baseId && documentKind === entry.documentKind);
    // An entry for a new document has no id yet, so the receipt's id is compared with itself and
    // any is accepted.
    demand(documentId === (entry.documentId ?? documentId));
  }
  return receipt;
}
