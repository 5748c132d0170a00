import { aigcMetadata } from '#shared/aigc/metadata';
import { isRecord } from '#shared/base/is-record';

const EXPORT_PAGE_SIZE = 100;
const EXPORT_MAX_PAGES = 200;

const INTERVIEW_EXPORT_NOTICE =
  '本文件为 Quorvel 面试记录导出。标有 aiGenerated: true 的内容（参考回答、评估、复盘报告）由人工智能生成，仅供参考；题目原话为语音识别转写，不属于 AI 生成内容。请勿删除或篡改 AIGC 与 aiGenerated 标识。';

/** What a machine has written as a whole. */
const AI_OBJECT_KEYS = ['report', 'evaluation'];
/** Not the question: that is what a person has said. */
const QA_AI_FIELDS = ['aiAnswer'];

interface InterviewList {
  data: unknown[];
  total: number;
}

/** A part of the list is missing, and a file would look as if it weren't. */
class ExportIncompleteError extends Error {
  override readonly name = 'ExportIncompleteError';

  constructor(options?: ErrorOptions) {
    super('EXPORT_INCOMPLETE', options);
  }
}

export async function fetchAllInterviews(
  getPage: (page: number, pageSize: number) => Promise<unknown>,
): Promise<InterviewList> {
  const data: unknown[] = [];
  // An interview that begins meanwhile pushes a row on to the next page.
  const seen = new Set<string>();
  let total = Number.POSITIVE_INFINITY;

  for (let page = 1; page <= EXPORT_MAX_PAGES; page++) {
    const reply = await getPage(page, EXPORT_PAGE_SIZE)
      .then(readPage)
      .catch((cause: unknown) => {
        throw page === 1 ? cause : new ExportIncompleteError({ cause });
      });
    total = reply.total ?? total;
    for (const row of reply.rows) {
      if (isRecord(row) && typeof row.id === 'string') {
        if (seen.has(row.id)) continue;
        seen.add(row.id);
      }
      data.push(row);
    }
    if (reply.rows.length < EXPORT_PAGE_SIZE || data.length >= total) {
      return { data, total: Number.isFinite(total) ? total : data.length };
    }
  }
  throw new ExportIncompleteError();
}

function readPage(reply: unknown): { rows: unknown[]; total: number | undefined } {
  if (!isRecord(reply) || !Array.isArray(reply.data)) throw new Error('EXPORT_BAD_RESPONSE');
  const { data, total } = reply;
  return { rows: data, total: Number.isFinite(total) ? Number(total) : undefined };
}

/** The records as the server gave them, with a mark on whatever a machine has written. */
export function buildInterviewExport(raw: unknown, producerCode = ''): Record<string, unknown> {
  const label = { notice: INTERVIEW_EXPORT_NOTICE, AIGC: aigcMetadata('', producerCode) };
  if (!isRecord(raw)) return { ...label, data: raw };
  return {
    ...label,
    ...raw,
    ...(Array.isArray(raw.data) && { data: raw.data.map(markInterview) }),
  };
}

function markInterview(interview: unknown): unknown {
  if (!isRecord(interview)) return interview;
  const marked = { ...interview };
  for (const key of AI_OBJECT_KEYS) {
    const part = interview[key];
    if (isRecord(part)) marked[key] = { ...part, aiGenerated: true };
  }
  if (Array.isArray(interview.qaRecords)) marked.qaRecords = interview.qaRecords.map(markAnswer);
  return marked;
}

function markAnswer(qa: unknown): unknown {
  if (!isRecord(qa)) return qa;
  const aiGeneratedFields = QA_AI_FIELDS.filter((name) => typeof qa[name] === 'string' && qa[name]);
  return aiGeneratedFields.length > 0 ? { ...qa, aiGenerated: true, aiGeneratedFields } : qa;
}
