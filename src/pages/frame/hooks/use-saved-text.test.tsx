import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { Drawer } from '../widgets/drawer';
import { leaveFocusedField, useSavedText } from './use-saved-text';

function NoteDrawer({ save }: { save: (text: string | null) => Promise<boolean> }) {
  const [isOpen, setOpen] = useState(true);
  const close = (): void => {
    leaveFocusedField();
    setOpen(false);
  };
  return (
    <Drawer open={isOpen} onClose={close} title="岗位">
      <Note save={save} />
    </Drawer>
  );
}

function Note({ save }: Parameters<typeof NoteDrawer>[0]) {
  return <input {...useSavedText('', save)} />;
}

test.for([
  ['once when it is refused as its drawer closes', '内推{Escape}', 1],
  ['again at the close when it was refused before', '内推{Tab}{Escape}', 2],
] as const)('a text is sent %s', async ([, keys, times]) => {
  const refuse = vi.fn(async () => false);
  const { unmount } = render(<NoteDrawer save={refuse} />);
  await userEvent.type(screen.getByRole('textbox'), keys);
  // No animation ends here, so the drawer is still closing until it is taken away.
  await act(async () => unmount());
  expect(refuse.mock.calls).toEqual(Array(times).fill(['内推']));
});
