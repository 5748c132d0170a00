/*
 * Remembers which operation ids were accepted and which were closed before their request came.
 * Callers look an id up with `find` first, then either `accept` it or `close` it. Both maps share
 * one key, made of the caller's interview and the operation id, and live as long as the ledger.
 */
import type { OperationKind, UnacceptedCancellation } from '#shared/knowledge/answers/status';
import { Identifier } from '#shared/knowledge/answers/strict';
import { read } from '../../body';
import { wireTime } from '../../clock';
import { type Call, Refusal } from '../../routes';
import type { World } from '../../world';
import { interviewOf } from '../interviews';

/** The id of the caller's interview that the path names. */
export const interviewIn = (world: World, call: Call): string =>
  interviewOf(world, world.sessions.callerOf(call), call.params.id ?? '').id;

/** The operations of one family, by interview and id: those accepted, and those closed before that. */
export class Ledger<Operation> {
  readonly #world: World;
  readonly #kind: OperationKind;
  readonly #accepted = new Map<string, Operation>();
  readonly #closed = new Map<string, UnacceptedCancellation>();

  constructor(world: World, kind: OperationKind) {
    this.#world = world;
    this.#kind = kind;
  }

  find(call: Call, operationId = call.params.op): Operation | undefined {
    return this.#accepted.get(this.#keyOf(call, operationId));
  }

  get(call: Call): Operation {
    const operation = this.find(call);
    if (!operation) throw new Refusal(404, 'no such operation');
    return operation;
  }

  /** An id that was closed stays closed, however late its request arrives. */
  accept(call: Call, operationId: string, make: () => Operation): Operation {
    const key = this.#keyOf(call, operationId);
    // Checked before `make`, so a refused request starts nothing. An id already accepted isn't
    // noticed here: its operation would be replaced, which is why callers use `find` first.
    if (this.#closed.has(key)) throw new Refusal(409, 'this operation was closed');
    const operation = make();
    this.#accepted.set(key, operation);
    return operation;
  }

  close(call: Call): UnacceptedCancellation {
    const key = this.#keyOf(call, call.params.op);
    // Closing twice gives the first proof again, with its original `closedAt`.
    const proof = this.#closed.get(key) ?? {
      protocolVersion: 1,
      operationId: call.params.op ?? '',
      interviewId: interviewIn(this.#world, call),
      kind: this.#kind,
      closedAt: wireTime(this.#world.clock.now()),
    };
    this.#closed.set(key, proof);
    return proof;
  }

  proofOfClosing(call: Call): UnacceptedCancellation {
    const proof = this.#closed.get(this.#keyOf(call, call.params.op));
    if (!proof) throw new Refusal(404, 'this operation was not closed');
    return proof;
  }

  /**
   * Each lookup passes through the caller's interview and the check of the id, so equal ids in two
   * interviews are different operations.
   */
  #keyOf(call: Call, operationId: unknown): string {
    return `${interviewIn(this.#world, call)}/${read(Identifier, operationId)}`;
  }
}
