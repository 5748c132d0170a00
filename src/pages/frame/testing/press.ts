import { fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';

/** The one control that a screen reader calls by this name. */
export async function press(name: string | RegExp, role = 'button'): Promise<void> {
  await userEvent.click(await screen.findByRole(role, { name }));
}

/** Whatever shows this text. */
export async function pressText(text: string): Promise<void> {
  await userEvent.click(await screen.findByText(text));
}

/** The last button with this text, which is a dialog's if one is open, as soon as it can be pressed. */
export async function pressWhenReady(text: string, scope = document.body): Promise<void> {
  const button = await waitFor(() => {
    const found = within(scope)
      .getAllByText(text)
      .flatMap((label) => label.closest('button') ?? [])
      .at(-1);
    if (!found || found.disabled || found.matches('.ant-btn-loading'))
      throw new Error(`${text} can't be pressed`);
    return found;
  });
  fireEvent.click(button);
}
