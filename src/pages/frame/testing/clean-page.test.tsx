/*
 * Checks the same cleaning between tests and at the end of a file as its neighbour without
 * components, and adds a case about timing. That case draws a component whose text appears before
 * its effect has run, and blocks the thread in between, to show that waiting for the text also
 * waits for the effect.
 */
import { render, screen } from '@testing-library/react';
import { useEffect, useLayoutEffect, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { create } from 'zustand';
import { watchListeners, watchMembers, watchTimers } from './leftovers';

const useDraft = create<{ text?: string }>()(() => ({}));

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
  await new Promise((resolve) => setTimeout(resolve, 20));

  expect(leftOver).not.toHaveBeenCalled();
  expect(navigator).not.toHaveProperty('patched');
});

/** The machine is busy elsewhere for a moment, just after a drawing. */
async function stall(): Promise<void> {
  // These turns all pass before the next timer can run, so whatever waits on promises gets ahead
  // before the thread is blocked.
  for (let turn = 0; turn < 100; turn++) await Promise.resolve();
  // The cell holds the expected 0 and nobody wakes the waiter, so the whole thread stands still
  // for 5 milliseconds.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 5);
}

function Late({ listen }: { listen(): void }) {
  const [isThere, setThere] = useState(false);
  // The timer lets the text arrive after the first drawing is over, so that the test really has to
  // wait for it.
  useEffect(() => void setTimeout(() => setThere(true)), []);
  // A layout effect runs before the ordinary effect below, so the stall falls between the text and
  // the listening.
  useLayoutEffect(() => void (isThere && stall()), [isThere]);
  useEffect(() => void (isThere && listen()), [isThere, listen]);
  return isThere && 'arrived';
}

test('what a test has waited for is listening already, also on a busy machine', async () => {
  const listen = vi.fn();
  render(<Late listen={listen} />);
  await screen.findByText('arrived');
  // There must be no further waiting here, since that would hide an effect that came too late.
  expect(listen).toHaveBeenCalled();
});
