/*
 * Follows one registered shortcut through its first press, its repeat, its release and a press
 * during suspension.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { KeyQuestion } from '../page/messages';
import { becomeReady } from '../ready';
import { globalShortcut, hearShortcut } from './global-shortcut';

/**
 * Control and Alt are held by default, and `more` is spread last so that a test can override any
 * field.
 */
function press(code: string, more: Partial<KeyQuestion> = {}): boolean {
  const held = { control: true, alt: true, shift: false, meta: false, modifiers: [] };
  const rest = { isAutoRepeat: false, isComposing: false, location: 0 };
  return hearShortcut({ type: 'keyDown', code, key: code.slice(-1), ...held, ...rest, ...more });
}

test('a window keeps the keys of a shortcut from its page, and each press acts once', () => {
  becomeReady();
  let hidden = 0;
  globalShortcut.register('Control+Alt+H', () => hidden++);
  onTestFinished(() => globalShortcut.unregisterAll());

  const taken = [
    press('KeyH'),
    press('KeyH', { isAutoRepeat: true }),
    press('KeyH', { type: 'keyUp' }),
  ];
  // Being taken depends on the keys alone, so repeat and release are kept from the page too,
  // though only the first press acts.
  expect({ taken, hidden, others: press('KeyJ') }).toEqual({
    taken: [true, true, true],
    hidden: 1,
    others: false,
  });

  // The settings listen for a new combination, which may be the old one.
  globalShortcut.setSuspended(true);
  const whileListening = press('KeyH');
  // Suspension leaves the registration in place, but unregisterAll does nothing during it, so the
  // cleanup needs this to come first.
  globalShortcut.setSuspended(false);
  expect({ whileListening, hidden }).toEqual({ whileListening: false, hidden: 1 });
});
