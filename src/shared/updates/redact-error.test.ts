/*
 * Checks that user names disappear from error texts, whether found through the given home folder
 * or through the usual places of user folders.
 */
import { expect, test } from 'vitest';
import { redactUpdateError, redactUpdateErrorText } from './redact-error';

// A home folder matches only as a whole name, so the longer "someone2" is left to the general
// pattern. "/" is too short to be searched for at all.
test.each([
  ['/Users/someone', "open '/Users/someone/Library/x.zip'", "open '~/Library/x.zip'"],
  ['/Users/someone', '/Users/someone2/x', '/Users/~/x'],
  ['D:\\me (work)\\', 'd:/ME (work)\\\\x', '~\\\\x'],
  ['/', 'C:\\Users\\Some One\\AppData\\a.exe', 'C:\\Users\\~\\AppData\\a.exe'],
  ['', 'c:\\documents and settings\\someone is full', 'c:\\Documents and Settings\\~ is full'],
  ['', '/home/some one/.cache: /HOME/other', '/home/~/.cache: /home/~'],
  ['', 'D:\\OneDrive - Example Org\\file', 'D:\\OneDrive\\file'],
  ['', 'x'.repeat(300), 'x'.repeat(200)],
])('with the home folder "%s", %s', (home, text, redacted) => {
  expect(redactUpdateErrorText(text, home)).toBe(redacted);
});

test('a stack loses the name in every line, and keeps its length', () => {
  // Even redacted, the stack has 280 characters: the limit of 200 holds for the message alone.
  const error = new TypeError('no /Volumes/someone/a');
  error.stack = '  at /Volumes/someone/app.js\n'.repeat(20);
  expect(redactUpdateError(error, '/Volumes/someone')).toMatchObject({
    name: 'TypeError',
    message: 'no ~/a',
    stack: '  at ~/app.js\n'.repeat(20),
  });
});
