import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { onTestFinished, vi } from 'vitest';
import { press } from '../../frame/testing/press';
import { pageClock } from '../../frame/time/page-clock';

/** Has a code sent in the dialog that is open, and types it. */
export async function enterCode(code: string, button = '获取验证码'): Promise<void> {
  await press(button);
  await screen.findByRole('button', { name: /后重发$/ });
  await userEvent.type(screen.getByPlaceholderText('6 位短信验证码'), code);
}

/** The seconds between two polls pass at once. */
export function hurryPolls(): void {
  const spy = vi
    .spyOn(pageClock, 'setTimeout')
    .mockImplementation((run, ms) => window.setTimeout(run, ms === 2000 || ms === 4000 ? 20 : ms));
  onTestFinished(() => spy.mockRestore());
}
