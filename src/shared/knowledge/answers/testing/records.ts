/** Sound records as the server sends them, for tests to spoil. */

export const id = (n: number): string => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`;

export const INTERVIEW = id(901);
export const GENERATION = id(902);
export const QA = id(903);
export const REVISION = id(904);
export const OPERATION = id(1);
export const TIME = '2026-01-05T09:30:00.000Z';

/**
 * `more` is spread last, so a test replaces or spoils single fields and keeps the rest sound.
 */
export const qa = (more: object = {}) => ({
  id: QA,
  answerRevisionId: REVISION,
  roundNumber: 1,
  questionText: '问',
  aiAnswer: '答',
  sourceType: 'voice' as const,
  createdAt: TIME,
  ...more,
});

/**
 * The fields that answers, expansions and retries share. Only DISPATCHED leaves finishedAt null;
 * with any other state it gets a time.
 */
const operation = (state: string) => ({
  protocolVersion: 1,
  operationId: OPERATION,
  generationId: GENERATION,
  state,
  failureCode: null,
  leaseExpired: false,
  expiresAt: TIME,
  finishedAt: state === 'DISPATCHED' ? null : TIME,
});

/**
 * The qa follows the state: status('FAILED') has a null qa and a finishedAt. What `more` names
 * wins over both.
 */
export const status = (state = 'COMPLETED', more: object = {}) => ({
  ...operation(state),
  qa: state === 'COMPLETED' ? qa() : null,
  ...more,
});

/**
 * Built on operation() and not on status(), so it has no qa field; its result is in `expansion`.
 */
export const expansionStatus = (more: object = {}) => ({
  ...operation('COMPLETED'),
  kind: 'EXPANSION',
  parentQaId: QA,
  conceptText: '幂等',
  action: 'example',
  expansion: { id: id(905), aiAnswer: '展开', createdAt: TIME },
  ...more,
});

/**
 * The qa keeps its id while its revision moves from id(904) to id(906). revisionId repeats the
 * revision of the qa, so a test that changes just one of the two makes them disagree.
 */
export const retryStatus = (more: object = {}) => ({
  ...status(),
  qa: qa({ sourceType: 'screenshot', answerRevisionId: id(906), aiAnswer: '新答' }),
  qaId: QA,
  previousRevisionId: REVISION,
  revisionId: id(906),
  ...more,
});

export const proof = (kind: string) => ({
  protocolVersion: 1,
  operationId: OPERATION,
  interviewId: INTERVIEW,
  kind,
  closedAt: TIME,
});

export const event = (type: string, more: object = {}) => ({
  type,
  protocolVersion: 1,
  operationId: OPERATION,
  generationId: GENERATION,
  ...more,
});
