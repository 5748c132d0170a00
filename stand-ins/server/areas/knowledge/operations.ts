/*
 * Remembers what a write has made, so that a repeated request gets the earlier id and no second
 * record. The key joins profile id and operation id, so two people may use the same operation id.
 */
import type { Caller } from '../../people/sessions';
import { Refusal } from '../../routes';
import type { Knowledge } from './records';

type Kind = 'BASE' | 'VERSION' | 'FACT';

const keyOf = (caller: Caller, operationId = ''): string => `${caller.profile.id}/${operationId}`;

/** The id of what the write has made: the first time it is done, and later only looked up. */
export function writeOnce(
  { operations }: Knowledge,
  caller: Caller,
  kind: Kind,
  operationId: string,
  write: () => { id: string },
): string {
  const key = keyOf(caller, operationId);
  // write runs only for a new key. If it throws, nothing is recorded and the id stays free.
  const operation = operations.get(key) ?? { kind, id: write().id };
  if (operation.kind !== kind)
    throw new Refusal(409, 'this operation id was used for another write');
  operations.set(key, operation);
  return operation.id;
}

export function operationOf(
  { operations }: Knowledge,
  caller: Caller,
  operationId: string | undefined,
  ...kinds: Kind[]
) {
  const operation = operations.get(keyOf(caller, operationId));
  if (!operation || !kinds.includes(operation.kind)) throw new Refusal(404, '操作不存在');
  return operation;
}
