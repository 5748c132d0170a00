/*
 * Checks how an answer is read on its way to the screen: why it was refused, whether a record ends
 * its stream, how its formulas are marked and how the first line of a choice is split. The formula
 * tables come as a pair, one of texts that must change and one of texts that must come back
 * exactly as they were.
 */
import { expect, test } from 'vitest';
import { answerFailureReasonFor, answerFailureView } from '#shared/interview/answer-failure';
import { normalizeMathDelimiters } from '#shared/interview/answer-math';
import { answerStreamTerminal } from '#shared/interview/answer-terminal';
import { parseChoiceAnswer } from '#shared/interview/choice-answer';
import { shortestRunMs } from '#shared/time/testing/shortest-run';

test.each([
  [401, 'CONTENT_BLOCKED', 'blocked'],
  [401, 'SESSION_REPLACED', 'replaced'],
  [401, undefined, 'auth'],
  [429, undefined, 'quota'],
  [503, 'OTHER', 'busy'],
  [500, undefined, 'network'],
])('a refusal %i %s is "%s"', (status, code, reason) => {
  expect(answerFailureReasonFor(status, code)).toBe(reason);
});

test('an unknown reason is shown as a network failure', () => {
  expect(answerFailureView('toString')).toMatchObject({ reason: 'network', action: 'retry' });
});

// An empty code doesn't end the stream. A blank message is dropped for an error but becomes an
// empty string for a skip, and 80 characters are cut to 60.
test.each([
  [{ chunk: '好', errorCode: '' }, undefined],
  [
    { errorCode: 'CONTENT_BLOCKED', message: '不行' },
    { kind: 'error', reason: 'blocked', message: '不行' },
  ],
  [
    { errorCode: 'OTHER', message: ' ' },
    { kind: 'error', reason: 'server' },
  ],
  [{ errorCode: 'QUESTION_INCOMPLETE' }, { kind: 'skip', skip: 'incomplete', message: '' }],
  [
    { errorCode: 'ANSWER_DUPLICATE', message: '同'.repeat(80) },
    { kind: 'skip', skip: 'duplicate', message: '同'.repeat(60) },
  ],
])('the record %j', (record, terminal) => {
  expect(answerStreamTerminal(record)).toEqual(terminal);
});

// The new lines repeat the margin of the line they come from, with list marks turned to blanks:
// behind "   - " they begin with five blanks. The ">" of a quotation is kept.
test.each([
  ['是 \\(a+b\\)。', '是 $$a+b$$。'],
  ['即\\[ x^2 \\]了', '即\n$$\nx^2\n$$\n了'],
  ['- 即\n  \\[\n  x\n  \\]\n- 了', '- 即\n  $$\n  x\n  $$\n- 了'],
  ['`\\(a\\)` \\(b\\)', '`\\(a\\)` $$b$$'],
  ['\\[\nx\n\\]，其中', '\n$$\nx\n$$\n，其中'],
  ['即\\[x +\n1 \\]', '即\n$$\nx +\n1\n$$\n'],
  ['> 即\n> $$x\n> + 1$$\n> 了', '> 即\n> $$\n> x\n> + 1\n> $$\n> 了'],
  [
    '1. 甲\n   - \\[\n     x\n     \\]\n\n     \\(y\\)',
    '1. 甲\n   - $$\n     x\n     $$\n\n     $$y$$',
  ],
  ['```\n\\(a\\)\n````\n\\(b\\)', '```\n\\(a\\)\n````\n$$b$$'],
])('the formulas of %j are rewritten', (text, rewritten) => {
  expect(normalizeMathDelimiters(text)).toBe(rewritten);
});

// Code depends on the list item around it: behind "- ", two of the six blanks belong to the item,
// and the four left over make code. A display without an end stays as it is because the text isn't
// said to be growing.
test.each([
  '\\( \\)',
  '\\($$\\)',
  '\\(a\nb\\)',
  '``x` \\(a\\)',
  '~~~\n```\n\\(a\\)',
  '\t\\(a\\)',
  '```\n\\[\na\n\\]\n```',
  '\\[\n```\n\\]\n```',
  '\\[\na',
  '$$a$$\n\n$$b$$',
  '- 甲\n\n      \\[\n      a\n      \\]',
  '- 甲\n\n  - ```\n    \\(a\\)\n    ```',
])('%j holds no formula', (text) => expect(normalizeMathDelimiters(text)).toBe(text));

// Comparing two runs rather than setting a limit in milliseconds keeps the speed of the machine
// out of it. The four blanks send each line through the lookup of its list item.
test('the formulas of a long list take hardly longer than those of a plain text', () => {
  const msFor = (line: string): number => {
    const text = line.repeat(5000);
    return shortestRunMs(() => normalizeMathDelimiters(text, true));
  };
  // Reading the text from its beginning for each line would take hundreds of times as long.
  expect(msFor('    即 \\(a+b\\)\n')).toBeLessThan(30 * msFor('即 \\(a+b\\) 了\n'));
});

// A line break or the flag for a finished text settles the line; without either, the result is
// `null`. The last two texts are finished, so it is the letter "I" and the single hyphen that rule
// them out.
test('the first line of a choice is read once it can no longer grow', () => {
  const line = '答案：A、C（多选） —— 两者都对 ';
  const choice = { letters: ['A', 'C'], note: '多选', reason: '两者都对' };
  expect(parseChoiceAnswer(`\n${line}\n \n  解析`, false)).toEqual({ ...choice, rest: '  解析' });
  expect(parseChoiceAnswer(line, true)).toEqual({ ...choice, rest: '' });
  expect(parseChoiceAnswer(line, false)).toBeNull();
  expect(parseChoiceAnswer('答案：I —— 不对', true)).toBeNull();
  expect(parseChoiceAnswer('答案：A - 不对', true)).toBeNull();
});
