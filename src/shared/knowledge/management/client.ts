/*
 * Sends the requests by which a person manages bases, documents and facts, and hands back replies
 * that have been checked against what was asked. Input is validated first, then a call is built
 * and passed to one of the ways inherited from JournaledLine: request for reading, write for what
 * creates something, amend for changes and erase for removals. Parsers get the owner and the
 * expected ids, so a reply about something else is refused. Confirming a fact takes more steps: it
 * reads the project and the passage again before it writes.
 */
import * as v from 'valibot';
import { type Call, form, get, patch, post, remove } from '#shared/api/call';
import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import { uploadTimeMs } from '#shared/api/time-limits';
import { KNOWLEDGE_LIMITS } from '#shared/endpoints/knowledge';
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
  type PersonalFact,
  type PersonalFactInput,
  type PersonalFactPage,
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
import type { ManagementReceipt } from './journal';
import { JournaledLine, type JournaledLineOptions } from './journaled-line';

const KIB = 1024;
/**
 * Ceilings for replies that may outgrow the default one. A whole version carries its text and gets
 * 8192 × 1024 = 8,388,608 bytes.
 */
const WHOLE_VERSION = { maxBytes: 8192 * KIB };
const PAGE_OF_FACTS = { maxBytes: 2048 * KIB };
const PAGE_OF_SUMMARIES = { maxBytes: 256 * KIB };
const LIST_OF_PROJECTS = { maxBytes: 128 * KIB };

/**
 * A base that is being created has no ids or revision yet, but its receipt needs these members, so
 * they are null.
 */
const NOTHING_NAMED = {
  baseId: null,
  documentId: null,
  versionId: null,
  documentKind: null,
  expectedRevision: null,
};

/**
 * The literal true makes a reply of false, or one without the member, a broken protocol and not a
 * quiet success.
 */
const DELETED = v.object({ deleted: v.literal(true) });
const CANCELED = v.object({ canceled: v.literal(true) });
const REVOKED = v.object({ revoked: v.literal(true) });

interface KnowledgeManagementOptions extends JournaledLineOptions {
  readonly ownerId: string;
}

/** Manages one person's bases, documents and facts. What creates something is journaled. */
export class KnowledgeManagementClient extends JournaledLine {
  /**
   * Handed to the parsers that check ownership, which refuse a base, document or fact of another
   * owner.
   */
  readonly #ownerId: string;

  constructor(options: KnowledgeManagementOptions) {
    super(options);
    this.#ownerId = options.ownerId;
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
    // Read before write is called, so refused input leaves no entry in the journal.
    const call = post('bases', readInput(inputs.newBase, { name, operationId }));
    // The reply is parsed inside the write, not after it. If it can't be read, the entry stays and
    // the creation can still be asked about.
    return this.write({ ...NOTHING_NAMED, operationId, action: 'BASE' }, call, (reply) =>
      parseManagedBase(reply, this.#ownerId),
    );
  }

  async updateBase(baseId: string, change: inputs.BaseChange): Promise<ManagedBase> {
    // The revision is split off because amend compares the base with what was wanted, and a change
    // that went through has raised the revision.
    const { expectedRevision, ...wanted } = readInput(inputs.baseChange, change);
    const call = patch(path`bases/${baseId}`, { expectedRevision, ...wanted });
    // The second function looks up the present state when the outcome of the first is in doubt,
    // and finds undefined if the base is gone. Renaming to a name the base already bears by then
    // counts as done.
    return this.amend(
      async () => parseManagedBase(await this.request(call), this.#ownerId, baseId),
      async () => (await this.listBases()).find(({ id }) => id === baseId),
      wanted,
    );
  }

  async deleteBase(baseId: string): Promise<void> {
    await this.erase(remove(path`bases/${baseId}`), DELETED);
  }

  async listDocuments(baseId: string, query: inputs.DocumentQuery = {}): Promise<DocumentPage> {
    const { search, cursor } = readInput(inputs.documentQuery, query);
    // Absent values are left out here, since URLSearchParams would write them as the text
    // "undefined". An empty search is sent as it is.
    const given = new URLSearchParams({
      ...(search !== undefined && { search }),
      ...(cursor && { cursor }),
    });
    const call = get(`${path`bases/${baseId}/documents`}?${given}`, PAGE_OF_SUMMARIES);
    return parseDocumentPage(await this.request(call), this.#ownerId, baseId, cursor);
  }

  async saveQa(baseId: string, input: inputs.Intake & inputs.Pair): Promise<IntakeResult> {
    // Read on its own, because the receipt needs the ids and the revision but not the text. The
    // pair is added to the body alone.
    const intake = readInput(inputs.intake, input);
    const body = { ...intake, ...readInput(inputs.pair, input) };
    return this.#takeIn(baseId, 'QA', intake, post(path`bases/${baseId}/qa`, body, WHOLE_VERSION));
  }

  async uploadFile(
    baseId: string,
    input: inputs.Intake & { file: Blob; fileName: string; signal?: AbortSignal },
  ): Promise<IntakeResult> {
    const intake = readInput(inputs.intake, input);
    // Size and name are checked before write, so an empty or oversized file is never journaled.
    readInput(inputs.fileSize, input.file.size);
    // A form carries text, hence toString. Without a document the optional members stay undefined,
    // and the file becomes a new one.
    const body = form({
      operationId: intake.operationId,
      documentId: intake.documentId,
      expectedRevision: intake.expectedRevision?.toString(),
      file: { file: input.file, fileName: readInput(inputs.fileName, input.fileName) },
    });
    // The time allowed grows with the size of the file, since a fixed limit would cut off large
    // files on slow lines. The signal lets the caller give up earlier.
    const call = post(path`bases/${baseId}/files`, body, {
      ...WHOLE_VERSION,
      timeoutMs: KNOWLEDGE_LIMITS.timeoutMs + uploadTimeMs(input.file.size),
      signal: input.signal,
    });
    return this.#takeIn(baseId, 'FILE', intake, call);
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
    // The version isn't part of the path, so path can't check it; it is needed just to compare the
    // reply.
    readInput(identifier, versionId);
    return parseIntakeJob(await this.request(get(path`jobs/${jobId}`)), jobId, versionId);
  }

  async cancelJob(jobId: string) {
    return readReply(CANCELED, await this.request(post(path`jobs/${jobId}/cancel`)));
  }

  async retryJob(jobId: string) {
    // Built for each call, as it holds the id of the job: a reply that names another job is
    // refused.
    const queued = v.object({ queued: v.literal(true), jobId: v.literal(jobId) });
    return readReply(queued, await this.request(post(path`jobs/${jobId}/retry`)));
  }

  async listDocumentVersions(
    expected: ExpectedDocument,
    before?: number,
  ): Promise<DocumentVersionPage> {
    // Passes undefined through, and refuses 0 before anything is sent. The same number goes to the
    // parser below, which holds the page against it.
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
    const { expectedRevision, ...wanted } = readInput(inputs.documentChange, change);
    const call = patch(path`documents/${expected.documentId}`, { expectedRevision, ...wanted });
    // The document is read again through its list of versions, which carries the document along
    // with them.
    return this.amend(
      async () => parseManagedDocument(await this.#about(expected, call), this.#ownerId, expected),
      async () => (await this.listDocumentVersions(expected)).document,
      wanted,
    );
  }

  async deleteDocument(documentId: string): Promise<void> {
    await this.erase(remove(path`documents/${documentId}`), DELETED);
  }

  async getResumeProjects(resumeId: string): Promise<ResumeProjects> {
    // Tighter than the check that path makes: an id of more than 100 characters stops here.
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
    // From here on the trimmed body is used, not the input, for sending, for the checks and for
    // the comparison at the end.
    const body = personalFactInput(input);
    const call = post(path`versions/${versionId}/facts`, body);
    // Comes before the look-ups, so that a malformed expectation costs no request.
    readInput(inputs.expectation, expected);
    // Both checks are awaited before write. If one throws, no receipt exists and the fact isn't
    // sent. Started later or side by side with the write, they could no longer prevent it.
    await this.#demandProject(body);
    await this.#demandPassage(expected, body);

    // Holds no excerpt, project or role, just what is needed to ask about the operation later.
    const receipt: ManagementReceipt = {
      operationId: body.operationId,
      action: 'FACT',
      baseId,
      documentId,
      versionId,
      documentKind: kind,
      expectedRevision: null,
    };
    return this.write(receipt, call, (reply) => {
      const fact = parsePersonalFact(reply, this.#ownerId, versionId);
      // A reply can be well formed and still tell of another fact. If it doesn't repeat the body,
      // it is refused, and the refusal happens within the write.
      demand(repeatsInput(fact, body));
      return fact;
    });
  }

  async listPersonalFacts(expected: ExpectedVersion, cursor?: string): Promise<PersonalFactPage> {
    const { documentId, versionId } = expected;
    // An empty or malformed cursor is refused here; a missing one asks for the first page.
    const query = { cursor: readInput(v.optional(identifier), cursor) };
    const call = get(path`documents/${documentId}/versions/${versionId}/facts`, {
      ...PAGE_OF_FACTS,
      query,
    });
    const reply = await this.#about(expected, call);
    return parsePersonalFactPage(reply, this.#ownerId, documentId, versionId, cursor);
  }

  async revokePersonalFact(factId: string): Promise<void> {
    await this.erase(remove(path`facts/${factId}`), REVOKED);
  }

  /**
   * Checks the whole expectation, including the base and kind that don't appear in the path but
   * are compared with the reply. It throws at once and not through its promise, which makes no
   * difference to the async methods that call it.
   */
  #about(expected: DocumentExpectation, call: Call): Promise<unknown> {
    readInput(inputs.expectation, expected);
    return this.request(call);
  }

  /**
   * The common end of saveQa and uploadFile: the kind serves as the action and as the document
   * kind of the receipt.
   */
  async #takeIn(
    baseId: string,
    kind: DocumentKind,
    intake: inputs.Intake,
    call: Call,
  ): Promise<IntakeResult> {
    // The receipt has null for what is absent, where the input has undefined. The version is null
    // too, because the write is what makes it.
    const { operationId, documentId = null, expectedRevision = null } = intake;
    const receipt: ManagementReceipt = {
      operationId,
      action: kind,
      baseId,
      documentId,
      versionId: null,
      documentKind: kind,
      expectedRevision,
    };
    // For a new document the id is left out and not set to null, as there is none yet to compare
    // the reply with.
    const expected = { baseId, kind, ...(documentId && { documentId }) };
    return this.write(receipt, call, (reply) => parseIntakeResult(reply, this.#ownerId, expected));
  }

  async #demandProject({ resumeId, resumeProjectId }: PersonalFactInput): Promise<void> {
    // A fact without a résumé needs no look-up; the input schema has made sure that no project id
    // stands alone.
    if (resumeId === undefined) return;
    // A 404 turns into undefined, so a résumé that has vanished is told like a project that is no
    // longer offered. Other failures pass through, as they say nothing about the project.
    const offered = await this.getResumeProjects(resumeId).catch((error: unknown) => {
      if (!hasCode(error, 'KNOWLEDGE_HTTP_404')) throw error;
    });
    demand(
      offered?.projects.some(({ id }) => id === resumeProjectId),
      'KNOWLEDGE_RESUME_PROJECT_CHANGED',
    );
  }

  async #demandPassage(expected: ExpectedVersion, fact: PersonalFactInput): Promise<void> {
    // Reads the version anew, since a copy held by the page could be as old as the selection
    // itself.
    const source = await this.getDocumentVersion(expected);
    demand(isInUse(source), 'KNOWLEDGE_VERSION_CHANGED');
    // Missing text counts as empty. If no passage can be read at these offsets, the comparison
    // below meets undefined, which never equals an excerpt, and fails as a changed one.
    const passage = readPersonalFactSelection(source.version.text ?? '', fact.start, fact.end);
    demand(passage?.text === fact.expectedExcerpt, 'KNOWLEDGE_EXCERPT_CHANGED');
  }
}

/** Builds a path, and refuses whatever is put into it that is no identifier. */
function path(parts: TemplateStringsArray, ...ids: string[]): string {
  // Joins the literal parts and the checked ids in turn: "jobs/", "j1" and "/cancel" give
  // "jobs/j1/cancel". An id such as "../x" throws before a call exists.
  return String.raw({ raw: parts }, ...ids.map((id) => readInput(identifier, id)));
}
