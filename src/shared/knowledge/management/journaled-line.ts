import { at, type Call, get } from '#shared/api/call';
import { isMissing } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import { demand } from '../checks';
import { type FactOperation, parseFactOperation } from '../facts';
import type { ManagementJournal, ManagementReceipt } from './journal';
import { type LineOptions, ManagementLine } from './line';
import { type ManagementOperationReceipt, parseManagementOperationReceipt } from './receipt';

export interface JournaledLineOptions extends LineOptions {
  readonly journal: ManagementJournal;
}

/**
 * The way for writes that must not be done twice. Each is journaled before it is sent, and stays in
 * the journal until the server has told how it went.
 */
export class JournaledLine extends ManagementLine {
  readonly #journal: ManagementJournal;

  constructor(options: JournaledLineOptions) {
    super(options);
    this.#journal = options.journal;
  }

  pendingOperations(): ManagementReceipt[] {
    this.check();
    return this.#journal.load();
  }

  /**
   * Asks what became of a write whose reply was lost, and takes it off the journal once the server
   * has it. What the server makes of it then is told by the lists.
   */
  async recoverOperation(
    receipt: ManagementReceipt,
  ): Promise<ManagementOperationReceipt | FactOperation> {
    const result = await this.#outcomeOf(receipt).catch((failure: unknown) => {
      demand(!isMissing(failure), 'KNOWLEDGE_OPERATION_UNKNOWN');
      throw failure;
    });
    demand(!('state' in result && result.state === 'UPLOADING'), 'KNOWLEDGE_OPERATION_PENDING');
    this.#takeOff(receipt);
    return result;
  }

  /** Takes a write off the journal of which the server knows nothing. */
  forgetOperation(receipt: ManagementReceipt): void {
    this.check();
    this.#takeOff(receipt);
  }

  /** Sends a write under the operation id of its receipt, and reads the reply. */
  protected async write<Result>(
    receipt: ManagementReceipt,
    call: Call,
    read: (reply: unknown) => Result,
  ): Promise<Result> {
    this.check();
    this.#journal.begin(receipt);
    try {
      const result = read(await this.request(call));
      this.#takeOff(receipt);
      return result;
    } catch (failure) {
      if (isTurnedDown(failure)) this.#takeOff(receipt);
      throw failure;
    }
  }

  /** What became of the write is known: trouble with the journal must not tell otherwise. */
  #takeOff(receipt: ManagementReceipt): void {
    try {
      this.#journal.remove(receipt);
    } catch {
      // The next recovery takes it off.
    }
  }

  async #outcomeOf(
    receipt: ManagementReceipt,
  ): Promise<ManagementOperationReceipt | FactOperation> {
    const { operationId } = receipt;
    if (receipt.action !== 'FACT') {
      const reply = await this.request(get(at`operations/${operationId}/receipt`));
      return parseManagementOperationReceipt(reply, receipt);
    }
    const reply = await this.request(get(at`fact-operations/${operationId}`));
    return parseFactOperation(reply, operationId, { ...receipt, kind: receipt.documentKind });
  }
}

/** A time-out that the server reports (408) is no decision. */
function isTurnedDown(failure: unknown): boolean {
  const status = failureStatus(failure) ?? 0;
  return status >= 400 && status < 500 && status !== 408;
}
