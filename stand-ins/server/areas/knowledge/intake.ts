/*
 * Takes question-and-answer pairs and uploaded files into a base as versions, and lets people
 * follow, cancel and retry their processing. Both POST routes hand takeIn a head and a callback
 * for the content; takeIn runs store through writeOnce and replies with the version on record.
 * Versions start as QUEUED and are moved on by visitor according to the clock, so handlers resolve
 * the caller before they look at a state. A job has no list of its own and is found through its
 * version.
 */
import { KNOWLEDGE_FILE_MAX_BYTES } from '#shared/knowledge/checks';
import { type IntakeJob, isSettled } from '#shared/knowledge/documents';
import * as inputs from '#shared/knowledge/management/inputs';
import type { ManagementOperationReceipt } from '#shared/knowledge/management/receipt';
import { optionalText, read, record, type Upload, upload } from '../../body';
import { wireTime } from '../../clock';
import { ownRecord } from '../../owned';
import { type Call, type Endpoints, Refusal } from '../../routes';
import { mimeTypeOf, textOfFile } from '../../texts/file-text';
import type { World } from '../../world';
import { operationOf, writeOnce } from './operations';
import {
  addDocument,
  addVersion,
  type Content,
  contentOfPair,
  intakeReply,
  LIMITS,
  revise,
  type StoredBase,
  type StoredVersion,
  versionsOf,
  visitor,
} from './records';

/** How new content gets into a base, and what can be asked about it on its way. */
export function intakeEndpoints(world: World): Endpoints {
  const { knowledge, clock } = world;

  // contentOf is called only when the operation id is new. A repeated request neither checks nor
  // stores its content again, and gets the version made the first time, in its present state.
  function takeIn(call: Call, contentOf: () => Content, head: unknown) {
    const caller = visitor(world, call);
    const base = ownRecord(caller, knowledge.bases, call.params.id, '知识库不存在');
    const intake = read(inputs.intake, head);
    const id = writeOnce(knowledge, caller, 'VERSION', intake.operationId, () =>
      store(base, intake, contentOf()),
    );
    return intakeReply(ownRecord(caller, knowledge.versions, id, '资料已删除'));
  }

  function store(
    base: StoredBase,
    { documentId, expectedRevision }: inputs.Intake,
    content: Content,
  ): StoredVersion {
    const kind = content.question === null ? 'FILE' : 'QA';
    // Counts over all bases of the owner, separately for each kind. The limits apply to new
    // documents only; another version of an existing one is taken even when the limit is reached.
    const own = knowledge.documents.filter(
      (one) => one.ownerId === base.ownerId && one.kind === kind,
    );
    if (!base.enabled) throw new Refusal(409, '知识库已停用');
    if (documentId === undefined) {
      if (own.length >= (kind === 'QA' ? LIMITS.qa : LIMITS.files))
        throw new Refusal(409, '资料数量已达上限');
      return addDocument(knowledge, base, content, clock.now());
    }
    // Searching in own ties the kind down as well: a file can't become the next version of a
    // question and answer, nor can a document be reached through another base.
    const document = own.find(({ id, baseId }) => id === documentId && baseId === base.id);
    if (!document) throw new Refusal(404, '资料不存在');
    // processVersions goes through versions newest first. With two open ones due in the same pass,
    // the older would be finished last and left as the current version.
    if (!versionsOf(knowledge, document).every(({ state }) => isSettled(state))) {
      throw new Refusal(409, '上一版还在处理');
    }
    // Must come before addVersion, because it throws on a stale revision and then no version may
    // be left behind. No field is changed here, but the revision still goes up, say from 3 to 4,
    // so a second sender who also read 3 is refused.
    revise(world, document, { expectedRevision });
    return addVersion(knowledge, document, content, clock.now());
  }

  function contentOfUpload(file: Upload, text: string): Content {
    const byteSize = file.bytes.length;
    // Size is checked before format, so a file that is both too large and of the wrong type gets
    // 413.
    if (byteSize > KNOWLEDGE_FILE_MAX_BYTES) throw new Refusal(413, '文件过大');
    const mimeType = mimeTypeOf(file);
    if (!mimeType) throw new Refusal(415, '文件格式不受支持');
    read(inputs.fileSize, byteSize);
    const fileName = read(inputs.fileName, file.fileName);
    return { question: null, answer: null, fileName, mimeType, byteSize, text };
  }

  function versionOfOperation(call: Call): StoredVersion {
    const caller = visitor(world, call);
    const { id } = operationOf(knowledge, caller, call.params.op, 'VERSION');
    return ownRecord(caller, knowledge.versions, id, '资料已删除');
  }

  function versionOfJob(call: Call): StoredVersion {
    const caller = visitor(world, call);
    // The search covers everybody's jobs; whose version it is gets settled by ownRecord on the
    // next line.
    const version = knowledge.versions.find(({ job }) => job.id === call.params.id);
    return ownRecord(caller, knowledge.versions, version?.id, '任务不存在');
  }

  // Canceling twice is accepted and changes nothing. A canceled version can't be retried, since
  // retry asks for FAILED.
  function cancel(version: StoredVersion) {
    if (version.state === 'READY' || version.state === 'FAILED')
      throw new Refusal(409, '处理已经结束');
    version.state = 'CANCELED';
    return { canceled: true };
  }

  return {
    'POST /knowledge/bases/{id}/qa': (call) =>
      takeIn(call, () => contentOfPair(read(inputs.pair, call.body)), call.body),

    'POST /knowledge/bases/{id}/files': async (call) => {
      // Resolves the caller before any work is spent on the file. takeIn does so again after the
      // wait, when more processing may have come due.
      visitor(world, call);
      const file = upload(call.body, 'file');
      // All the rest is checked and stored at once, so that two uploads with one id make one version.
      const text = await textOfFile(file).catch(() => '');
      // The form sends text, so "3" has to become 3 before it is compared with a revision. "0"
      // isn't an empty string and becomes 0, the revision of a new document; a missing value stays
      // missing.
      const revision = optionalText(call.body, 'expectedRevision');
      const head = { ...record(call.body), expectedRevision: revision && Number(revision) };
      return takeIn(call, () => contentOfUpload(file, text), head);
    },

    'GET /knowledge/operations/{op}': (call) => intakeReply(versionOfOperation(call)),
    'POST /knowledge/operations/{op}/cancel-upload': (call) => cancel(versionOfOperation(call)),

    'GET /knowledge/operations/{op}/receipt': (call) => {
      const { op: operationId = '' } = call.params;
      const { kind, id } = operationOf(
        knowledge,
        visitor(world, call),
        operationId,
        'BASE',
        'VERSION',
      );
      const version = knowledge.versions.find((one) => one.id === id);
      // An operation of kind BASE matches no version, so its id is looked up among the bases. If
      // neither is there any more, the outcome is UNAVAILABLE.
      const baseId = version?.document.baseId ?? knowledge.bases.find((one) => one.id === id)?.id;
      return {
        protocolVersion: 1,
        operationId,
        kind,
        outcome: baseId ? 'RECORDED' : 'UNAVAILABLE',
        baseId: baseId ?? null,
        documentId: version?.document.id ?? null,
        versionId: version?.id ?? null,
        documentKind: version?.document.kind ?? null,
        state: version?.state ?? null,
      } satisfies Record<keyof ManagementOperationReceipt, unknown>;
    },

    'GET /knowledge/jobs/{id}': (call): IntakeJob => {
      const { id: versionId, state, publishedAt, job } = versionOfJob(call);
      // queuedAtMs is kept for the timing alone and is taken out of the reply.
      const { queuedAtMs, ...told } = job;
      const stage = state === 'READY' ? 'INDEX' : 'PARSE';
      return { ...told, versionId, state, stage, updatedAt: publishedAt ?? wireTime(queuedAtMs) };
    },

    'POST /knowledge/jobs/{id}/cancel': (call) => cancel(versionOfJob(call)),

    'POST /knowledge/jobs/{id}/retry': (call) => {
      const version = versionOfJob(call);
      const { job, document } = version;
      // Versions are stored newest first, so the first one is the latest.
      if (version.state !== 'FAILED' || version !== versionsOf(knowledge, document)[0]) {
        throw new Refusal(409, '只有最新一版处理失败时才能重试');
      }
      version.state = 'QUEUED';
      // errorCode has to be cleared, because processVersions sets it but doesn't reset it, and a
      // leftover code would fail the version again. The new queuedAtMs starts the full 2500 ms
      // anew.
      Object.assign(job, { attempts: job.attempts + 1, errorCode: null, queuedAtMs: clock.now() });
      return { queued: true, jobId: job.id };
    },
  };
}
