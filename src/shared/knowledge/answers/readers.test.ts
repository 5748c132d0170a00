/*
 * Checks the readers that turn raw server records into typed values, together with the screenshot
 * answer cache and the matching of selections. The tables start from sound fixtures and change a
 * detail, such as an id, a cursor or a state, so that a refusal can be traced to it. A sound
 * record has to come back equal to what went in or to its known members, and a contradictory one
 * has to throw the shared protocol code. The cache is the exception: it turns an answer away
 * silently, so its test looks at what it still holds.
 */
import { describe, expect, test } from 'vitest';
import { KnowledgeScreenshotAnswerCache, matchesAnswerSelection } from './identity';
import { parseAnswerRevision, parseAnswerRevisionPage } from './revisions';
import { parseAnswerSources, parseExpansionSources } from './sources';
import {
  parseKnowledgeExpansionStatus,
  parseKnowledgeScreenshotRetryStatus,
  parseKnowledgeStatus,
} from './status';
import {
  expansionStatus,
  GENERATION,
  INTERVIEW,
  id,
  OPERATION,
  QA,
  qa,
  REVISION,
  retryStatus,
  status,
  TIME,
} from './testing/records';

const INVALID = 'KNOWLEDGE_PROTOCOL_INVALID';

describe('a status', () => {
  // Short names let a row of the table below carry its reader as a column, next to the value it
  // must refuse.
  const [answer, expansion, retry] = [
    parseKnowledgeStatus,
    parseKnowledgeExpansionStatus,
    parseKnowledgeScreenshotRetryStatus,
  ];

  test('is read without what it carries beyond its own members', () => {
    // `kind` and `more` are the surplus here; both must be gone from the result, while a surplus
    // member alone is no reason to refuse a status.
    expect(answer(status('COMPLETED', { kind: 'TEXT', more: 1 }), OPERATION)).toEqual(status());
    // A null parent revision is a legal value for an expansion and is kept as null, unlike the
    // null answer revision that the table below refuses.
    const ofOldAnswer = expansionStatus({ parentAnswerRevisionId: null });
    expect(expansion(ofOldAnswer, OPERATION)).toEqual(ofOldAnswer);
    expect(retry(retryStatus(), OPERATION)).toEqual(retryStatus());
  });

  // An absent member and a null one are different faults: a running status must carry `qa: null`,
  // so both a filled `qa` and an undefined one are refused.
  test.each([
    ['of another operation', answer, status('FAILED', { operationId: id(2) })],
    ['of another generation', answer, status('FAILED', { generationId: id(2) })],
    ['that has ended at no time', answer, status('FAILED', { finishedAt: null })],
    ['that is completed without an answer', answer, status('COMPLETED', { qa: null })],
    ['that runs and has an answer', answer, status('DISPATCHED', { qa: qa() })],
    ['that leaves its answer out', answer, status('DISPATCHED', { qa: undefined })],
    ['with a blank answer', answer, status('COMPLETED', { qa: qa({ aiAnswer: ' ' }) })],
    ['with a null revision', answer, status('COMPLETED', { qa: qa({ answerRevisionId: null }) })],
    ['of an answer with an expansion', answer, status('FAILED', { expansion: null })],
    ['of an expansion with an answer', expansion, expansionStatus({ qa: null })],
    ['of an expansion that failed with a result', expansion, expansionStatus({ state: 'FAILED' })],
    ['of a retry that changed nothing', retry, retryStatus({ previousRevisionId: id(906) })],
    ['of a retry of another answer', retry, retryStatus({ qaId: id(2) })],
    ['of a failed retry with a revision', retry, retryStatus(status('FAILED'))],
  ])('%s is refused', (_, parse, value) => {
    // The expected generation is passed as well, because the row with generation id(2) can be
    // found wrong only by comparing it with GENERATION.
    expect(() => parse(value, OPERATION, GENERATION)).toThrow(INVALID);
  });
});

describe('the sources of an answer', () => {
  // The range has to fit the excerpt: 5 to 7 spans two characters, as many as the excerpt has. The
  // row below with `end: 8` claims three for the same text and is refused. An empty title and an
  // empty page list are accepted.
  const detail = {
    documentId: id(5),
    title: '',
    versionNumber: 1,
    excerpt: '原文',
    start: 5,
    end: 7,
    pages: [],
  };
  const there = (label = 'K1', more = {}) => ({
    label,
    supplied: true,
    declared: false,
    availability: 'AVAILABLE',
    detail: { ...detail, ...more },
  });
  // Labelled K2 so that it can stand beside K1, since two sources with one label are refused. An
  // unavailable source must have a null detail, as the last row of the table shows.
  const gone = { ...there('K2'), availability: 'UNAVAILABLE', detail: null };
  const record = (status: string, sources: object[]) => ({
    protocolVersion: 1,
    status,
    semanticSupport: 'NOT_EVALUATED',
    retrievalStatus: null,
    sources,
  });
  const ids = { qaId: QA, revisionId: REVISION };

  // The overall status has to agree with the list. AVAILABLE needs at least one source and none
  // that is gone, PARTIAL needs both sorts, and UNAVAILABLE is sound with an empty list. LEGACY
  // fails here because the record names a revision; the next test reads it with a null one.
  test.each([
    ['AVAILABLE', [there()], true],
    ['PARTIAL', [there(), gone], true],
    ['UNAVAILABLE', [], true],
    ['AVAILABLE', [], false],
    ['AVAILABLE', [there(), gone], false],
    ['PARTIAL', [there()], false],
    ['NO_SOURCES', [gone], false],
    ['LEGACY', [], false],
    ['AVAILABLE', [there(), there()], false],
    ['AVAILABLE', [there('K6')], false],
    ['AVAILABLE', [there('K1', { end: 8 })], false],
    ['UNAVAILABLE', [{ ...gone, detail }], false],
  ])('%s with the sources of case %# are sound or not', (status, sources, isSound) => {
    const raw = { ...record(status, sources), ...ids };
    const read = () => parseAnswerSources(raw, QA, REVISION);
    if (isSound) expect(read()).toEqual(raw);
    else expect(read).toThrow(INVALID);
  });

  test('must be those that were asked for', () => {
    const legacy = record('LEGACY', []);
    expect(parseAnswerSources({ ...legacy, qaId: QA, revisionId: null }, QA, null).status).toBe(
      'LEGACY',
    );
    expect(parseExpansionSources({ ...legacy, expansionId: QA }, QA).status).toBe('LEGACY');
    // The record names REVISION but the caller asked for null, so a mismatch is refused even where
    // one side is null.
    expect(() => parseAnswerSources({ ...legacy, ...ids }, QA, null)).toThrow(INVALID);
    // An expansion's sources are named by `expansionId` alone, and a `qaId` beside it is refused
    // even when it is null.
    expect(() => parseExpansionSources({ ...legacy, expansionId: QA, qaId: null }, QA)).toThrow(
      INVALID,
    );
  });
});

describe('revisions', () => {
  // Names id(7) as the current revision, while the test below reads REVISION. `isCurrent: true`
  // would therefore contradict the head, and only false is believed.
  const head = { protocolVersion: 1, interviewId: INTERVIEW, currentAnswerRevisionId: id(7) };

  test('one of them may be outdated, but must not say otherwise', () => {
    const read = (isCurrent: boolean) =>
      parseAnswerRevision({ ...head, qa: qa(), isCurrent }, INTERVIEW, QA, REVISION);
    expect(read(false)).toEqual({ qa: qa(), isCurrent: false, currentAnswerRevisionId: id(7) });
    expect(() => read(true)).toThrow(INVALID);
  });

  // Counts down without gaps: downFrom(29, 20) gives 29 to 10, and downFrom(29, 19) gives 29 to
  // 11.
  const downFrom = (first: number, length: number) => Array.from({ length }, (_, at) => first - at);

  // A page that goes on must be full, with 20 rows, and its cursor must be its last number: 29 to
  // 10 goes on before 10, not before 9, and 19 rows can't go on at all. Numbers must fall, which
  // [4, 5] breaks, and must lie below the 30 that was asked for.
  test.each([
    [[], null, true],
    [downFrom(29, 20), 10, true],
    [downFrom(29, 19), 11, false],
    [downFrom(29, 20), 9, false],
    [[4, 5], null, false],
    [[30], null, false],
  ])('a page before 30 of %j that goes on before %j is sound: %s', (numbers, next, isSound) => {
    const revisions = numbers.map((n) => ({ id: id(n), revisionNumber: n, createdAt: TIME }));
    const page = { ...head, qaId: QA, revisions, nextBeforeRevision: next };
    const read = () => parseAnswerRevisionPage(page, INTERVIEW, QA, 30);
    if (isSound) expect(read()).toEqual(page);
    else expect(read).toThrow(INVALID);
  });

  test('the cache takes a new one only from who names the old one, and no spoken answer', () => {
    const cache = new KnowledgeScreenshotAnswerCache();
    const shot = (n: number, more = {}) =>
      qa({ sourceType: 'screenshot', answerRevisionId: id(n), ...more });
    // Shows which revisions the cache would still hand out for this answer; an empty result would
    // mean that nothing was taken.
    const held = () => [1, 2, 904].filter((n) => cache.read(QA, id(n)));
    cache.remember(qa());
    cache.remember(shot(1));
    cache.remember(shot(2));
    // Names the old revision correctly and differs from the accepted call further down only in its
    // round, so the round is what keeps it out.
    cache.remember(shot(2, { roundNumber: 2 }), id(1));
    expect(held()).toEqual([1]);
    // Takes the place of revision 1 instead of joining it, which is why only 2 is held afterwards.
    cache.remember(shot(2), id(1));
    expect(held()).toEqual([2]);
  });

  test('a selection belongs to one of them', () => {
    const seen = { interviewId: INTERVIEW, roundNum: 1, qaId: QA, answerRevisionId: REVISION };
    // Without a revision there is nothing to match on, so even the same object compared with
    // itself must give false.
    const without = { ...seen, answerRevisionId: undefined };
    expect([
      matchesAnswerSelection(seen, { ...seen }),
      matchesAnswerSelection(seen, { ...seen, answerRevisionId: id(2) }),
      matchesAnswerSelection(without, without),
    ]).toEqual([true, false, false]);
  });
});
