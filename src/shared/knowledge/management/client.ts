import * as v from 'valibot';
import { type Call, form, get, patch, post, remove } from '#shared/api/call';
import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import { hasCode } from '../answers/strict';
import { type ManagedBase, parseManagedBase, parseManagedBases } from '../bases';
import { demand, identifier, readInput, readReply } from '../checks';
import {
  type DocumentExpectation,
  type DocumentKind,
  type DocumentPage,
  type DocumentVersionPage,
  type ExpectedDocument,
  type ExpectedVersion,
  type IntakeJob,
  type IntakeResult,
  isInUse,
  type ManagedDocument,
  parseDocumentPage,
  parseDocumentVersionPage,
  parseIntakeJob,
  parseIntakeResult,
  parseManagedDocument,
} from '../documents';
import { readPersonalFactSelection } from '../excerpt-selection';
import {
  type FactOperation,
  type PersonalFact,
  type PersonalFactInput,
  type PersonalFactPage,
  parseFactOperation,
  parsePersonalFact,
  parsePersonalFactPage,
  parseResumeProjects,
  personalFactInput,
  type ResumeProjects,
  repeatsInput,
  resumeIdentifier,
} from '../facts';
import {
  type KnowledgeSelectionPreview,
  parseKnowledgeCapabilities,
  parseKnowledgeSelectionPreview,
} from '../selection';
import * as inputs from './inputs';
import type { ManagementJournal, ManagementReceipt } from './journal';
import { type LineOptions, ManagementLine } from './line';
import {
  isFinalReceipt,
  type ManagementOperationReceipt,
  parseManagementOperationReceipt,
} from './receipt';

const KIB = 1024;
const WHOLE_VERSION = { maxBytes: 8192 * KIB };
const PAGE_OF_FACTS = { maxBytes: 2048 * KIB };
const PAGE_OF_SUMMARIES = { maxBytes: 256 * KIB };
const LIST_OF_PROJECTS = { maxBytes: 128 * KIB };

const NOTHING_NAMED = {
  baseId: null,
  documentId: null,
  versionId: null,
  documentKind: null,
  expectedRevision: null,
};

const DELETED = v.object({ deleted: v.literal(true) });
const CANCELED = v.object({ canceled: v.literal(true) });
const REVOKED = v.object({ revoked: v.literal(true) });

interface KnowledgeManagementOptions extends LineOptions {
  readonly ownerId: string;
  readonly journal: ManagementJournal;
}

export interface ManagementRecovery {
  receipt: ManagementReceipt;
  result: ManagementOperationReceipt | FactOperation;
  /** The outcome won't change any more. */
  terminal: boolean;
}

/**
 * Manages one person's bases, documents and facts. A write that creates something is journaled
 * before it is sent, and stays in the journal until `acknowledgeOperation`, however it went.
 */
export class KnowledgeManagementClient extends ManagementLine {
  readonly #ownerId: string;
  readonly #journal: ManagementJournal;

  constructor(options: KnowledgeManagementOptions) {
    super(options);
    this.#ownerId = options.ownerId;
    this.#journal = options.journal;
  }

  async getCapabilities(): Promise<KnowledgeCapabilities> {
    return parseKnowledgeCapabilities(await this.request(get('capabilities')));
  }

  /** Dormant: pages ask through `endpoints/knowledge`. */
  async getSelectionPreview(): Promise<KnowledgeSelectionPreview> {
    return parseKnowledgeSelectionPreview(await this.request(get('selection-preview')));
  }

  async listBases(): Promise<ManagedBase[]> {
    return parseManagedBases(await this.request(get('bases')), this.#ownerId);
  }

  async createBase(name: string, operationId: string): Promise<ManagedBase> {
    const call = post('bases', readInput(inputs.newBase, { name, operationId }));
    const reply = await this.#write({ ...NOTHING_NAMED, operationId, action: 'BASE' }, call);
    return parseManagedBase(reply, this.#ownerId);
  }

  async updateBase(baseId: string, change: inputs.BaseChange): Promise<ManagedBase> {
    const call = patch(path`bases/${baseId}`, readInput(inputs.baseChange, change));
    return parseManagedBase(await this.request(call), this.#ownerId, baseId);
  }

  async deleteBase(baseId: string) {
    return readReply(DELETED, await this.request(remove(path`bases/${baseId}`)));
  }

  async listDocuments(baseId: string, query: inputs.DocumentQuery = {}): Promise<DocumentPage> {
    const { search, cursor } = readInput(inputs.documentQuery, query);
    const given = new URLSearchParams({
      ...(search !== undefined && { search }),
      ...(cursor && { cursor }),
    });
    const call = get(`${path`bases/${baseId}/documents`}?${given}`, PAGE_OF_SUMMARIES);
    return parseDocumentPage(await this.request(call), this.#ownerId, baseId, cursor);
  }

  async saveQa(baseId: string, input: inputs.Intake & inputs.Pair): Promise<IntakeResult> {
    const intake = readInput(inputs.intake, input);
    const body = { ...intake, ...readInput(inputs.pair, input) };
    return this.#takeIn(baseId, 'QA', intake, post(path`bases/${baseId}/qa`, body, WHOLE_VERSION));
  }

  async uploadFile(
    baseId: string,
    input: inputs.Intake & { file: Blob; fileName: string },
  ): Promise<IntakeResult> {
    const intake = readInput(inputs.intake, input);
    readInput(inputs.fileSize, input.file.size);
    const body = form({
      operationId: intake.operationId,
      documentId: intake.documentId,
      expectedRevision: intake.expectedRevision?.toString(),
      file: { file: input.file, fileName: readInput(inputs.fileName, input.fileName) },
    });
    return this.#takeIn(
      baseId,
      'FILE',
      intake,
      post(path`bases/${baseId}/files`, body, WHOLE_VERSION),
    );
  }

  /** Dormant: nothing calls it. */
  async getOperation(operationId: string, expected: DocumentExpectation): Promise<IntakeResult> {
    const call = get(path`operations/${operationId}`, WHOLE_VERSION);
    return parseIntakeResult(await this.#about(expected, call), this.#ownerId, expected);
  }

  /** Dormant: nothing calls it. */
  async cancelUpload(operationId: string) {
    return readReply(
      CANCELED,
      await this.request(post(path`operations/${operationId}/cancel-upload`)),
    );
  }

  /** Dormant: nothing calls it. */
  async getJob(jobId: string, versionId: string): Promise<IntakeJob> {
    readInput(identifier, versionId);
    return parseIntakeJob(await this.request(get(path`jobs/${jobId}`)), jobId, versionId);
  }

  async cancelJob(jobId: string) {
    return readReply(CANCELED, await this.request(post(path`jobs/${jobId}/cancel`)));
  }

  async retryJob(jobId: string) {
    const queued = v.object({ queued: v.literal(true), jobId: v.literal(jobId) });
    return readReply(queued, await this.request(post(path`jobs/${jobId}/retry`)));
  }

  async listDocumentVersions(
    expected: ExpectedDocument,
    before?: number,
  ): Promise<DocumentVersionPage> {
    const query = { before: readInput(inputs.beforeNumber, before) };
    const call = get(path`documents/${expected.documentId}/versions`, {
      ...PAGE_OF_SUMMARIES,
      query,
    });
    return parseDocumentVersionPage(
      await this.#about(expected, call),
      this.#ownerId,
      expected,
      before,
    );
  }

  async getDocumentVersion(expected: ExpectedVersion): Promise<IntakeResult> {
    const { documentId, versionId } = expected;
    const call = get(path`documents/${documentId}/versions/${versionId}`, WHOLE_VERSION);
    return parseIntakeResult(await this.#about(expected, call), this.#ownerId, expected);
  }

  async updateDocument(
    expected: ExpectedDocument,
    change: inputs.DocumentChange,
  ): Promise<ManagedDocument> {
    const body = readInput(inputs.documentChange, change);
    const call = patch(path`documents/${expected.documentId}`, body);
    return parseManagedDocument(await this.#about(expected, call), this.#ownerId, expected);
  }

  async deleteDocument(documentId: string) {
    return readReply(DELETED, await this.request(remove(path`documents/${documentId}`)));
  }

  async getResumeProjects(resumeId: string): Promise<ResumeProjects> {
    readInput(resumeIdentifier, resumeId);
    const call = get(path`resumes/${resumeId}/projects`, LIST_OF_PROJECTS);
    return parseResumeProjects(await this.request(call), resumeId);
  }

  /** Looks first whether project and passage are still what the person saw: if not, nothing is sent. */
  async confirmPersonalFact(
    expected: ExpectedVersion,
    input: PersonalFactInput,
  ): Promise<PersonalFact> {
    const { baseId, documentId, versionId, kind } = expected;
    const body = personalFactInput(input);
    const call = post(path`versions/${versionId}/facts`, body);
    readInput(inputs.expectation, expected);
    await this.#demandProject(body);
    await this.#demandPassage(expected, body);

    const reply = await this.#write(
      {
        operationId: body.operationId,
        action: 'FACT',
        baseId,
        documentId,
        versionId,
        documentKind: kind,
        expectedRevision: null,
      },
      call,
    );
    const fact = parsePersonalFact(reply, this.#ownerId, versionId);
    demand(repeatsInput(fact, body));
    return fact;
  }

  async listPersonalFacts(expected: ExpectedVersion, cursor?: string): Promise<PersonalFactPage> {
    const { documentId, versionId } = expected;
    const query = { cursor: readInput(v.optional(identifier), cursor) };
    const call = get(path`documents/${documentId}/versions/${versionId}/facts`, {
      ...PAGE_OF_FACTS,
      query,
    });
    const reply = await this.#about(expected, call);
    return parsePersonalFactPage(reply, this.#ownerId, documentId, versionId, cursor);
  }

  async revokePersonalFact(factId: string) {
    return readReply(REVOKED, await this.request(remove(path`facts/${factId}`)));
  }

  async getFactOperation(operationId: string, expected: ExpectedVersion): Promise<FactOperation> {
    const reply = await this.#about(expected, get(path`fact-operations/${operationId}`));
    return parseFactOperation(reply, operationId, expected);
  }

  pendingOperations(): ManagementReceipt[] {
    this.check();
    return this.#journal.load();
  }

  /** Asks what became of a journaled write. It is never sent again. */
  async recoverOperation(operationId: string): Promise<ManagementRecovery> {
    const receipt = this.pendingOperations().find((entry) => entry.operationId === operationId);
    demand(receipt, 'KNOWLEDGE_RECEIPT_MISSING');
    if (receipt.action === 'FACT') {
      const result = await this.getFactOperation(operationId, {
        ...receipt,
        kind: receipt.documentKind,
      });
      return { receipt, result, terminal: true };
    }
    const reply = await this.request(get(path`operations/${operationId}/receipt`));
    const result = parseManagementOperationReceipt(reply, receipt);
    return { receipt, result, terminal: isFinalReceipt(result) };
  }

  async acknowledgeOperation(operationId: string): Promise<void> {
    const { receipt, terminal } = await this.recoverOperation(operationId);
    this.check();
    demand(terminal, 'KNOWLEDGE_OPERATION_PENDING');
    this.#journal.remove(receipt);
  }

  #about(expected: DocumentExpectation, call: Call): Promise<unknown> {
    readInput(inputs.expectation, expected);
    return this.request(call);
  }

  #write(receipt: ManagementReceipt, call: Call): Promise<unknown> {
    this.check();
    this.#journal.begin(receipt);
    return this.request(call);
  }

  async #takeIn(
    baseId: string,
    kind: DocumentKind,
    intake: inputs.Intake,
    call: Call,
  ): Promise<IntakeResult> {
    const { operationId, documentId = null, expectedRevision = null } = intake;
    const reply = await this.#write(
      {
        operationId,
        action: kind,
        baseId,
        documentId,
        versionId: null,
        documentKind: kind,
        expectedRevision,
      },
      call,
    );
    return parseIntakeResult(reply, this.#ownerId, {
      baseId,
      kind,
      ...(documentId && { documentId }),
    });
  }

  async #demandProject({ resumeId, resumeProjectId }: PersonalFactInput): Promise<void> {
    if (resumeId === undefined) return;
    const offered = await this.getResumeProjects(resumeId).catch((error: unknown) => {
      if (!hasCode(error, 'KNOWLEDGE_HTTP_404')) throw error;
    });
    demand(
      offered?.projects.some(({ id }) => id === resumeProjectId),
      'KNOWLEDGE_RESUME_PROJECT_CHANGED',
    );
  }

  async #demandPassage(expected: ExpectedVersion, fact: PersonalFactInput): Promise<void> {
    const source = await this.getDocumentVersion(expected);
    demand(isInUse(source), 'KNOWLEDGE_VERSION_CHANGED');
    const passage = readPersonalFactSelection(source.version.text ?? '', fact.start, fact.end);
    demand(passage?.text === fact.expectedExcerpt, 'KNOWLEDGE_EXCERPT_CHANGED');
  }
}

/** Builds a path, and refuses whatever is put into it that is no identifier. */
function path(parts: TemplateStringsArray, ...ids: string[]): string {
  return String.raw({ raw: parts }, ...ids.map((id) => readInput(identifier, id)));
}
