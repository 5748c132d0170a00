/*
 * Plays whole interviews against the rendered floating window. The cases open one, feed it
 * recogniser messages with say or tell, act on it by mouse and keyboard, and then compare the
 * paragraphs, the focus or the messages that heard returns. Many share the opening built by
 * conversation. Steps within a case depend on each other: a click leaves words in the question
 * field, a selection or a focus behind, and the next key acts on it.
 */
import { fireEvent, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { button, CONTEXT, openInterview } from './testing/open-interview';
import { PARAGRAPHS_A_SHELF } from './transcript/paragraph-shelf';

/**
 * Reads the body alone, so the speaker, the time and the first question tag, which stand in the
 * row above it, don't count as words. A row without a body gives undefined.
 */
const wordsOf = (paragraph: Element) => paragraph.querySelector('.qv-transcript-body')?.textContent;

/**
 * Words not yet final; the tests add the text. A later sentence under the same key makes them
 * final.
 */
const COMING = { type: 'partial', speaker: 'interviewer', key: 'coming', atMs: 0 } as const;

/**
 * Three sentences make two paragraphs, because i1 and i2 come from one speaker and are joined.
 * Both elements are fetched once, so the tests that use them later also rely on their staying in
 * the page.
 */
async function conversation() {
  const interview = await openInterview();
  interview.say('interviewer', 'i1', 'Do you know C++ and TCP/IP?');
  interview.say('interviewer', 'i2', 'Tell me more.');
  interview.say('me', 'm1', '做过三年');
  const [theirs, mine] = interview.paragraphs() as [HTMLElement, HTMLElement];
  return { ...interview, theirs, mine };
}

test('every character is shown, English sentences stand apart, and words can be clicked together', async () => {
  const { theirs, heard } = await conversation();
  expect(wordsOf(theirs)).toBe('Do you know C++ and TCP/IP? Tell me more.');

  await userEvent.click(screen.getByText('TCP'));
  await userEvent.click(screen.getByText('做过三年'));
  // A click on a word feeds the question field and must not select the paragraph around it.
  expect(theirs.getAttribute('aria-selected')).toBe('false');
  expect(screen.getByText('TCP').dataset.used).toBe('true');
  // This Enter belongs to an input method that is still composing, so it sends nothing.
  fireEvent.keyDown(screen.getByRole('textbox'), { key: 'Enter', isComposing: true });
  expect(heard(/ask/)).toEqual([]);
  // The first Enter sends and empties the field, so the second has nothing left to ask.
  await userEvent.keyboard('{Enter}{Enter}');
  expect(heard(/ask/)).toEqual([['interview:ask', 'TCP 做过三年']]);
});

test('what was said in an outage comes at once and keeps its order, among what was thrown in', async () => {
  const { tell, paragraphs } = await openInterview();
  const say = (speaker: 'me' | 'interviewer', text: string, beginMs: number, endMs: number) =>
    tell('stt:transcript', {
      type: 'sentence',
      speaker,
      sentence: { key: text, text, beginMs, endMs },
    });
  say('me', '先拆服务，', 1000, 3000);
  say('interviewer', '嗯', 3500, 4000);
  say('me', '再分库，', 8000, 9000);
  // It begins at 4500, before the 8000 of the sentence that came ahead of it, yet is expected
  // behind it: the begin time doesn't reorder the words.
  say('me', '然后把订单的旧数据分批迁过去。', 4500, 9000);
  say('interviewer', '对', 9500, 10_000);
  // One paragraph holds all five sentences. What the interviewer threw in stays inside it, marked
  // with the speaker.
  expect(paragraphs().map(wordsOf)).toEqual([
    '先拆服务，面试官：嗯再分库，然后把订单的旧数据分批迁过去。面试官：对',
  ]);
});

test('selected paragraphs take no more words until they have been asked', async () => {
  const { theirs, mine, say, heard, paragraphs } = await conversation();
  await userEvent.click(mine);
  // The arrow moves the focus from mine to theirs and the space selects it, which makes two
  // selected paragraphs.
  await userEvent.keyboard('{ArrowUp} ');
  expect(theirs.getAttribute('aria-selected')).toBe('true');
  await userEvent.click(button('生成回答（2）'));
  // The question follows the order of the transcript, not that of the selection: mine was selected
  // first but comes last.
  expect(heard(/ask/)).toEqual([
    ['interview:ask', 'Do you know C++ and TCP/IP? Tell me more. 做过三年'],
  ]);

  // The question has released the paragraph, so the comma still joins it. The click then selects
  // it again, and the next words have to open a paragraph of their own.
  say('me', 'm2', '，');
  await userEvent.click(mine);
  say('me', 'm3', '还有');
  expect(paragraphs().slice(1).map(wordsOf)).toEqual(['做过三年，', '还有']);
});

test('an edit outlasts the recogniser’s correction; one that changes nothing leaves no trace', async () => {
  const { theirs, mine, say } = await conversation();
  await userEvent.dblClick(mine);
  // Enter without a change must not count as an edit, or the paragraph would no longer take the
  // words that follow.
  await userEvent.keyboard('{Enter}');
  say('me', 'm2', '前端');
  expect(wordsOf(mine)).toBe('做过三年前端');
  // The first click puts the word into the question field and the double click takes it out again,
  // so the field ends up empty.
  await userEvent.dblClick(screen.getByText('前端'));
  await userEvent.keyboard('{Escape}');
  expect(screen.getByRole('textbox')).toHaveProperty('value', '');

  // Ending the edit gave the focus back to mine, so the arrow starts from there and Enter opens
  // the editor of theirs.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  await userEvent.keyboard(' Please.{Enter}');
  // The key i2 is already in the paragraph, so this replaces a sentence rather than adding one,
  // and the edited text has to win.
  say('interviewer', 'i2', 'Tell me less.');
  expect(wordsOf(theirs)).toBe('Do you know C++ and TCP/IP? Tell me more. Please.');
  expect(document.activeElement).toBe(theirs);
});

test('a correction that is still being written is what is asked, and another edit saves it', async () => {
  const { theirs, mine, heard } = await conversation();
  await userEvent.click(mine);
  await userEvent.dblClick(theirs);
  await userEvent.keyboard(' Please.');
  // Nobody pressed Enter in the first editor; opening the second is what saves its draft.
  await userEvent.dblClick(mine);
  expect(wordsOf(theirs)).toBe('Do you know C++ and TCP/IP? Tell me more. Please.');
  await userEvent.keyboard('前端');
  // Only mine is selected, and the question includes the draft from its open editor.
  await userEvent.click(button('生成回答（1）'));
  await userEvent.dblClick(mine);
  await userEvent.keyboard('开发');
  fireEvent.contextMenu(mine);
  await userEvent.click(screen.getByRole('menuitem', { name: '用此段生成回答' }));
  expect(heard(/ask/)).toEqual([
    ['interview:ask', '做过三年前端'],
    ['interview:ask', '做过三年前端开发'],
  ]);
});

test('what is being written outlasts a question that splits an earlier paragraph', async () => {
  const { say, tell, paragraphs } = await conversation();
  // Two paragraphs exist, so counting from 3 fills the first shelf exactly. The speakers alternate
  // to keep the sentences from being joined.
  for (let count = 3; count <= PARAGRAPHS_A_SHELF; count++)
    say(count % 2 ? 'interviewer' : 'me', `later${count}`, `这是第 ${count} 段的话`);
  await userEvent.dblClick(paragraphs().at(-1) as Element);
  await userEvent.keyboard('，改过');
  // The question ends at i1 and cuts it off from i2. That makes 21 paragraphs and pushes the
  // edited one from the first shelf to the second, where it is mounted anew.
  tell('stt:transcript', { type: 'question', key: 'i1', round: 1, state: 'committed' });
  await userEvent.keyboard('了{Enter}');
  expect(paragraphs().map(wordsOf).slice(PARAGRAPHS_A_SHELF)).toEqual(['这是第 20 段的话，改过了']);
});

test('a double click on a question’s tag leaves alone what was typed', async () => {
  const { theirs, ask, tell } = await conversation();
  ask(1, '问', '答');
  tell('stt:transcript', { type: 'question', key: 'i2', round: 1, state: 'committed' });
  await userEvent.click(screen.getByText('TCP'));
  const input = screen.getByRole('textbox');
  await userEvent.keyboard(' 握手');
  // The tag's click has its own snapshot, taken after the typing. Going back to the one from the
  // click on TCP would empty the field.
  await userEvent.dblClick(within(theirs).getByText('Q1'));
  expect(input).toHaveProperty('value', 'TCP 握手');
});

test('a double click whose first click only brought the window back leaves alone what was typed', async () => {
  const { mine } = await conversation();
  const input = screen.getByRole('textbox');
  await userEvent.click(screen.getByText('TCP'));
  await userEvent.keyboard(' 握手');
  // After the blur only a double click arrives, without a click before it. The snapshot from the
  // click on TCP must be gone by then.
  fireEvent.blur(window);
  fireEvent.dblClick(mine);
  expect(input).toHaveProperty('value', 'TCP 握手');
});

test('a double click takes back its own first click, wherever the second falls, and nothing else', async () => {
  const { theirs, mine, tell } = await conversation();
  tell('stt:transcript', { ...COMING, text: '室颤怎么办' });
  const field = screen.getByRole('textbox');
  // The last entry is the text in the open editor, or undefined if there is none.
  const state = () => [
    Reflect.get(field, 'value'),
    ...[theirs, mine].map((paragraph) => paragraph.dataset.selected),
    screen.queryByLabelText(/^编辑段落/)?.textContent,
  ];
  await userEvent.click(theirs);
  await userEvent.type(field, '请问');
  // Words that are still coming can't be edited: the click's addition to the field is taken back
  // and no editor opens.
  await userEvent.dblClick(screen.getByText('室颤怎么办'));
  expect(state()).toEqual(['请问', 'true', 'false', undefined]);

  // The click adds the coming words and the double click falls on mine: the addition goes, and
  // mine is the one edited.
  await userEvent.click(screen.getByText('室颤怎么办'));
  fireEvent.dblClick(mine);
  expect(state()).toEqual(['请问', 'true', 'false', '做过三年']);
  // The save button vanishes under the pointer, so the double click on the words beneath must not
  // open another edit.
  await userEvent.click(screen.getByRole('button', { name: /保\s?存/ }));
  fireEvent.dblClick(theirs);
  expect(state()).toEqual(['请问', 'true', 'false', undefined]);

  // The same holds for a menu item, and the selection it made stays.
  fireEvent.contextMenu(mine);
  await userEvent.click(screen.getByRole('menuitem', { name: '选中此段' }));
  fireEvent.dblClick(theirs);
  expect(state()).toEqual(['请问', 'true', 'true', undefined]);
});

test('a menu stays as it opened when its words become final', async () => {
  const { tell, say, paragraphs, heard } = await openInterview();
  tell('stt:transcript', { ...COMING, text: '室颤怎么' });
  const items = () => screen.getAllByRole('menuitem').map(({ textContent }) => textContent);
  fireEvent.contextMenu(paragraphs()[0] as Element);
  // The same key makes the words final while the menu is open. Its two items stay, but the
  // question takes the final text.
  say('interviewer', COMING.key, '室颤怎么办？');
  expect(items()).toEqual(['用此段生成回答', '复制文本']);
  await userEvent.keyboard('{Enter}');
  expect(heard(/ask/)).toEqual([['interview:ask', '室颤怎么办？']]);
  fireEvent.contextMenu(paragraphs()[0] as Element);
  expect(items()).toContain('编辑');
});

test('a deleted paragraph leaves its gap and hands the focus on', async () => {
  const { theirs, mine, tell, paragraphs } = await conversation();
  tell('stt:transcript', { type: 'mark', kind: 'gap', seconds: 2.5, atMs: 0 });
  fireEvent.contextMenu(mine);
  // The menu opens with its first item focused, so one step up wraps round to the last, which
  // deletes.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(screen.queryByRole('menu')).toBeNull();
  expect(paragraphs().at(-1)?.textContent).toBe('网络中断，约 3 秒语音未转写');
  // The gap counts as a row here, so theirs and the gap are left.
  expect(paragraphs()).toHaveLength(2);
  expect(document.activeElement).toBe(theirs);
});

test('a paragraph carries the display number of its question, and leads to its answer', async () => {
  const { theirs, ask, tell, answer, paragraphs } = await conversation();
  // Rounds 5 and 7 are shown as Q1 and Q2: the display number counts questions and is not the
  // round's own number.
  ask(5, '问', '第一答');
  ask(7, '又问', '第二答');
  tell('stt:transcript', { type: 'question', key: 'i2', round: 5, state: 'committed' });
  await userEvent.click(within(theirs).getByText('Q1'));
  expect([answer(), theirs.getAttribute('aria-selected')]).toEqual(['第一答', 'false']);
  await userEvent.click(button('回到最新'));
  fireEvent.keyDown(theirs, { key: 'G' });
  expect(answer()).toBe('第一答');

  // A question may be committed while its words are still coming, and its tag has to show even
  // then.
  const words = { speaker: 'interviewer', key: 'i3', text: '还没说完', atMs: 0 } as const;
  tell('stt:transcript', { type: 'partial', ...words });
  tell('stt:transcript', { type: 'question', key: 'i3', round: 7, state: 'committed' });
  expect(within(paragraphs().at(-1) as HTMLElement).getByText('Q2')).toBeTruthy();
});

test('only this interview’s barrier is acknowledged, as it came', async () => {
  const { tell, heard } = await openInterview();
  const barrier = {
    type: 'drain',
    interviewId: CONTEXT.interviewId,
    generation: 2,
    token: 1,
  } as const;
  // A barrier for another interview gets no answer, so a single acknowledgement is expected.
  tell('stt:transcript', { ...barrier, interviewId: 'another' });
  tell('stt:transcript', barrier);
  expect(heard(/drained/)).toEqual([['interview:drained', barrier]]);
});
