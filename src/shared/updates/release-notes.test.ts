/*
 * Covers splitting the notes file into versions and turning one release's Markdown into blocks.
 */
import { expect, test } from 'vitest';
import { notesBlocks, parseReleaseNotes, reasonBlocks } from './release-notes';

test('the file is read by its versions', () => {
  const file = [
    '## 4.8.16 (2025-01-02) at last',
    '### Fixed',
    '- one',
    '',
    '## Next release',
    '- not yet',
    '## 4.9.0-beta.1',
    '- withdrawn',
    '## V4.9.0-beta.1',
    '- two',
  ];
  // A section without a version number is dropped with its lines. The leading V is no part of the
  // key, so the second beta section replaces the first.
  expect([...parseReleaseNotes(file.join('\r\n')).values()]).toEqual([
    { version: '4.8.16', date: '2025-01-02', markdown: '### Fixed\n- one' },
    { version: '4.9.0-beta.1', date: null, markdown: '- two' },
  ]);
});

test('notes have headings, lists and paragraphs; a reason has no lists', () => {
  // The blank line ends the first list, so c opens another; -d lacks the blank that makes a
  // bullet.
  expect(notesBlocks('## New\n### 新增\n- a\n * b\n\n• c\n-d')).toEqual([
    { kind: 'heading', text: 'New' },
    { kind: 'heading', text: '新增' },
    { kind: 'list', items: ['a', 'b'] },
    { kind: 'list', items: ['c'] },
    { kind: 'paragraph', text: '-d' },
  ]);
  expect(reasonBlocks('- a')).toEqual([{ kind: 'paragraph', text: 'a' }]);
});
