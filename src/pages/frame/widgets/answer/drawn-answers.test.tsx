import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { render } from '@testing-library/react';
import { expect, test } from 'vitest';
import { MemoMarkdown } from './memo-markdown';
import { outlineOf } from './testing/outline';

const PATH = join(import.meta.dirname, 'drawn-answers.txt');
/** So many characters come at a time. */
const PIECE = 8;
/** Marks at the end of a growing text may still begin or end anything. */
const UNDECIDED = /(?:\b(?:p|br|formula))?[^\p{L}\p{N}]*$/u;

/** The first words that stand elsewhere or look otherwise, once more of the answer has come. */
function moveBetween(before: string, now: string): string {
  const decided = before.replace(UNDECIDED, '');
  let at = 0;
  while (at < decided.length && decided[at] === now[at]) at++;
  // The source of a formula stands there until its end has come.
  if (at === decided.length || /^\s*\[?formula /.test(now.slice(at))) return '';
  const beginning = decided.slice(0, at).search(/\w*$/);
  const words = (drawn: string) => drawn.slice(beginning, beginning + 20).replace(/\n.*/s, '');
  return `moves ${words(before)} → ${words(now)}\n`;
}

/** Draws an answer as it comes. */
function drawnOf(answer: string): string {
  const { container, rerender, unmount } = render(
    <MemoMarkdown content="" complete={false} choice />,
  );
  let drawn = '';
  let move = '';
  for (let length = PIECE; length < answer.length + PIECE; length += PIECE) {
    const complete = length >= answer.length;
    rerender(<MemoMarkdown content={answer.slice(0, length)} complete={complete} choice />);
    const now = outlineOf(container).join('\n');
    move ||= moveBetween(drawn, now);
    drawn = now;
  }
  unmount();
  return `${drawn}\n${move}`;
}

test('answers are drawn as the text beside this test says', async () => {
  const [head, ...entries] = readFileSync(PATH, 'utf8').split(/^@@@ /m);
  const drawn = entries.map((entry) => {
    const [name = '', ...written] = entry
      .replace(/^@@$.*/ms, '')
      .trimEnd()
      .split('\n');
    const answer = written.join('\n');
    return `${name}\n${answer}\n@@\n${drawnOf(answer)}`;
  });
  await expect([head, ...drawn].join('@@@ ')).toMatchFileSnapshot(PATH);
});
