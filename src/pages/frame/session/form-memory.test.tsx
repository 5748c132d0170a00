/*
 * Runs a one-field form through sign-ins, expired logins and logouts, to pin down whose text comes
 * back and when quitting must ask first. The helpers mount the form and end the session, while the
 * fake core shows whether a question is due.
 */
import { act, cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { playBrowser } from '../testing/browser';
import { FakeCore } from '../testing/fake-core';
import { signIn } from '../testing/sign-in';
import { useAuthStore } from './auth-store';
import { type FormName, useKeptForm, useRecalledForm } from './form-memory';
import { forgetFormsOf } from './kept-forms';

const NOTE: FormName<string> = 'note';

function Note({ outlivesPage }: { outlivesPage: boolean }) {
  const [text, setText] = useState(useRecalledForm(NOTE)?.state ?? '');
  // An emptied field becomes `undefined`, which means there is nothing to keep.
  const forget = useKeptForm(NOTE, text || undefined, {
    outlivesPage,
    holdsUnsaved: true,
    about: 'job 7 resume 9',
  });
  return (
    <>
      <input value={text} onChange={({ target }) => setText(target.value)} />
      <button type="button" onClick={() => forget()}>
        send
      </button>
    </>
  );
}

/**
 * Gives the text as first mounted, so before any typing it is what was recalled.
 */
function open(outlivesPage = true): string {
  render(<Note outlivesPage={outlivesPage} />);
  return screen.getByRole<HTMLInputElement>('textbox').value;
}

const type = (text: string) => userEvent.type(screen.getByRole('textbox'), text);

/** The pages go with the login. */
function end(how: 'logout' | 'handleUnauthorized'): void {
  // The session ends while the form is still mounted, so its unmounting already sees another token
  // and leaves the kept text alone.
  act(() => useAuthStore.getState()[how]());
  cleanup();
}

test('only what its user can get back to is asked about, and only they find it', async () => {
  playBrowser();
  const core = new FakeCore();
  signIn('a');
  open();
  await type('A wrote');
  end('handleUnauthorized');
  const asks = [core.asksBeforeQuit];

  signIn('b');
  asks.push(core.asksBeforeQuit);
  const found = [open()];
  await type('B wrote');
  asks.push(core.asksBeforeQuit);
  end('logout');
  asks.push(core.asksBeforeQuit);

  signIn('a');
  asks.push(core.asksBeforeQuit);
  found.push(open());
  end('handleUnauthorized');
  signIn('b');
  found.push(open());
  // In order: A expired, B signed in, B typed, B logged out, A returned.
  expect(asks).toEqual([true, false, true, false, true]);
  expect(found).toEqual(['', 'A wrote', '']);
});

// The last column is `outlivesPage`: where true, unmounting alone wouldn't drop the text, so the
// action must.
test.each([
  ['was sent', () => userEvent.click(screen.getByText('send')), true],
  ['was emptied', () => userEvent.clear(screen.getByRole('textbox')), true],
  ['lost its subject', async () => forgetFormsOf('resume 9'), true],
  ['closed with its page', async () => {}, false],
])('a form that %s isn’t asked about again', async (_, giveUp, outlivesPage) => {
  const core = new FakeCore();
  signIn('c');
  open(outlivesPage);
  await type('words');
  // Without this, the final `false` could pass though nothing was ever kept.
  expect(core.asksBeforeQuit).toBe(true);
  await giveUp();
  cleanup();
  expect([core.asksBeforeQuit, open()]).toEqual([false, '']);
});
