/*
 * Checks when chosen base ids become a selection, when they are refused, and how a failed request
 * for the capabilities decides whether the entry shows. The shared caps and preview are valid as
 * they stand, and the table rows vary them or the ids. The error texts may be partial, since
 * toThrow looks for a string within the message.
 */
import { expect, test } from 'vitest';
import { knowledgeEntryVisible, probeKnowledge } from './probe';
import { prepareKnowledgeSelection } from './selection';

/**
 * The 4 and the 8 stand where a UUID has its version and variant, and the letter has to be a hex
 * digit.
 */
const id = (letter: string): string => `${letter.repeat(8)}-0000-4000-8000-000000000000`;
const [READY, PARTIAL, EMPTY] = [id('a'), id('b'), id('c')];

const caps = {
  protocolVersion: 1,
  acceptNewData: true,
  retrievalEnabled: true,
  selectionEnabled: true,
  generationAdmissionEnabled: false,
  hasData: true,
  supportedSelectionVersions: [1],
  supportedGenerationVersions: [1],
  maxSelectedBases: 3,
  limits: { bases: 3, qa: 1, files: 1, bytes: 1, characters: 1, qaCharacters: 1, personalFacts: 1 },
};

/**
 * The total is derived, so the counts agree: 2 ready and 1 excluded make 3. A row that needs a
 * wrong total overrides it.
 */
function base(id: string, state: string, ready: number, excluded: number, enabled = true) {
  const counts = { readyDocuments: ready, excludedDocuments: excluded };
  return { id, name: '项目', enabled, state, totalDocuments: ready + excluded, ...counts };
}

const preview = {
  protocolVersion: 1,
  observedAt: '2026-01-05T09:30:00.000Z',
  selectionEnabled: true,
  retrievalEnabled: true,
  routeAvailable: true,
  bases: [base(READY, 'READY', 5, 0), base(PARTIAL, 'PARTIAL', 2, 1), base(EMPTY, 'EMPTY', 0, 0)],
};

test('a choice keeps its order, and no choice needs no server', () => {
  expect(prepareKnowledgeSelection(caps, preview, [PARTIAL, READY])).toEqual({
    protocolVersion: 1,
    baseIds: [PARTIAL, READY],
  });
  // The empty choice returns before either reply is read, so null passes here.
  expect(prepareKnowledgeSelection(null, null, [])).toBeUndefined();
});

// Each list of ids sits in an array of its own, because test.each spreads a row into arguments.
// The rows are a repeated id, one id too many and a text that is no UUID.
test.each([[[READY, READY]], [[READY, PARTIAL, EMPTY, id('d')]], [['base-1']]])(
  'the ids %j are no choice',
  (ids) => {
    expect(() => prepareKnowledgeSelection(caps, preview, ids)).toThrow('KNOWLEDGE_INPUT_INVALID');
  },
);

// These replies are well-formed, or missing, but don't allow the choice now. The bases behind a
// closed route or switched off have 0 ready documents; with more, parsing would refuse them
// earlier with another error. The upper-case id shows that ids are compared letter for letter.
test.each<[string, unknown, unknown, string]>([
  ['an empty base', caps, preview, EMPTY],
  ['a base that is not listed', caps, preview, READY.toUpperCase()],
  ['a missing reply', caps, undefined, READY],
  ['selection switched off', { ...caps, selectionEnabled: false }, preview, READY],
  ['retrieval switched off', caps, { ...preview, retrievalEnabled: false }, READY],
  [
    'a route that is down',
    caps,
    { ...preview, routeAvailable: false, bases: [base(READY, 'ROUTE_UNAVAILABLE', 0, 5)] },
    READY,
  ],
  ['a disabled base', caps, { ...preview, bases: [base(READY, 'DISABLED', 0, 4, false)] }, READY],
])('%s asks for a new look', (_why, caps, preview, chosen) => {
  expect(() => prepareKnowledgeSelection(caps, preview, [chosen])).toThrow('SELECTION_RECHECK');
});

// Each row breaks one rule: 30 February is no day, and 5 ready with 0 excluded has to be READY,
// not PARTIAL.
test.each<[object, object]>([
  [{ maxSelectedBases: 5 }, {}],
  [{ supportedSelectionVersions: [1, 2] }, {}],
  [{ limits: { ...caps.limits, qa: -1 } }, {}],
  [{ hasData: 1 }, {}],
  [{}, { observedAt: '2026-02-30T00:00:00.000Z' }],
  [{}, { bases: [base(READY, 'READY', 1, 0), base(READY, 'READY', 1, 0)] }],
  [{}, { bases: [base(READY, 'PARTIAL', 5, 0)] }],
  [{}, { bases: [base(READY, 'DISABLED', 2, 0, false)] }],
  [{}, { bases: [{ ...base(READY, 'READY', 5, 0), totalDocuments: 4 }] }],
])('replies with %j and %j are refused', (inCaps, inPreview) => {
  const replies = [
    { ...caps, ...inCaps },
    { ...preview, ...inPreview },
  ] as const;
  expect(() => prepareKnowledgeSelection(...replies, [READY])).toThrow('PROTOCOL_INVALID');
});

// A status in the message outranks the error's own, so 500 there beats 404 beside it. A status
// given as a string doesn't count as one.
test.each([
  [new Error('KNOWLEDGE_HTTP_404'), false],
  [Object.assign(new Error('KNOWLEDGE_HTTP_500'), { status: 404 }), true],
  [{ status: 501 }, false],
  [{ status: '501' }, true],
])('after the failure %o the entry shows: %s', async (failure, isVisible) => {
  expect(knowledgeEntryVisible(await probeKnowledge(Promise.reject(failure)))).toBe(isVisible);
});
