/*
 * Runs destinationAfterInterview over a table in which each row holds a title, the facts handed in
 * and the expected destination, with undefined for staying on the open page.
 */
import { expect, test } from 'vitest';
import { destinationAfterInterview } from './after-interview';

const ENDED = '6f1c';

test.each([
  ['goes home when asked to', { notice: { home: true }, endedId: ENDED }, { path: '/' }],
  [
    'prepares the next one',
    { notice: { again: true }, endedId: ENDED },
    { path: '/interview-config' },
  ],
  ['opens its record', { notice: {}, endedId: ENDED }, { path: '/history/6f1c', state: {} }],
  [
    'opens its record and begins the review',
    { notice: { review: true }, endedId: ENDED },
    { path: '/history/6f1c', state: { startReview: true } },
  ],
  [
    'opens the records when nobody knows which it was',
    { notice: {}, endedId: null },
    { path: '/history' },
  ],
  [
    'stays where people read a record already',
    { notice: { review: true }, endedId: null, path: '/history/41' },
    undefined,
  ],
  [
    'opens one that ended while it was closed',
    { endedId: ENDED },
    { path: '/history/6f1c', state: {} },
  ],
  ['stays when it has missed nothing', { endedId: null }, undefined],
])('after an interview the main window %s', (_, facts, destination) => {
  // The facts are spread last, so a row without a path counts as being on '/'. Only the row at
  // '/history/41' brings its own: it has no endedId and is already below '/history', so even a
  // wish for a review leads nowhere.
  expect(destinationAfterInterview({ path: '/', ...facts })).toEqual(destination);
});
