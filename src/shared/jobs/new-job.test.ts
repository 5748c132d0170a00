/*
 * Follows a new job from the server's reply through the form and its checks to the request, and
 * tests the limits for a picture.
 */
import { expect, test } from 'vitest';
import {
  EMPTY_LINK_FORM,
  jobImageFault,
  type NewJobForm,
  newJobFault,
  newJobFormFromExtraction,
  newJobRequest,
  readJobExtraction,
} from './new-job';

test('fields of the wrong kind don’t enter the form; the others do', () => {
  const found = readJobExtraction({
    company: { name: '远山' },
    position: '产品经理',
    jobType: 'FREELANCE',
    jdContent: ['一', '二'],
    deadline: '2026-02-30',
    applyUrl: 7,
    redactedCount: '2',
  });
  // 2026-02-30 has the right shape but is no real day, so the deadline stays empty. The category
  // is guessed from the title.
  expect(newJobFormFromExtraction(found, 'PASTE')).toEqual({
    ...EMPTY_LINK_FORM,
    position: '产品经理',
    positionCategory: 'product',
    sourceType: 'PASTE',
  });
  expect(readJobExtraction(null).position).toBe('');
});

// Each row changes a form that could be saved. The link is trimmed and its scheme may be in
// capitals.
test.each<[Partial<NewJobForm>, string | undefined]>([
  [{ position: ' ' }, 'jobs.add.positionRequired'],
  [{ applyUrl: 'ftp://a.example' }, 'jobs.add.urlInvalid'],
  [{ applyUrl: 'https://a.example/a b' }, 'jobs.add.urlInvalid'],
  [{ applyUrl: ' HTTPS://a.example ' }, undefined],
  [{ deadline: '下周五' }, 'jobs.add.deadlineInvalid'],
  [{ sourceType: 'SCREENSHOT', jdContent: '\n' }, 'jobs.add.jdRequired'],
])('a form with %j: %s', (fields, fault) => {
  expect(newJobFault({ ...EMPTY_LINK_FORM, position: '测试', ...fields })).toBe(fault);
});

test('blank texts are left out of the request, a blank link and date are null', () => {
  // toStrictEqual makes sure that the blank company has no key, not even an undefined one.
  expect(newJobRequest({ ...EMPTY_LINK_FORM, position: ' 测试 ', company: ' ' })).toStrictEqual({
    position: '测试',
    jobType: 'UNKNOWN',
    positionCategory: 'other',
    sourceType: 'LINK_ONLY',
    applyUrl: null,
    deadline: null,
  });
});

// Exactly 5 MiB still passes; one byte more doesn't. image/jpg gets as far as the size check, so
// its type is accepted.
test.each([
  ['image/webp', 5_242_880, undefined],
  ['image/jpg', 5_242_881, 'jobs.add.imageSize'],
  ['image/gif', 1, 'jobs.add.imageType'],
])('a picture of %s with %i bytes: %s', (type, size, fault) => {
  expect(jobImageFault({ type, size })).toBe(fault);
});
