/** The update client's errors name the files that it wrote, and their paths name the user. */

const UPDATE_ERROR_MAX_CHARS = 200;

/** A shorter home folder, such as "/", would be found everywhere. */
const HOME_MIN_CHARS = 3;

const NEVER_IN_A_NAME = '\'"`<>|:\\r\\n';
const USERS = '([a-z]:)?[\\\\/]+(users|documents and settings)[\\\\/]+';

/** A name may hold blanks where a separator shows its end; the last of a path ends at the first. */
const namesAfter = (folder: string, separators: string): RegExp[] => [
  new RegExp(`${folder}[^${separators}${NEVER_IN_A_NAME}]+?(?=[${separators}])`, 'gi'),
  new RegExp(`${folder}[^${separators}\\s${NEVER_IN_A_NAME}]+`, 'gi'),
];

const USER_FOLDERS = namesAfter(USERS, '\\\\/');
const HOME_FOLDERS = namesAfter('/home/', '/');
const ONE_DRIVE = new RegExp(`OneDrive - [^\\\\/${NEVER_IN_A_NAME}]+`, 'gi');

export function redactUpdateErrorText(raw: unknown, home: string): string {
  return redactLine(String(raw ?? ''), home).slice(0, UPDATE_ERROR_MAX_CHARS);
}

export function redactUpdateError(thrown: unknown, home: string): Error {
  const error = thrown instanceof Error ? thrown : new Error(String(thrown ?? ''));
  const redacted = new Error(redactUpdateErrorText(error.message || 'unknown', home));
  redacted.name = error.name || 'Error';
  const lines = (error.stack ?? '').split('\n');
  redacted.stack = lines.map((line) => redactLine(line, home)).join('\n');
  return redacted;
}

function redactLine(line: string, home: string): string {
  let text = withoutHome(line, home);
  for (const pattern of USER_FOLDERS) text = text.replace(pattern, anybodysFolder);
  for (const pattern of HOME_FOLDERS) text = text.replace(pattern, '/home/~');
  return text.replace(ONE_DRIVE, 'OneDrive');
}

function withoutHome(line: string, home: string): string {
  const folder = home.replace(/[\\/]+$/, '');
  if (folder.length < HOME_MIN_CHARS) return line;
  const pieces = folder.split(/[\\/]+/).map((piece) => piece.replace(/[$()*+.?[\]^{|}]/g, '\\$&'));
  return line.replace(new RegExp(`${pieces.join('[\\\\/]+')}(?![\\w.-])`, 'gi'), '~');
}

function anybodysFolder(match: string, drive: string | undefined, word: string): string {
  const folder = word.toLowerCase() === 'users' ? 'Users' : 'Documents and Settings';
  return [drive ?? '', folder, '~'].join(match.includes('\\') ? '\\' : '/');
}
