import { expect, test } from 'vitest';
import { effectOfOpenedUrl, effectOfSecondLaunch } from './arriving-link';

const SOURCE = 'quorvel://attr?c=abc&s=ai';
const JOBS = 'quorvel://jobs?entry=prep';

const running = (execPath: string, isPackaged = true) => ({
  isPackaged,
  execPath,
  userDataDir: '/nowhere',
  now: () => 0,
  log: () => {},
});
const INSTALLED = running('/Applications/Quorvel.app/Contents/MacOS/Quorvel');
const IN_DEVELOPMENT = running('/usr/bin/node', false);

test.each([
  [INSTALLED, SOURCE, 'note source'],
  [INSTALLED, JOBS, 'open jobs'],
  [INSTALLED, 'quorvel://elsewhere', 'nothing'],
  [running('/Volumes/Quorvel/Quorvel.app/Contents/MacOS/Quorvel'), SOURCE, 'nothing'],
  [IN_DEVELOPMENT, JOBS, 'nothing'],
])('macOS hands %j the link %s: %s', (env, link, kind) => {
  expect(effectOfOpenedUrl(env, link).kind).toBe(kind);
});

test.each([
  [INSTALLED, [], 'show'],
  [INSTALLED, ['--', 'QUORVEL://attr?c=abc&s=ai'], 'note source'],
  [INSTALLED, ['--', JOBS], 'open jobs'],
  [INSTALLED, ['--', 'quorvel://elsewhere'], 'nothing'],
  [IN_DEVELOPMENT, ['--', JOBS], 'nothing'],
  [IN_DEVELOPMENT, ['--', SOURCE], 'note source'],
])('a second launch of %j with %j: %s', (env, argv, kind) => {
  expect(effectOfSecondLaunch(env, ['Quorvel.exe', ...argv]).kind).toBe(kind);
});
