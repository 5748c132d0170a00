/*
 * Checks a personal fact in both directions: what is let out as a request, and what is accepted as
 * a reply. One sound request and one sound stored fact describe the same passage, and the tests
 * spread small changes over them, so a case differs from a valid one just in what it names.
 * Refused input throws KNOWLEDGE_INPUT_INVALID, a refused reply KNOWLEDGE_PROTOCOL_INVALID.
 */
import { expect, test } from 'vitest';
import {
  type PersonalFactInput,
  parseFactOperation,
  parsePersonalFact,
  parsePersonalFactPage,
  parseResumeProjects,
  personalFactInput,
  repeatsInput,
} from './facts';

const PROJECT = `project-${'a'.repeat(64)}`;
const INVALID = 'KNOWLEDGE_PROTOCOL_INVALID';
const told = { project: '结算台', role: '负责人', endedOn: null };
/**
 * The offsets and the excerpt have to agree: 5 - 2 = 3, the length of the excerpt. A case that
 * changes one of them alone breaks that rule.
 */
const INPUT: PersonalFactInput = {
  ...told,
  operationId: 'op',
  start: 2,
  end: 5,
  expectedExcerpt: '我做的',
  startedOn: '2024-03-01',
};
const FACT = {
  ...told,
  id: 'f1',
  ownerId: 'me',
  versionId: 'v1',
  startOffset: 2,
  endOffset: 5,
  excerpt: '我做的',
  startedOn: '2024-03-01T00:00:00.000Z',
  confirmedAt: '2026-01-05T09:30:00.000Z',
  revokedAt: null,
  boundResumeId: null,
  resumeProjectId: null,
};
/**
 * Owner and version stay fixed at "me" and "v1", so a changed ownerId or versionId no longer fits
 * what was asked for.
 */
const factWith = (change: object) => parsePersonalFact({ ...FACT, ...change }, 'me', 'v1');

test('a fact is sent trimmed, and may last a single day', () => {
  const oneDay = { ...INPUT, endedOn: INPUT.startedOn };
  expect(personalFactInput({ ...oneDay, project: ' 结算台\u3000' })).toEqual(oneDay);
});

// 2024-02-29 exists but lies before the start, while 2023-02-29 is no day at all. The offsets
// 99,998 and 100,001 still differ by 3, so it is their ceiling that refuses them, not the excerpt.
test.each<object>([
  { endedOn: '2024-02-29' },
  { endedOn: undefined },
  { startedOn: '2023-02-29' },
  { end: 6 },
  { start: 99_998, end: 100_001 },
  { role: ' \u3000' },
  { resumeId: 'r1' },
  { resumeId: null, resumeProjectId: null },
  { resumeId: 'r'.repeat(101), resumeProjectId: PROJECT },
])('a fact with %j is not sent', (change) => {
  expect(() => personalFactInput({ ...INPUT, ...change })).toThrow('KNOWLEDGE_INPUT_INVALID');
});

// The untouched fact repeats the request although it holds null where the request has no résumé at
// all.
test.each([
  [{}, 'UNBOUND', true],
  [{ role: '成员' }, 'UNBOUND', false],
  [{ resumeProjectId: 'old' }, 'LEGACY_UNTRUSTED', false],
  [{ boundResumeId: 'r1', resumeProjectId: PROJECT }, 'RESUME_REFERENCE', false],
])('a stored fact with %j is %s; it repeats the request: %s', (change, status, repeats) => {
  const fact = factWith(change);
  expect([fact.bindingStatus, repeatsInput(fact, INPUT)]).toEqual([status, repeats]);
});

test.each([
  { ownerId: 'other' },
  { versionId: 'v2' },
  { excerpt: '我做' },
  { startedOn: '2024-03-01T08:00:00.000Z' },
  { endedOn: '2024-02-29T00:00:00.000Z' },
  { boundResumeId: 'r1', resumeProjectId: 'old' },
])('a stored fact with %j is refused', (change) => {
  expect(() => factWith(change)).toThrow(INVALID);
});

test('a page of facts goes on behind its cursor and names its last', () => {
  // The page holds just f1, so f1 is the one cursor that can follow it. Asked for behind f1, the
  // same page would repeat what was already read.
  const page = (nextCursor: string, cursor?: string) => () =>
    parsePersonalFactPage(
      { protocolVersion: 1, documentId: 'd1', versionId: 'v1', facts: [FACT], nextCursor },
      'me',
      'd1',
      'v1',
      cursor,
    );
  expect(page('f1')).not.toThrow();
  expect(page('f2')).toThrow(INVALID);
  expect(page('f1', 'f1')).toThrow(INVALID);
});

test('the projects of a résumé are 200 at most, and none when it is unavailable', () => {
  const project = { id: PROJECT, name: '结算台', role: '负责人', period: '' };
  // One project and 199 unavailable ones make exactly 200; the first change below makes 201.
  const sound = { resumeId: 'r1', status: 'AVAILABLE', projects: [project], unavailableCount: 199 };
  expect(parseResumeProjects(sound, 'r1')).toEqual(sound);
  for (const change of [
    { unavailableCount: 200 },
    { status: 'UNAVAILABLE', projects: [], unavailableCount: 1 },
    { projects: [project, project], unavailableCount: 0 },
  ]) {
    expect(() => parseResumeProjects({ ...sound, ...change }, 'r1')).toThrow(INVALID);
  }
});

test('the outcome of a confirmation names the version that was asked about, or nothing at all', () => {
  const ids = { baseId: 'b1', documentId: 'd1', versionId: 'v1' };
  const revoked = {
    protocolVersion: 1,
    operationId: 'op',
    outcome: 'REVOKED',
    sourceStatus: 'CURRENT',
    factId: 'f1',
    ...ids,
  };
  // An unavailable outcome carries null in each of these members; a single id left in it, as in
  // the last case, is refused.
  const gone = {
    outcome: 'UNAVAILABLE',
    sourceStatus: null,
    factId: null,
    baseId: null,
    documentId: null,
    versionId: null,
  };
  const read = (change: object) => () =>
    parseFactOperation({ ...revoked, ...change }, 'op', { ...ids, kind: 'QA' });
  expect(read({})).not.toThrow();
  expect(read(gone)).not.toThrow();
  expect(read({ documentId: 'd2' })).toThrow(INVALID);
  expect(read({ ...gone, factId: 'f1' })).toThrow(INVALID);
});
