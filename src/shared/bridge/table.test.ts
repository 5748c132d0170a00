import { expect, test } from 'vitest';
import { EVENTS, MESSAGES, REQUESTS } from '#shared/bridge/table';

test('every message has one name, written as family and action, and stands in one list', () => {
  const names = [REQUESTS, MESSAGES, EVENTS].flatMap((rows) => Object.keys(rows));

  expect(names.filter((name) => !/^[a-z]+(-[a-z]+)*:[a-z]+(-[a-z]+)*$/.test(name))).toEqual([]);
  expect(names.filter((name, at) => names.indexOf(name) !== at)).toEqual([]);
});
