import { expect, test } from 'vitest';
import { mainWindowCloseAction, shouldConfirmFloatingClose } from './close-policy';

test.each([
  ['win32', {}, 'hide'],
  ['win32', { keepInTray: false }, 'quit'],
  ['linux', { trayAlive: false }, 'quit'],
  ['win32', { quitting: true }, 'allow'],
  ['darwin', { keepInTray: false, trayAlive: false }, 'hide'],
  ['darwin', { quitting: true }, 'allow'],
] as const)('on %s with %o, closing the main window means: %s', (platform, facts, action) => {
  const usual = { platform, quitting: false, keepInTray: true, trayAlive: true };
  expect(mainWindowCloseAction({ ...usual, ...facts })).toBe(action);
});

test.each([
  ['the user closes it during an interview', {}, true],
  ['the core closes it', { programmatic: true }, false],
  ['the application is quitting', { quitting: true }, false],
  ['no interview runs', { interviewActive: false }, false],
  ['its page could not ask', { rendererReady: false }, false],
])('when %s, the floating window asks first: %s', (_when, facts, asks) => {
  const interview = {
    programmatic: false,
    quitting: false,
    interviewActive: true,
    rendererReady: true,
  };
  expect(shouldConfirmFloatingClose({ ...interview, ...facts })).toBe(asks);
});
