/*
 * Tests the parsers of documents, versions, jobs and pages by starting from one sound reply and
 * changing one thing at a time. The sound records sit on the limits where they can, so that the
 * refused cases lie just one step beyond. The helpers called `read` wrap a changed part into a
 * whole reply and fix what the caller expects, which leaves the change as the reason for a
 * refusal.
 */
import { describe, expect, test } from 'vitest';
import {
  parseDocumentPage,
  parseDocumentVersionPage,
  parseIntakeJob,
  parseIntakeResult,
  parseManagedDocument,
} from './documents';

const INVALID = 'KNOWLEDGE_PROTOCOL_INVALID';
const AT = '2024-01-01T00:00:00.000Z';
const QA = { baseId: 'base', kind: 'QA', documentId: 'doc' } as const;

/**
 * The blanks around the title and the updatedAt of 30 February, 24:00, are meant to pass and to
 * come back unchanged.
 */
const kept = {
  id: 'doc',
  baseId: 'base',
  kind: 'QA',
  title: ' 缓存 ',
  revision: 0,
  enabled: true,
  currentVersionId: 'v1',
  createdAt: AT,
  updatedAt: '2024-02-30T24:00:00.000Z',
};
/**
 * The two added fields are checked by the parser and then left out of its result.
 */
const document = { ...kept, ownerId: 'me', deletedAt: null };

/**
 * The id follows the number by default, so summary(1) is the version "v1" that `kept` names as its
 * current one.
 */
function summary(number: number, state = 'READY', id = `v${number}`) {
  return { id, number, state, fileName: null, byteSize: 0, publishedAt: null, createdAt: AT };
}

describe('a document', () => {
  test('keeps its own fields and no others', () => {
    // toStrictEqual also fails on a surplus key whose value is undefined, so nothing of `secret`,
    // ownerId or deletedAt may linger.
    expect(parseManagedDocument({ ...document, secret: 1 }, 'me', QA)).toStrictEqual(kept);
  });

  // An undefined value stands for a field that is missing: deletedAt must be null, and
  // currentVersionId may be null but not absent. The id of 129 characters is one too long.
  test.each([
    { ownerId: 'somebody' },
    { baseId: 'other' },
    { kind: 'FILE' },
    { id: 'other' },
    { deletedAt: AT },
    { deletedAt: undefined },
    { currentVersionId: undefined },
    { currentVersionId: 'a.b' },
    { currentVersionId: 'v'.repeat(129) },
    { title: '\u3000' },
    { revision: 1.5 },
    { createdAt: '2024-01-01T00:00:00Z' },
    { createdAt: '2024-13-01T00:00:00.000Z' },
  ])('is refused with %j', (fault) => {
    expect(() => parseManagedDocument({ ...document, ...fault }, 'me', QA)).toThrow(INVALID);
  });
});

describe('a version', () => {
  // Everything here is at its limit: 200 + 4800 characters make 5000, the section ends at the
  // text's length of 4, and 10,485,760 bytes are 10 * 1024 * 1024.
  const pair = {
    ...summary(1),
    question: '问'.repeat(200),
    answer: '答'.repeat(4800),
    text: 'abcd',
    sourceSections: [{ start: 0, end: 4 }],
    parserVersion: null,
    mimeType: null,
    byteSize: 10_485_760,
  };
  // A file name of one blank is accepted, while an empty one is refused below.
  const file = { question: null, answer: null, fileName: ' ', mimeType: 'text/plain' };
  // The kind goes into both the document and the expectation, so the two agree and only `change`
  // can cause a refusal.
  const read = (kind: 'QA' | 'FILE', change: object) =>
    parseIntakeResult(
      { document: { ...document, kind }, version: { ...pair, ...change }, jobId: null },
      'me',
      { ...QA, kind, versionId: 'v1' },
    );

  test('is read up to its limits', () => {
    expect(read('QA', {})).toStrictEqual({ document: kept, version: pair, jobId: null });
    expect(read('FILE', file).version.fileName).toBe(' ');
  });

  // The answer of 4801 characters is within its own limit of 5000 but makes 5001 with the
  // question. An empty list of sections still needs a text, and a page may be left out but not be
  // null.
  test.each<[string, 'QA' | 'FILE', object]>([
    ['another id', 'QA', { id: 'v2' }],
    ['one character too many', 'QA', { answer: '答'.repeat(4801) }],
    ['a blank answer', 'QA', { answer: ' ' }],
    ['an empty file name', 'QA', { fileName: '' }],
    ['one byte too many', 'QA', { byteSize: 10_485_761 }],
    ['a deletion under way', 'QA', { state: 'DELETING' }],
    ['sections of no text', 'QA', { text: null, sourceSections: [] }],
    ['an empty section', 'QA', { sourceSections: [{ start: 2, end: 2 }] }],
    ['a section past the text', 'QA', { sourceSections: [{ start: 0, end: 5 }] }],
    ['a page of null', 'QA', { sourceSections: [{ start: 0, end: 1, page: null }] }],
    ['an empty file name', 'FILE', { ...file, fileName: '' }],
    ['an empty question', 'FILE', { ...file, question: '' }],
  ])('with %s is refused as %s', (_fault, kind, change) => {
    expect(() => read(kind, change)).toThrow(INVALID);
  });
});

test('a job is the one that was asked for', () => {
  // A job may be DELETED, although a version in that state is refused.
  const job = { id: 'j', versionId: 'v1', state: 'DELETED', attempts: 0, stage: 'INDEX' };
  const reply = { ...job, errorCode: null, updatedAt: AT };
  expect(parseIntakeJob(reply, 'j', 'v1')).toEqual(reply);
  expect(() => parseIntakeJob(reply, 'j', 'v2')).toThrow(INVALID);
  expect(() => parseIntakeJob({ ...reply, errorCode: 'oops' }, 'j', 'v1')).toThrow(INVALID);
});

describe('a page of documents', () => {
  // The latest version may have failed while an older one, still READY, remains the current one.
  const entry = { ...document, currentVersion: summary(1), latestVersion: summary(2, 'FAILED') };
  // The request is taken to have been sent with the cursor "cursor", so an entry with that id
  // would be a repeat.
  const read = (list: object[], nextCursor: string | null = null) =>
    parseDocumentPage({ protocolVersion: 1, list, nextCursor }, 'me', 'base', 'cursor');

  test('lists documents with and without a current version', () => {
    // Without a current version both currentVersionId and currentVersion have to be null; changing
    // just one is refused below.
    const fresh = { ...entry, id: 'new', currentVersionId: null, currentVersion: null };
    const page = read([entry, fresh], 'new');
    expect(page.list.map(({ currentVersion }) => currentVersion?.id)).toEqual(['v1', undefined]);
  });

  // The 31 entries have distinct ids, so only their count, one above the page size, is at fault.
  // The "twin" has the number of the current version but another id.
  test.each<[string, object[], string?]>([
    ['31 entries', Array.from({ length: 31 }, (_, n) => ({ ...entry, id: `d${n}` }))],
    ['an entry twice', [entry, entry]],
    ['the cursor again', [{ ...entry, id: 'cursor' }]],
    ['a cursor that is not its last entry', [entry], 'other'],
    ['a cursor and nothing else', [], 'doc'],
    ['another current version', [{ ...entry, currentVersion: null }]],
    ['an unready current version', [{ ...entry, currentVersion: summary(1, 'PROCESSING') }]],
    ['no latest version', [{ ...entry, latestVersion: null }]],
    ['two versions of one number', [{ ...entry, latestVersion: summary(1, 'READY', 'twin') }]],
  ])('is refused with %s', (_fault, list, nextCursor) => {
    expect(() => read(list, nextCursor)).toThrow(INVALID);
  });
});

describe('a page of versions', () => {
  const read = (versions: object[], nextBeforeNumber: number | null = null, before?: number) =>
    parseDocumentVersionPage(
      { protocolVersion: 1, document, versions, nextBeforeNumber },
      'me',
      QA,
      before,
    );

  test('counts down', () => {
    // The largest number accepted is 2 ** 31 - 1. Gaps between the numbers are fine, and the next
    // number has to be that of the last entry.
    expect(read([summary(2 ** 31 - 1), summary(1)], 1).versions).toHaveLength(2);
  });

  // In 5, 3, 4 the last number fails, as 4 is not below 3. A page asked for below 5 may not
  // contain 5 itself.
  test.each<[string, Parameters<typeof read>]>([
    ['a number out of order', [[summary(5), summary(3), summary(4)]]],
    ['the number asked below', [[summary(5)], null, 5]],
    ['a number too large', [[summary(2 ** 31)]]],
    ['an id twice', [[summary(3), summary(2, 'READY', 'v3')]]],
    ['a deleted version', [[summary(2, 'DELETED')]]],
    ['an unready current version', [[summary(1, 'FAILED')]]],
    ['a next number that is not its last', [[summary(3), summary(2)], 3]],
  ])('is refused with %s', (_fault, page) => {
    expect(() => read(...page)).toThrow(INVALID);
  });
});
