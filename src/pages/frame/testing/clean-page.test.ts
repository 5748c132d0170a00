/*
 * Checks that the shared page is clean between tests and that the watchers for timers, listeners
 * and members can undo what was done under them.
 */
import { expect, test, vi } from 'vitest';
import { create } from 'zustand';
import { watchListeners, watchMembers, watchTimers } from './leftovers';

const useDraft = create<{ text?: string }>()(() => ({}));

// Both runs look first and leave a mess afterwards, so the second one fails if the cleaning
// between tests has missed anything.
test.each(['one', 'another'])('%s test finds nothing of the other', (text) => {
  expect([useDraft.getState(), localStorage.length, document.body.innerHTML]).toEqual([{}, 0, '']);

  useDraft.setState({ text });
  localStorage.setItem('draft', text);
  document.body.append(text);
});

test('timers, listeners and patches end with their file', async () => {
  const ends = [...watchTimers(), watchListeners(window), watchMembers(navigator)];
  const leftOver = vi.fn();
  setTimeout(leftOver);
  setInterval(leftOver);
  requestAnimationFrame(leftOver);
  window.addEventListener('storage', leftOver);
  Object.defineProperty(navigator, 'patched', { value: true, configurable: true });

  for (const end of ends) end();
  window.dispatchEvent(new Event('storage'));
  // The real timer is back by now, so this one fires. Twenty milliseconds give any survivor the
  // time to be heard.
  await new Promise((resolve) => setTimeout(resolve, 20));

  expect(leftOver).not.toHaveBeenCalled();
  expect(navigator).not.toHaveProperty('patched');
});
