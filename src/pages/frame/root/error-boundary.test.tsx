/*
 * Takes ErrorBoundary through a failure, a retry that fails again and one that works, with
 * isBroken deciding whether Page throws.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeCore } from '../testing/fake-core';
import { ErrorBoundary } from './error-boundary';

let isBroken: boolean;
beforeEach(() => {
  new FakeCore();
  // Keeps the expected errors, which React and componentDidCatch both log, out of the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

function Page() {
  if (isBroken) throw new Error('broken');
  return <p>the page</p>;
}

test('what failed to draw can be drawn again', async () => {
  isBroken = true;
  render(
    <ErrorBoundary>
      <Page />
    </ErrorBoundary>,
  );
  // Still broken: the boundary has to catch a second time.
  await userEvent.click(screen.getByRole('button', { name: '重试' }));
  expect(screen.getByRole('heading').textContent).toBe('页面出了点问题');

  isBroken = false;
  await userEvent.click(screen.getByRole('button', { name: '重试' }));
  expect(screen.getByText('the page')).toBeTruthy();
});
