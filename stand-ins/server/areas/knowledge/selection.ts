/*
 * Works out which versions of a base can be used, for the preview of a base and for a session that
 * starts with chosen bases. Both rely on versionsInUse; selectedVersions brings the processing up
 * to date first, while previewOf counts what it finds.
 */
import * as v from 'valibot';
import { allDistinct } from '#shared/knowledge/checks';
import {
  MAX_SELECTED_BASES,
  type SelectionPreviewBase,
  selectionBaseState,
} from '#shared/knowledge/selection';
import { read } from '../../body';
import { ownRecord } from '../../owned';
import type { Caller } from '../../people/sessions';
import { Refusal } from '../../routes';
import type { World } from '../../world';
import { type Knowledge, processVersions, type StoredBase } from './records';

const Selection = v.strictObject({
  protocolVersion: v.literal(1),
  baseIds: v.pipe(
    v.array(v.pipe(v.string(), v.uuid())),
    v.minLength(1),
    v.maxLength(MAX_SELECTED_BASES),
    v.check((ids) => allDistinct(ids)),
  ),
});

export function previewOf(knowledge: Knowledge, base: StoredBase): SelectionPreviewBase {
  const { id, name, enabled } = base;
  const totalDocuments = knowledge.documents.filter(({ baseId }) => baseId === id).length;
  // Documents that are disabled or have no published version count as excluded. In a disabled base
  // nothing is ready: of 3 documents, 3 are excluded.
  const readyDocuments = versionsInUse(knowledge, base).length;
  const counted = {
    id,
    name,
    enabled,
    totalDocuments,
    readyDocuments,
    excludedDocuments: totalDocuments - readyDocuments,
  };
  return { ...counted, state: selectionBaseState(counted, true) };
}

/** The ids of the versions that a session which begins now may draw on. A stale choice is refused. */
export function selectedVersions(world: World, caller: Caller, selection: unknown): string[] {
  // Only a missing selection means none; null goes on to the schema and is refused there.
  if (selection === undefined) return [];
  const { knowledge, clock } = world;
  processVersions(knowledge, clock.now());
  return read(Selection, selection).baseIds.flatMap((id) => {
    const versionIds = versionsInUse(
      knowledge,
      ownRecord(caller, knowledge.bases, id, '知识库不存在'),
    );
    // One base without usable versions refuses the whole choice, even if the others have some.
    if (versionIds.length === 0) throw new Refusal(409, '所选知识库没有可用的资料');
    return versionIds;
  });
}

function versionsInUse({ documents }: Knowledge, base: StoredBase): string[] {
  return documents
    .filter(({ baseId, enabled }) => baseId === base.id && base.enabled && enabled)
    .flatMap(({ currentVersionId }) => currentVersionId ?? []);
}
