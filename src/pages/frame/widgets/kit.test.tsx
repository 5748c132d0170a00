/*
 * Tests the widgets as a user meets them: through roles, names, keys, clicks and the place of the
 * focus, hardly ever through their markup. Widgets that are told their value get a small parent
 * here that keeps it, so that a second key or click meets the result of the first. Where the
 * change comes from outside, a test renders the same tree again with other props, and what is
 * already mounted stays mounted. Many cases turn on order or time, so their steps can't be swapped
 * freely.
 */
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Input } from 'antd';
import { type ComponentProps, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { leaveFocusedField } from '../dom-events';
import { Chips } from './chips';
import { DateField } from './date-field';
import { ConfirmDialog, Dialog } from './dialog';
import { Drawer } from './drawer';
import { DropMenu } from './drop-menu';
import { Field } from './field';
import { KoiMascot } from './koi-mascot';
import { LevelMeter } from './meters';
import { Score } from './score';

// Takes down what a test rendered, so the next one's queries can't find it, and gives
// `document.hasFocus` back after the spy on it.
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const user = userEvent.setup();

test('a control is named by its field, and described by the hint until there is an error', () => {
  const field = (error?: string) => (
    <Field label="岗位" required hint="写全称" error={error}>
      <Input />
    </Field>
  );
  const { rerender } = render(field());
  const input = screen.getByRole('textbox', { name: '岗位', description: '写全称' });
  expect(input.getAttribute('aria-invalid')).toBeNull();

  rerender(field('先填岗位'));
  // The description is matched as a whole, so the hint must be gone from it. That it is the same
  // element shows that an error doesn't mount the control anew, which would lose the focus and the
  // typed text.
  expect(screen.getByRole('textbox', { description: '先填岗位' })).toBe(input);
  expect(input.getAttribute('aria-invalid')).toBe('true');
});

const STAGES = [
  { label: '校招', value: '校招' },
  { label: '实习', value: '实习', disabled: true },
  { label: '社招', value: '社招' },
];

/**
 * Without this state the chips would stay at their first value, and pressing a newly chosen one
 * again couldn't take it back.
 */
function StageChips({ onChoose }: { onChoose: (stage: string | null) => void }) {
  const [value, setValue] = useState<string | null>('校招');
  const choose = (stage: string | null): void => {
    onChoose(stage);
    setValue(stage);
  };
  return <Chips options={STAGES} value={value} onChange={choose} onClear={() => choose(null)} />;
}

test('chips are chosen with the arrow keys, and taken back by pressing them again', async () => {
  const seen: (string | null)[] = [];
  render(<StageChips onChoose={(stage) => seen.push(stage)} />);

  // Tab lands on the chosen 校招, and the arrow passes over the disabled 实习 to 社招. The space then
  // presses 社招 a second time, which clears it: hence the first null.
  await user.keyboard('{Tab}{ArrowRight}');
  await user.keyboard(' ');
  await user.click(screen.getByText('校招'));
  await user.click(screen.getByText('校招'));

  expect(seen).toEqual(['社招', null, '校招', null]);
});

test('the item under the pointer is the one that Enter would choose, and arrow keys go on from it', async () => {
  const items = ['查看', '解析', '删除'].map((key) => ({ key, label: key }));
  render(
    <DropMenu items={items}>
      <button type="button">更多</button>
    </DropMenu>,
  );
  const focused = () => document.activeElement?.textContent;
  await user.click(screen.getByText('更多'));
  // The menu takes the focus a little after it opens, so this has to be waited for; the steps
  // below start from the first item.
  await waitFor(() => expect(focused()).toBe('查看'));

  fireEvent.mouseOver(screen.getByText('解析'));
  expect(focused()).toBe('解析');
  // Had the pointer only coloured its item, the arrow would go on from 查看 and arrive at 解析.
  await user.keyboard('{ArrowDown}');
  expect(focused()).toBe('删除');
});

test('a question can’t be left while its deed is being done', async () => {
  const onCancel = vi.fn();
  const question = (busy: boolean) => (
    <ConfirmDialog
      open
      title="删除？"
      confirmLabel="删除"
      busy={busy}
      onConfirm={() => {}}
      onCancel={onCancel}
    />
  );
  const { rerender } = render(question(true));
  await user.keyboard('{Escape}');
  // antd puts a space between the two characters of a Chinese button, so the pattern allows for
  // one.
  await user.click(screen.getByRole('button', { name: /取\s?消/ }));
  expect(onCancel).not.toHaveBeenCalled();

  rerender(question(false));
  await user.keyboard('{Escape}');
  expect(onCancel).toHaveBeenCalledOnce();
});

// Each event is its type and its time in milliseconds. A press 10 ms after the window got the
// focus only brought it to the front, and its click closes nothing; one 600 ms after does. The
// order counts as well: a press 2 ms before the focus is an ordinary one.
test.each([
  ['in a window that had the focus all along', ['mousedown 5000'], true],
  ['that brings the window to the front', ['focus 5000', 'mousedown 5010'], false],
  ['behind one that did so', ['focus 5000', 'mousedown 5010', 'mousedown 5600'], true],
  // A press that takes the focus back from a frame in the dialog comes before that focus.
  ['that leaves a frame', ['mousedown 5000', 'focus 5002'], true],
])('a click beside a dialog, %s (%j), closes it: %s', (_, events, closes) => {
  const onClose = vi.fn();
  render(<Dialog open closeOnVeil title="微信登录" onClose={onClose} />);
  const veil = screen.getByRole('dialog').parentElement as HTMLElement;
  for (const [type = '', at] of events.map((event) => event.split(' '))) {
    // The focus event of a window doesn't bubble, but the press must, to reach handlers further
    // up.
    const event = new Event(type, { bubbles: type !== 'focus' });
    // `timeStamp` is read-only and set when the event is made, so a property of the event's own
    // has to cover it.
    Object.defineProperty(event, 'timeStamp', { value: Number(at) });
    fireEvent(type === 'focus' ? window : veil, event);
  }
  // Only the last press is followed by a click, so one call is the most there can be.
  fireEvent.click(veil);
  expect(onClose).toHaveBeenCalledTimes(closes ? 1 : 0);
});

test('who leaves a dialog that followed another is back where the first was opened', () => {
  const answers = { confirmLabel: '继续', onConfirm: () => {}, onCancel: () => {} };
  // The title is the key, so the second question is a new dialog that mounts as the first one
  // goes, not the first with another text.
  const page = (title?: string) => (
    <>
      <button type="button">开始</button>
      {title && <ConfirmDialog key={title} open title={title} {...answers} />}
    </>
  );
  const { rerender } = render(page());
  const opener = screen.getByText('开始');
  opener.focus();
  for (const title of ['没有麦克风', '会保存文字']) {
    rerender(page(title));
    // Moves the focus into the dialog, so the opener no longer has it when the next one comes up.
    screen.getByRole('button', { name: /继\s?续/ }).focus();
  }
  rerender(page());
  expect(document.activeElement).toBe(opener);
});

test('a drawer gives the focus back only once it has faded: until then it would take it again', async () => {
  const page = (open: boolean) => (
    <>
      <button type="button">一面</button>
      <Drawer open={open} title="一面" onClose={() => {}} />
    </>
  );
  const { rerender } = render(page(false));
  const opener = screen.getByRole('button');
  opener.focus();
  rerender(page(true));
  leaveFocusedField();
  rerender(page(false));
  // Checked directly after closing, while the drawer is still fading; the opener gets the focus
  // only in the wait below.
  expect(document.activeElement).toBe(document.body);
  await waitFor(() => expect(document.activeElement).toBe(opener));
});

test('a drawer that comes up by itself leads nobody back to a field that they have left', () => {
  const page = (open: boolean) => (
    <>
      <Input autoFocus />
      <Drawer open={open} title="一面" onClose={() => {}} />
    </>
  );
  const { rerender } = render(page(false));
  const field = screen.getByRole('textbox');
  expect(document.activeElement).toBe(field);
  leaveFocusedField();
  // Set only now, so that the autofocus at the start doesn't count. It also notices a focus that
  // comes and goes at once, which a look at the active element afterwards would miss.
  field.onfocus = vi.fn();
  rerender(page(true));
  expect(field.onfocus).not.toHaveBeenCalled();
});

type DateFieldProps = ComponentProps<typeof DateField>;

/**
 * Hands on what the field reports and gives it back as the value, as a real form does.
 */
function DateForm({ kind, onChange }: Required<Pick<DateFieldProps, 'kind' | 'onChange'>>) {
  const [value, setValue] = useState('');
  const change = (typed: string): void => {
    onChange(typed);
    setValue(typed);
  };
  return <DateField aria-label="时间" kind={kind} value={value} onChange={change} />;
}

// The last column is what the text is read as; undefined means that it isn't understood. That
// covers a day that doesn't exist, 24:00, and a time without its date. A lone space counts as
// empty and is no error.
test.each([
  ['date', '2027-1-5', '2027-01-05'],
  ['date', '2023/09/01', '2023-09-01'],
  ['date', '２０２６年１０月２２日', '2026-10-22'],
  ['dateTime', '2026.10.22 9：30', '2026-10-22 09:30'],
  ['dateTime', '2026-10-22T14:30', '2026-10-22 14:30'],
  ['time', ' 9:05', '09:05'],
  ['date', '2026-02-30', undefined],
  ['date', '明天', undefined],
  ['dateTime', '9:30', undefined],
  ['dateTime', '2026-10-22 24:00', undefined],
  ['date', ' ', ''],
] as const)('in a %s field "%s" is %s', async (kind, typed, read) => {
  const onChange = vi.fn();
  render(<DateForm kind={kind} onChange={onChange} />);
  const field = screen.getByLabelText<HTMLInputElement>('时间');
  await user.type(field, typed);
  expect(field.value).toBe(typed);
  // The field still shows 2027-1-5 while 2027-01-05 has already been reported; the text is only
  // replaced on leaving. It has to be `??`, because the empty string is a valid reading.
  expect(onChange).toHaveBeenLastCalledWith(read ?? typed);

  await user.tab();
  expect(field.value).toBe(read ?? typed);
  expect(screen.queryAllByText(/^没认出来/)).toHaveLength(read === undefined ? 1 : 0);
});

test('who has picked a day is back in its field', async () => {
  render(<DateForm kind="date" onChange={vi.fn()} />);
  const field = screen.getByLabelText<HTMLInputElement>('时间');
  await user.click(field);
  await user.click(screen.getByText('15'));
  await waitFor(() => expect(document.activeElement).toBe(field));
  // Every month has a 15th, so the test holds whichever month the calendar opens on.
  expect(field.value).toMatch(/-15$/);
});

// The tone goes by the exact value, not by the text: 79.5 reads "80" but is still a warning. Good
// starts at 80 % and middling at 60 %, on either scale.
test.each([
  [80, 100, '80', 'success'],
  [79.5, 100, '80', 'warning'],
  [8, 10, '8.0', 'success'],
  [6, 10, '6.0', 'warning'],
  [5.9, 10, '5.9', 'error'],
] as const)('%d out of %d reads "%s" and is a %s', (value, outOf, text, tone) => {
  render(<Score value={value} outOf={outOf} />);
  expect(screen.getByText(text).dataset.tone).toBe(tone);
});

test('a meter stops at its ends', () => {
  render(
    [-1, 0.456, 7, Number.NaN].map((level) => (
      <LevelMeter key={level} label="音量" fraction={level} />
    )),
  );
  const values = screen.getAllByRole('meter').map((meter) => meter.getAttribute('aria-valuenow'));
  // A fraction becomes a rounded percentage, 0.456 being 46, held between 0 and 100; what isn't a
  // number counts as 0.
  expect(values).toEqual(['0', '46', '100', '0']);
});

test('the fish rests while another window is in front', () => {
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  render(<KoiMascot state="acheng" motion="swim" label="阿澄" />);
  const restsAfter = (event: 'blur' | 'focus') => {
    // Changed before the event goes out, so that whoever asks the document on hearing it gets the
    // matching answer.
    hasFocus.mockReturnValue(event === 'focus');
    act(() => void window.dispatchEvent(new Event(event)));
    return screen.getByRole('img').getAttribute('data-resting');
  };
  // The calls run from left to right, so the fish rests first and then wakes again.
  expect([restsAfter('blur'), restsAfter('focus')]).toEqual(['true', 'false']);
});
