import { cleanup, render, screen } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router-dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeCore } from '../testing/fake-core';
import { ROUTES } from './routes';

vi.mock('../../floating/floating-page', () => {
  throw new Error('The file is gone.');
});

beforeEach(() => {
  new FakeCore();
});
afterEach(cleanup);

test('a page whose code can’t be loaded gives the error screen, and reloading is all it offers', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const router = createMemoryRouter(ROUTES, { initialEntries: ['/floating'] });
  render(<RouterProvider router={router} />);

  expect(await screen.findByRole('heading', { name: '页面出了点问题' })).toBeTruthy();
  expect(screen.getAllByRole('button').map(({ textContent }) => textContent)).toContain(
    '重新加载应用',
  );
  expect(screen.queryByRole('button', { name: '重试' })).toBeNull();
});
