/*
 * Checks which key presses isBlockedKey holds back, in a packaged build and in development.
 * press() turns a written combination such as "Control+Shift+I" into the facts of a key press,
 * blockedIn() asks for both kinds of build, and the tests compare the pair of answers.
 */
import { expect, test } from 'vitest';
import { isBlockedKey, type KeyPress } from './blocked-keys';

/** "Control+Shift+i" as the shell tells it. On a Mac, Alt makes another sign of a letter. */
function press(combination: string, typed?: string): KeyPress {
  const parts = combination.split('+');
  const key = parts.pop() ?? '';
  return {
    key: typed ?? key,
    code: /^[a-z]$/i.test(key) ? `Key${key.toUpperCase()}` : '',
    control: parts.includes('Control'),
    meta: parts.includes('Command'),
    shift: parts.includes('Shift'),
    alt: parts.includes('Alt'),
  };
}

const blockedIn = (key: KeyPress) => ({
  packaged: isBlockedKey(key, true),
  development: isBlockedKey(key, false),
});

test.each([
  'Control+f',
  'Command+P',
  'Command+Shift+G',
  'Command+Alt+Shift+U',
  'Control+0',
  'Command+[',
])('%s never reaches a page', (combination) => {
  expect(blockedIn(press(combination))).toEqual({ packaged: true, development: true });
});

test.each(['F12', 'Shift+F12', 'Control+Shift+I', 'Control+r'])(
  '%s is for developers only',
  (combination) => {
    expect(blockedIn(press(combination))).toEqual({ packaged: true, development: false });
  },
);

test.each([
  'f',
  'Control+c',
  'Command+Shift+R',
  'Command++',
  'Control+Shift+f',
  'Alt+u',
  'Control+Alt+r',
])('%s belongs to the page', (combination) => {
  expect(blockedIn(press(combination))).toEqual({ packaged: false, development: false });
});

// The typed sign matches no rule; the letter is found through the code "KeyI", which counts while
// Alt is held.
test('the tools of macOS stay shut even where Alt has changed the letter', () => {
  expect(blockedIn(press('Command+Alt+i', 'ˆ'))).toEqual({ packaged: true, development: true });
});
