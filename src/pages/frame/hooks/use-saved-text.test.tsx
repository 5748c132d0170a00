/*
 * Types into a field that saves its own text, and checks what is sent, stored and told when typing
 * pauses, the field is left or taken away, or the application quits. The played `save` accepts or
 * refuses by a flag, and writes what it accepts to the variable that the field reads back as the
 * server's text. Sent texts and told outcomes are checked apart, because a save can run long
 * before its outcome is told, or without telling it at all.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { newCue } from '../../../../stand-ins/server/steering';
import { followQuit } from '../before-quit';
import { leaveFocusedField } from '../dom-events';
import { type CheckText, dropUnsavedOf, type Tell } from '../saved-text';
import { FakeCore } from '../testing/fake-core';
import { serverIsBack } from '../testing/on-the-server';
import { stopTime } from '../testing/stop-time';
import { Drawer } from '../widgets/drawer';
import { useSavedText } from './use-saved-text';

let core: FakeCore;
let accepts = false;
let said: string[] = [];
/** What the server has. */
let there = '';
const save = vi.fn(async (text: string | null, tell: Tell, check: CheckText) => {
  try {
    await check();
  } catch {
    // A check that throws ends the save before anything is told or written. The call still counts
    // in `sent`.
    return false;
  }
  const outcome = `${text} ${accepts ? 'saved' : 'refused'}`;
  // The field decides when this runs: nothing is said while the cursor is still in it.
  tell(() => void said.push(outcome));
  if (accepts) there = text ?? '';
  return accepts;
});
const sent = () => save.mock.calls.map(([text]) => text);

beforeEach(() => {
  core = new FakeCore();
  accepts = false;
  said = [];
  there = '';
  save.mockClear();
  // A text refused in an earlier test would otherwise come back into the field of the next one.
  dropUnsavedOf('job');
});

function NoteDrawer() {
  const [isOpen, setOpen] = useState(true);
  const close = (): void => {
    // Escape doesn't take the focus away, so the field is left here, and its save begins before
    // the drawer closes.
    leaveFocusedField();
    setOpen(false);
  };
  return (
    <Drawer open={isOpen} onClose={close} title="岗位">
      <Note />
    </Drawer>
  );
}

function Note() {
  return <input {...useSavedText('job note', '', async () => there, save)} />;
}

const type = (keys: string) => userEvent.type(screen.getByRole('textbox'), keys);

test.for([
  ['once when it is refused as its drawer closes', '内推{Escape}', 1],
  ['again at the close when it was refused before', '内推{Tab}{Escape}', 2],
] as const)('a text is sent %s', async ([, keys, times]) => {
  const { unmount } = render(<NoteDrawer />);
  await type(keys);
  // No animation ends here, so the drawer is still closing until it is taken away.
  await act(async () => unmount());
  // In the first case leaving the field sends the text, and the unmount must not send it again. In
  // the second, Tab sends it once and the close once more.
  expect(sent()).toEqual(Array(times).fill('内推'));
});

test('a text is saved in a pause and stays under the cursor, and its field tells once it is left', async () => {
  accepts = true;
  const pass = stopTime();
  render(<Note />);
  await type('内');
  await pass(1900);
  await type('推');
  await pass(1900);
  // 3800 ms after the first key nothing is sent, since the second key began the wait anew. It ends
  // 2000 ms after the last key.
  expect(sent()).toEqual([]);
  await pass(100);
  expect(sent()).toEqual(['内推']);
  expect(screen.getByRole('textbox')).toHaveProperty('value', '内推');
  expect(said).toEqual([]);
  await userEvent.tab();
  expect(said).toEqual(['内推 saved']);
});

test('while a save runs no other is sent, and the next one takes what stands there by then', async () => {
  accepts = true;
  const pass = stopTime();
  render(<Note />);
  const slow = newCue();
  // This one save succeeds without telling or writing anything, so `said` holds only the outcome
  // of the save after it.
  save.mockImplementationOnce(() => slow.given.then(() => true));
  for (const part of ['我', '觉得', '不错']) {
    await type(part);
    await pass(2000);
  }
  await userEvent.tab();
  // Whoever quits now finds all of it after the next start, when the server may have the first part.
  expect(sent()).toEqual(['我']);
  expect(Object.values(localStorage).map((left) => JSON.parse(left))).toEqual([
    { text: '我觉得不错', versions: expect.arrayContaining(['', '我']) },
  ]);
  await act(async () => slow.give());
  // The rest goes as one request with the whole text. 我觉得, which stood there for a while, is never
  // sent by itself.
  await pass(0);
  expect([sent(), said]).toEqual([['我', '我觉得不错'], ['我觉得不错 saved']]);
});

test('a text that was refused as its field went is there again, and tried until it is saved', async () => {
  const { unmount } = render(<Note />);
  await type('内推');
  await act(async () => unmount());
  expect(sent()).toEqual(['内推']);

  const stopFollowing = followQuit();
  for (const tryAgain of [serverIsBack, () => core.tell('quit:finish')]) {
    await act(async () => tryAgain());
  }
  // Sent at the unmount, when the server is back and at quitting, but the refusal is told only the
  // first time.
  expect([sent(), said]).toEqual([Array(3).fill('内推'), ['内推 refused']]);
  stopFollowing();

  // The next run of the application has only what is stored.
  const [[key, left] = ['', '']] = Object.entries(localStorage);
  // The entry was copied before this, because dropping takes it out of the storage as well.
  dropUnsavedOf('job');
  expect(localStorage).toHaveLength(0);
  localStorage.setItem(key, left);
  accepts = true;
  render(<Note />).unmount();
  await waitFor(() => expect([there, localStorage.length]).toEqual(['内推', 0]));
});

test('what is stored in a shape that nobody knows is neither shown nor saved', async () => {
  const { unmount } = render(<Note />);
  await type('内推{Tab}');
  // The refused text has left an entry behind, which gives the key that the field stores under.
  const [key = ''] = Object.keys(localStorage);
  unmount();
  dropUnsavedOf('job');

  localStorage.setItem(key, '{"lines":["内推"]}');
  accepts = true;
  render(<Note />);
  expect(screen.getByRole('textbox')).toHaveProperty('value', '');
  await type('面谈{Tab}');
  await waitFor(() => expect([there, localStorage.length]).toEqual(['面谈', 0]));
});

// In the last case two backspaces and 拒 leave just 拒. The newer 已拒 has that already, so nothing is
// added to it and nothing told.
test.for([
  ['that couldn’t be saved', false, '人', '已拒 \n内推人', ['已拒 \n内推人 saved']],
  ['that was saved', true, '人', '已拒 \n内推人', ['已拒 \n内推人 saved']],
  ['to what the newer one has', true, '{Backspace>2/}拒', '已拒', []],
] as const)(
  'who changes an old text %s replaces no newer one, also once its field is left',
  async ([, isSaved, keys, saved, told]) => {
    const pass = stopTime();
    render(<Note />);
    accepts = isSaved;
    await type('内推');
    await pass(2000);
    accepts = true;
    there = '已拒';
    await pass(60_000);
    await type(keys);
    const shown = screen.getByRole<HTMLInputElement>('textbox').value;
    await pass(2000);
    // While the cursor is in the field, a pause neither replaces the newer text nor changes what
    // is shown. Only leaving the field settles the two.
    expect([there, screen.getByRole<HTMLInputElement>('textbox').value]).toEqual(['已拒', shown]);
    await userEvent.tab();
    // The outcome of the first 内推 is missing here, since the cursor hadn't left the field when it
    // was sent.
    expect([there, said]).toEqual([saved, told]);
  },
);

test('a text that is refused together with what was written elsewhere says so, once', async () => {
  const pass = stopTime();
  render(<Note />);
  await type('内推{Tab}');
  there = '已拒';
  await pass(61_000);
  for (const tryAgain of [serverIsBack, serverIsBack]) await act(async () => tryAgain());
  // Only the last two are compared, which leaves open how often it was tried during the minute
  // before.
  expect(sent().slice(-2)).toEqual(Array(2).fill('已拒 \n内推'));
  // The joined text is a new one, so its refusal is told too, but not again at the second try.
  expect(said).toEqual(['内推 refused', '已拒 \n内推 refused']);
});

test('a text that is refused as quitting takes it from its field is tried once more', async () => {
  const pass = stopTime();
  render(<Note />);
  await type('内推');
  const stopFollowing = followQuit();
  core.tell('quit:finish');
  await pass(500);
  stopFollowing();
  // Leaving the field sends the text first. Once refused, it is among the endings when
  // `finishWork` looks again 50 ms later, and is begun one more time.
  expect(sent()).toEqual(['内推', '内推']);
  // Quitting goes on even though the text was refused twice.
  expect(core.heard.at(-1)).toEqual(['quit:finished']);
});
