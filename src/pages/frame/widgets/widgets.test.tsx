/*
 * Checks small widgets through what the page ends up with: ids and references in the markup, roles
 * and names, and the router's history. Each test renders its own tree and shares nothing with the
 * others. Where a widget must not do something, a spy or a query that may find nothing proves it.
 */
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { createMemoryRouter, RouterProvider } from 'react-router-dom';
import { expect, test, vi } from 'vitest';
import { ActionBlockers } from './action-blockers';
import { AigcBadge } from './aigc-badge';
import { KoiMascot } from './koi-mascot';
import { LogoMark } from './logo-mark';
import { NotFoundPage } from './not-found-page';

test('drawings on one page never share an id, and each finds its own', () => {
  // 24 is the last size that gets the tiny art and 25 the first that gets the small one. The small
  // mark and the mascot stand here twice, because it is the repeated drawing that would bring the
  // same ids again.
  const { container } = render(
    <>
      <LogoMark size={24} />
      <LogoMark size={25} />
      <LogoMark size={25} />
      <KoiMascot state="acheng" label="阿澄" />
      <KoiMascot state="acheng" />
    </>,
  );
  const ids = [...container.querySelectorAll('[id]')].map(({ id }) => id);
  const references = [...container.innerHTML.matchAll(/url\(#([^)]+)\)/g)].map(([, id]) => id);

  expect(new Set(ids).size).toBe(ids.length);
  expect(ids).toEqual(expect.arrayContaining(references));
  expect(container.innerHTML).not.toContain('__QV__');
  expect(screen.getAllByRole('img')).toHaveLength(1);
});

test('a badge explains itself and leaves the row around it alone', async () => {
  const openRow = vi.fn();
  render(
    // biome-ignore lint/a11y: a row of a list, as far as this test needs one.
    <div onClick={openRow} onKeyDown={openRow}>
      <AigcBadge kind="score" />
    </div>,
  );
  const badge = screen.getByRole('button', { name: 'AI 生成' });
  const explanation = '分数由 AI 根据你的回答评估，仅供参考';
  expect(document.getElementById(badge.getAttribute('aria-describedby') ?? '')?.textContent).toBe(
    explanation,
  );

  await userEvent.click(badge);
  expect((await screen.findByRole('tooltip')).textContent).toContain(explanation);
  expect(badge.className).toContain('ant-popover-open');
  await userEvent.keyboard('{Enter}{Escape}');
  await waitFor(() => expect(badge.className).not.toContain('ant-popover-open'));
  // The row listens to clicks and to keys, so one of either that bubbled out of the badge would
  // have called this.
  expect(openRow).not.toHaveBeenCalled();
});

test('a disabled button says why, and a free one says nothing', async () => {
  const upload = vi.fn();
  const blocker = {
    key: 'resume',
    text: '还没有选简历',
    actions: [{ label: '去上传', onClick: upload }],
  };
  const { rerender } = render(<ActionBlockers items={[blocker]} />);
  expect(screen.getByRole('status').textContent).toContain('还没有选简历');
  await userEvent.click(screen.getByRole('button', { name: '去上传' }));
  expect(upload).toHaveBeenCalledOnce();

  rerender(<ActionBlockers items={[]} />);
  expect(screen.queryByRole('status')).toBeNull();
});

test('from an address without a page one gets home, and not back to it', async () => {
  const router = createMemoryRouter(
    [
      { path: '/', element: '首页' },
      { path: '*', element: <NotFoundPage /> },
    ],
    { initialEntries: ['/', '/nowhere'] },
  );
  render(<RouterProvider router={router} />);
  await userEvent.click(screen.getByRole('button', { name: '返回首页' }));
  // The path would be the same after a push; only the action shows that the dead address has left
  // the history.
  expect([router.state.location.pathname, router.state.historyAction]).toEqual(['/', 'REPLACE']);
});
