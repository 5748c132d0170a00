/*
 * Checks how a server's reply becomes formats and a size limit, and which drops are taken.
 */
import { expect, test } from 'vitest';
import {
  isResumeDropOk,
  MIB,
  parseResumeFormats,
  RESUME_FALLBACK_FORMATS,
  resumeDialogExtensions,
} from './formats';

test('of the server’s formats those that we know are offered, in our order', () => {
  const read = parseResumeFormats({ formats: ['JPEG', 'txt', 7, 'DOCX', 'PDF'], maxBytes: MIB });
  expect(read).toEqual({ formats: ['pdf', 'docx', 'jpg'], maxBytes: MIB });
  expect(resumeDialogExtensions(read)).toEqual(['pdf', 'docx', 'jpg', 'jpeg']);
});

test.each([null, { formats: 'pdf' }, { formats: ['png', 'jpg'], maxBytes: MIB }])(
  'the reply %j blocks no upload',
  (reply) => {
    // Compared with toBe, as the shared constant itself comes back; images without pdf or docx are
    // not enough of a reply.
    expect(parseResumeFormats(reply)).toBe(RESUME_FALLBACK_FORMATS);
  },
);

// A whole number above the cap is lowered to 50 MiB, but 2 ** 53 is no safe integer and so gets
// the default.
test.each([
  [0, 5],
  [1.5, 5],
  ['1048576', 5],
  [100 * MIB, 50],
  [2 ** 53, 5],
])('a limit of %j bytes counts as %i MiB', (maxBytes, mib) => {
  expect(parseResumeFormats({ formats: ['pdf'], maxBytes }).maxBytes).toBe(mib * MIB);
});

// The name "pdf" fails for want of a dot, and an empty drop because its name counts as ''.
test.each([
  [['简历.v2.PDF'], false, true],
  [['pdf'], false, false],
  [['简历.png'], false, false],
  [['a.pdf', 'b.pdf'], false, false],
  [[], false, false],
  [['a.pdf'], true, false],
])('a drop of %j (a folder: %s) is taken: %s', (names, hasDirectory, taken) => {
  expect(isResumeDropOk({ names, hasDirectory })).toBe(taken);
});
