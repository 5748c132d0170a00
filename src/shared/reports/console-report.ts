/**
 * Makes what a page wrote to its console fit to be sent: the text of a question, an address or a
 * name must not leave the machine with an error report.
 */

const CONSOLE_MESSAGE_MAX = 200;
const SOURCE_LOCATION_MAX = 300;

/** A whole word at a time: looking for the "@" from each of its letters, a long one takes seconds. */
const WORD_OR_EMAIL = /[\w.%+-]+(@[A-Za-z0-9.-]+\.[A-Za-z]{2,})?/g;
const MOBILE_NUMBER = /(?<!\d)1[3-9]\d{9}(?!\d)/g;
/** The surest marks first: an apostrophe must not pair up with another one inside a quotation. */
const QUOTATIONS = [
  /「[^」\r\n]*」/g,
  /“[^”\r\n]*”/g,
  /‘[^’\r\n]*’/g,
  /"[^"\r\n]*"/g,
  /'[^'\r\n]*'/g,
];
/** The packed resources of an installed application, whatever folder it was installed in. */
const ARCHIVE = /^.*\/app\.asar(?:\.unpacked)?(?=\/)/i;
/** A name may hold blanks, so it runs to the next separator where its line has one. */
const HOME_FOLDER = /(?:\b[a-z]:)?[\\/](?:Users|home)[\\/]+(?:[^\\/\r\n]+(?=[\\/])|[^\s\\/]+)/gi;

/** A path into somebody's home folder names them. */
export function withoutUserNames(text: string): string {
  return text.replace(HOME_FOLDER, '~');
}

function scrubPersonal(text: string): string {
  return text
    .replace(WORD_OR_EMAIL, (word, domain?: string) => (domain ? '[email]' : word))
    .replace(MOBILE_NUMBER, '[phone]');
}

export function scrubConsoleMessage(raw: unknown): string {
  let text = String(raw ?? '');
  for (const quotation of QUOTATIONS) text = text.replace(quotation, '"…"');
  return scrubPersonal(withoutUserNames(text)).slice(0, CONSOLE_MESSAGE_MAX);
}

/** What remains says which file of ours it was, not whose machine. */
export function scrubSourceLocation(raw: unknown): string {
  if (typeof raw !== 'string') return '';
  const path = raw
    .replace(/[?#].*$/s, '')
    .replaceAll('\\', '/')
    .replace(ARCHIVE, '<app>')
    // The third slash belongs to the path, unless a drive letter follows.
    .replace(/^file:\/\/(?:\/(?=[a-z]:))?/i, '')
    .replace(/^https?:\/\/(?:localhost|127\.0\.0\.1)(?::\d+)?/i, '');
  return scrubPersonal(withoutUserNames(path)).slice(0, SOURCE_LOCATION_MAX);
}
