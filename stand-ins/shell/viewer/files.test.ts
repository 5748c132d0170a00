/*
 * Checks where `PassingFiles` puts exported files: each in its own folder below a common one,
 * under a cleaned name.
 */
import { basename, dirname } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { PassingFiles } from './files';

test('a file stays in a folder of its own, whatever it is called', () => {
  const files = new PassingFiles();
  onTestFinished(() => files.remove());
  const long = `${'简'.repeat(250)}.pdf`;
  const paths = ['简历.pdf', '简历.pdf', '../../up', 'C:\\up\\..', '..', '', long].map((name) =>
    files.placeForExport(name),
  );
  expect(new Set(paths.map(dirname)).size).toBe(paths.length);
  expect(new Set(paths.map((path) => dirname(dirname(path)))).size).toBe(1);
  // The long name has 254 characters, of which the last 80 stay: 76 Chinese ones and `.pdf`,
  // together 232 bytes.
  const names = ['简历.pdf', '简历.pdf', 'up', 'file', 'file', 'file', `${'简'.repeat(76)}.pdf`];
  expect(paths.map((path) => basename(path))).toEqual(names);
  // The application has written none of them.
  expect(files.exports()).toEqual([]);
});
