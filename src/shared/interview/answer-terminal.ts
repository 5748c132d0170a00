import { isRecord } from '#shared/base/is-record';

/** The notice of a skipped answer has one line of the status row. */
const SKIP_MESSAGE_MAX = 60;

type AnswerSkipKind = 'incomplete' | 'duplicate';

type AnswerStreamTerminal =
  | { kind: 'error'; reason: 'blocked' | 'server'; message: string | undefined }
  | { kind: 'skip'; skip: AnswerSkipKind; message: string };

function answerSkipKind(code: unknown): AnswerSkipKind | undefined {
  if (code === 'QUESTION_INCOMPLETE') return 'incomplete';
  return code === 'ANSWER_DUPLICATE' ? 'duplicate' : undefined;
}

/** How a record ends its answer stream without an answer; nothing for one that doesn't. */
export function answerStreamTerminal(record: unknown): AnswerStreamTerminal | undefined {
  if (!isRecord(record)) return undefined;
  const { errorCode, message: said } = record;
  if (typeof errorCode !== 'string' || !errorCode) return undefined;
  const message = typeof said === 'string' && said.trim() ? said : undefined;
  const skip = answerSkipKind(errorCode);
  if (skip) return { kind: 'skip', skip, message: (message ?? '').slice(0, SKIP_MESSAGE_MAX) };
  return { kind: 'error', reason: errorCode === 'CONTENT_BLOCKED' ? 'blocked' : 'server', message };
}
