/*
 * Holds firstFrameOf to a table of window addresses and the frame that each must give.
 */
import { expect, test } from 'vitest';
import { type FirstFrame, firstFrameOf } from './first-frame';

// The first column only names the case. A theme counts as a whole word: after "dark" the pattern
// wants "&" or the end, so "darkest" gives an empty frame.
test.each<[window: string, hash: string, frame: FirstFrame]>([
  ['main', '#/?theme=light', { theme: 'light', background: 'var(--qv-bg, #F2F5FC)' }],
  ['main', '#/?theme=dark', { theme: 'dark', background: 'var(--qv-bg, #222746)' }],
  ['main, reloaded later', '#/settings?section=privacy', {}],
  ['main, with a theme that there is not', '#/?theme=darkest', {}],
  [
    'reminder card',
    '#/reminder-card?id=7&theme=light',
    {
      theme: 'light',
      background: 'var(--qv-bg, #F2F5FC)',
    },
  ],
  [
    'floating',
    '#/floating?bg=window',
    { theme: 'dark', font: 'unified', background: 'transparent' },
  ],
  ['screenshot overlay', '#/screenshot-overlay', { background: 'transparent' }],
])('the first frame of the window "%s" at %s', (_, hash, frame) => {
  expect(firstFrameOf(hash)).toEqual(frame);
});
