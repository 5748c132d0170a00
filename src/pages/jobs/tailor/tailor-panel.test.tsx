/*
 * Drives the tailoring tab through its page with clicks and keys, against a server whose answers
 * the tests can steer. `server.steer` sets what a coming request gets, and `holdReply` keeps a
 * reply back until `deliver`, which leaves room to act while a request is under way. Both have to
 * be set up before the press that sends the request. What the candidate would lose is read from
 * the cards, and from whether `FakeCore` would ask before quitting.
 */
import { cleanup, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { describe, expect, test } from 'vitest';
import { SEED_RESUMES } from '../../../../stand-ins/server/areas/resumes-seed';
import { api } from '../../frame/api/api';
import { FakeCore } from '../../frame/testing/fake-core';
import { holdReply, signInOn } from '../../frame/testing/on-the-server';
import { deleteResume } from '../../resumes/resume-list';
import { jobCardId } from '../board/job-board-card';
import { jobIdAt, openJobs, playJobsServer, press } from '../testing/jobs-page';

const JOB = jobIdAt('云杉智造');
const SAVE = 'PUT /job-targets/tailored/{id}';

const server = await playJobsServer();

/**
 * Queried anew on each call, since the tests close and reopen the drawer, and nodes from before
 * would no longer be on the page.
 */
const cards = () => [...document.querySelectorAll<HTMLElement>('.qv-line-card')];
const card = (at: number) => cards()[at] as HTMLElement;
const states = () => cards().map(({ dataset }) => dataset.state);
/**
 * Matches the whole text, so it throws while the button says that finalizing is running, instead
 * of returning false.
 */
const canFinalize = () => !screen.getByText('定稿').closest('button')?.disabled;

/**
 * Makes a version without the page. Each call has a new UUID, and a second call within a test
 * makes a second version.
 */
const tailorOnTheServer = () =>
  api.tailorJobTarget(JOB, SEED_RESUMES[0]?.id ?? '', crypto.randomUUID());

async function openTailoring(): Promise<void> {
  openJobs({ openJobId: JOB });
  await press('定制简历');
}

/**
 * The first button is looked up within its card, and the last press confirms the question that it
 * opens.
 */
async function askForTailoring(): Promise<void> {
  await openTailoring();
  await press(
    '按这个岗位定制',
    (await screen.findByText('按这个岗位定制简历')).closest('.qv-card') as HTMLElement,
  );
  await press('生成');
}

/**
 * The save button stands only in the review, so once it is there the draft has loaded. The id is
 * for tests that address the version on the server.
 */
async function openDraft(): Promise<string> {
  const { id } = await tailorOnTheServer();
  await openTailoring();
  await screen.findByText('保存草稿');
  return id;
}

test('a résumé is final only with its figures, and is then the one for the interview', async () => {
  await askForTailoring();
  await screen.findByText(/还没采纳或修改任何一条/);
  await press('采用', card(1));
  screen.getByText('还有 1 处需要填写真实数字，改完再定稿。');
  expect(canFinalize()).toBe(false);

  await press('【请填写真实数字】');
  // Escape gives up the 99 and brings the placeholder back as a button, which is why it can be
  // pressed again. The check for 12 further down shows that only the second figure counted.
  await userEvent.keyboard('99{Escape}');
  await press('【请填写真实数字】');
  await userEvent.keyboard('12{Enter}');
  await press('采用', card(1));
  await press('定稿');
  await screen.findByText(/^已设为这个岗位的面试简历 · /);
  screen.getByText(/供 12 个项目使用。$/);
  screen.getByText('2023年起负责商家平台的前端架构，带过 2 位新人。');

  await press('复制文字');
  await screen.findByText('已复制');
  // The `s` flag lets the dots run across line breaks, as the copied text has several lines.
  expect(await navigator.clipboard.readText()).toMatch(/· 2023年起.*（以上内容由 AI 生成）$/s);
  await press('去面试准备');
  await screen.findByText(/^面试简历：.*云杉智造.*（定制版）$/);
});

test('Tab leads from one figure to the next', async () => {
  const version = await tailorOnTheServer();
  // Two placeholders in a single line, so that Tab has somewhere to go.
  const suggested = '从【请填写真实数字】降到【请填写真实数字】秒';
  const lines = version.tailor.lines.map((line) => ({ ...line, suggested })).slice(0, 1);
  server.steer.next('GET /job-targets/tailored/{id}').answer({ ...version, tailor: { lines } });
  await openTailoring();
  await userEvent.click((await screen.findAllByText('【请填写真实数字】'))[0] as HTMLElement);
  // Tab settles 3.8 and moves to the button of the second placeholder, the first Enter presses it,
  // and the last one commits 1.4. This works only if that button survives the redraw with one
  // placeholder fewer.
  await userEvent.keyboard('3.8{Tab}{Enter}1.4{Enter}');
  await screen.findByText('从3.8降到1.4秒');
});

test('neither a look at another tab nor a save that runs costs any work', async () => {
  await openDraft();
  await press('采用', card(0));
  await press('记录');
  await press('定制简历');
  const save = holdReply('saveTailoredResume');
  await press('保存草稿');
  // These two come after the save has been sent, so its reply knows nothing of them and must not
  // undo them.
  await press('不采用', card(2));
  await press('手动改', card(3));
  await save.deliver();

  await screen.findByText('草稿已保存');
  // Card 3 is still PENDING because its editor is open: typing alone decides nothing.
  expect(states()).toEqual(['ACCEPTED', 'PENDING', 'REJECTED', 'PENDING', 'PENDING']);
  within(card(3)).getByDisplayValue(/^对账耗时/);
  screen.getByText(/有改动还没保存$/);
});

test('nor does a newer version from elsewhere, or closing the drawer', async () => {
  await openDraft();
  await press('采用', card(0));
  await press('手动改', card(3));
  await userEvent.type(within(card(3)).getByDisplayValue(/^对账耗时/), '写到一半');

  await tailorOnTheServer();
  await press('记录');
  // Tab leaves the field of the note. The switcher that then appears shows that the page has
  // learned of the second version, yet the review must stay on the first.
  await userEvent.type(screen.getByLabelText(/^备注/), '内推{Tab}');
  await screen.findByLabelText('版本');
  expect(states()[0]).toBe('ACCEPTED');

  // Unmounts the whole page, so what is found afterwards must have been held outside its
  // components.
  cleanup();
  await openTailoring();
  await screen.findByDisplayValue(/写到一半$/);
  expect(states()[0]).toBe('ACCEPTED');
});

test.each([
  ['a save has reached the server', 'saveTailoredResume', () => press('保存草稿')],
  ['they have other words', 'rephraseTailorLine', () => press('换个说法', card(0))],
] as const)(
  'quitting asks about unsaved lines behind a closed drawer, until %s',
  async (_, name, ask) => {
    const core = new FakeCore();
    await openDraft();
    // The only unsaved change is on the line that the second case rephrases, so either reply
    // leaves nothing to ask about.
    await press('采用', card(0));
    const reply = holdReply(name);
    await ask();
    // Closes the drawer while the reply is still held; the question before quitting must not
    // depend on mounted cards.
    await userEvent.keyboard('{Escape}');
    await waitFor(() => expect(cards()).toEqual([]));
    expect(core.asksBeforeQuit).toBe(true);
    await reply.deliver();
    await waitFor(() => expect(core.asksBeforeQuit).toBe(false));
  },
);

test('quitting asks about no lines of a version that was deleted on the page of résumés', async () => {
  const core = new FakeCore();
  const id = await openDraft();
  await press('采用', card(0));
  cleanup();
  expect(core.asksBeforeQuit).toBe(true);
  // Called directly, with no page mounted, so the held work has to go without any help from the
  // panel.
  await deleteResume(id);
  expect(core.asksBeforeQuit).toBe(false);
});

test('a tailoring that fails says so, also when a new token has come meanwhile', async () => {
  server.steer
    .next('POST /job-targets/{id}/tailor')
    .refuse(409, { errorCode: 'TAILOR_IN_PROGRESS' });
  const tailoring = holdReply('tailorJobTarget');
  await askForTailoring();
  // The refusal exists by now but hasn't been delivered, so the new sign-in falls between the two.
  await tailoring.answered;
  signInOn(server);
  await tailoring.deliver();
  await screen.findByText('正在生成中，请稍候');
});

test('a draft isn’t saved while a line is empty', async () => {
  await openDraft();
  await press('手动改', card(3));
  await userEvent.clear(within(card(3)).getByDisplayValue(/^对账耗时/));
  await press('保存草稿');
  await screen.findByText('内容不能为空');
  // No request at all went out, so the message comes from the page and not from a refusal.
  expect(server.sent('PUT')).toEqual([]);
});

test('the lines that the server refuses are marked', async () => {
  await openDraft();
  const errorCode = 'TAILOR_PLACEHOLDER_UNFILLED';
  // Finalizing uses the same PUT as saving a draft. The page had let these lines pass, and the
  // count of 2 comes from the ids in the refusal.
  server.steer.next(SAVE).refuse(422, { errorCode, lineIds: ['line-1', 'line-3'] });
  await press('采用', card(0));
  await press('定稿');
  await screen.findByText('还有 2 处需要填写真实数字，改完再定稿。');
  expect(canFinalize()).toBe(false);
});

test('the last rephrasing ends them for all lines, and keeps what was decided', async () => {
  const version = await tailorOnTheServer();
  const [first, ...rest] = version.tailor.lines;
  // One line alone has the count of 10, and still the buttons of the others are disabled
  // afterwards.
  const lines = [{ ...first, suggested: '另一种说法', rephraseCount: 10 }, ...rest];
  server.steer
    .next('POST /job-targets/tailored/{id}/rephrase')
    .answer({ ...version, tailor: { lines } });
  await openTailoring();
  await screen.findByText('保存草稿');
  await press('采用', card(2));
  await press('换个说法', card(0));
  await screen.findByText('另一种说法');
  expect(states()[2]).toBe('ACCEPTED');
  // Four buttons for five cards, as a line of skills has none.
  expect(screen.getAllByText('换个说法').map((one) => one.closest('button')?.disabled)).toEqual(
    Array(4).fill(true),
  );
});

test('another wording leaves the text that is written meanwhile, and comes also when its reply is lost', async () => {
  await openDraft();
  const late = holdReply('rephraseTailorLine');
  await press('换个说法', card(3));
  await press('手动改', card(3));
  await userEvent.type(within(card(3)).getByDisplayValue(/^对账耗时/), '写到一半');
  await late.deliver();
  within(card(3)).getByDisplayValue(/写到一半$/);

  const before = card(0).textContent;
  // The server does rephrase here, but the page never hears of it and has to find the new words by
  // itself.
  server.steer.next('POST /job-targets/tailored/{id}/rephrase').dropReply();
  await press('换个说法', card(0));
  await waitFor(() => expect(card(0).textContent).toContain('换个说法'));
  expect(card(0).textContent).not.toBe(before);
});

test('who has replaced their résumé tailors the new one anew', async () => {
  const [original, another] = SEED_RESUMES;
  // Taken apart to add `finalizedAt`, which makes the draft appear as a final version, the view
  // that offers to generate again.
  const { tailor, ...version } = await tailorOnTheServer();
  const finalizedAt = '2026-03-01T08:00:00.000Z';
  server.steer
    .next('GET /job-targets/tailored/{id}')
    .answer({ ...version, tailor: { ...tailor, finalizedAt } });
  // The version was made from this résumé, so the question below has to name the other one.
  await api.deleteResume(original?.id ?? '');
  await openTailoring();
  await press('重新生成');
  await screen.findByText(`会根据《${another?.fileName}》重新生成一份定制版，现在这一版会保留。`);
  await press('生成');
  await screen.findByText('定制版已生成，请逐条核对');
});

test('unsaved changes are given up for another version only on request', async () => {
  // There have to be two versions; the draft opened next is the newer one, and the switch goes to
  // this one.
  await tailorOnTheServer();
  await openDraft();
  await press('采用', card(0));
  await userEvent.click(screen.getByLabelText('版本'));
  await userEvent.click(document.querySelector('.ant-select-item-option') as HTMLElement);
  // Meant for the loading of the other version, which must not start before the question is
  // answered. If it did, the refusal would be used up early.
  server.steer.next('GET /job-targets/tailored/{id}').refuse(500);
  expect(states()[0]).toBe('ACCEPTED');
  await press('仍然切换');
  await screen.findByText('定制版没有加载出来');
  await press('重试');
  await waitFor(() => expect(states()[0]).toBe('PENDING'));
});

test('a final version is the one for the interview at once, also when the job can’t be read anew', async () => {
  const { id } = await tailorOnTheServer();
  const router = openJobs({ openJobId: JOB });
  await press('定制简历');
  await screen.findByText('保存草稿');
  // From here on the job can't be read, so the id of the final version has to come from the
  // finalizing itself.
  server.steer.always('GET /job-targets/{id}').refuse(500);
  await press('采用', card(0));
  await press('定稿');
  await press('去面试准备');
  await screen.findByText(/^面试简历：.*（定制版）$/);
  await press('开始面试');
  expect(router.state.location.state).toHaveProperty('jobPrefill.resumeId', id);
});

test('a final version is edited and saved while its export waits for the name of a file', async () => {
  // A promise that never settles keeps the export waiting for the rest of the test.
  new FakeCore().answer('export:resume-pdf', () => new Promise(() => {}));
  await openDraft();
  await press('采用', card(0));
  await press('定稿');
  await press('导出 PDF');
  await screen.findByText('正在导出…');
  await press('再编辑');
  await press('采用', card(2));
  await press('保存草稿');
  await screen.findByText('已保存。点「定稿」后才会更新简历内容');
});

describe('who closes a slow drawer and opens it again', () => {
  // Unlike `cleanup`, this leaves the page mounted and closes only the drawer.
  async function closeAndOpen(): Promise<void> {
    await userEvent.keyboard('{Escape}');
    await waitFor(() => expect(cards()).toEqual([]));
    await userEvent.click(document.getElementById(jobCardId(JOB)) as HTMLElement);
    await press('定制简历');
  }

  // The first paragraph of a card is its text, without the label, the reason or the buttons.
  const words = () => card(0).querySelector('p')?.textContent ?? '';

  test.each([false, true])(
    'finds another wording still on its way (with unsaved lines: %s), and then there',
    async (hasUnsaved) => {
      await openDraft();
      const old = words();
      if (hasUnsaved) await press('采用', card(2));
      const reply = holdReply('rephraseTailorLine');
      await press('换个说法', card(0));
      await closeAndOpen();
      await screen.findByText('正在换…');
      // Finalizing is locked while the rephrasing runs, even with a line accepted. Once the reply
      // is there, it depends on that line alone.
      expect([states()[2], canFinalize()]).toEqual([hasUnsaved ? 'ACCEPTED' : 'PENDING', false]);
      await reply.deliver();
      expect(words()).not.toBe(old);
      expect(canFinalize()).toBe(hasUnsaved);
    },
  );

  test('has the words that they accept meanwhile in the final version', async () => {
    const core = new FakeCore();
    await openDraft();
    const reply = holdReply('rephraseTailorLine');
    await press('换个说法', card(0));
    await closeAndOpen();
    // Accepts the old words while new ones are on their way; the decision must win over the later
    // reply.
    await press('采用', card(0));
    const accepted = words();
    await reply.deliver();
    await press('定稿');
    await screen.findByText(/^已设为这个岗位的面试简历 · /);
    screen.getByText(accepted);
    expect(core.asksBeforeQuit).toBe(false);
  });

  test('loses nothing that they decide while it is made final', async () => {
    await openDraft();
    await press('采用', card(0));
    const reply = holdReply('saveTailoredResume');
    await press('定稿');
    await press('不采用', card(2));
    await reply.answered;
    await closeAndOpen();
    await screen.findByText('定稿中…');
    // Decided after the reopening but before the reply, like card 2 before the closing. Neither
    // was part of what was sent, so both must remain as unsaved changes.
    await press('采用', card(3));
    await reply.deliver();
    await screen.findByText(/有改动还没保存$/);
    expect(states()).toEqual(['ACCEPTED', 'PENDING', 'REJECTED', 'ACCEPTED', 'PENDING']);
  });

  test('finds a line as they left it, also where a save has brought back what they had taken back', async () => {
    await openDraft();
    await press('不采用', card(0));
    await press('保存草稿');
    await screen.findByText('草稿已保存');
    await press('采用', card(0));
    const reply = holdReply('saveTailoredResume');
    await press('保存草稿');
    // The line is now as it was last saved, and so looks unchanged. The save under way carries
    // ACCEPTED, though, so once it is done this REJECTED is a change again and must not get lost.
    await press('不采用', card(0));
    await closeAndOpen();
    await reply.deliver();
    await screen.findByText(/有改动还没保存$/);
    expect(states()[0]).toBe('REJECTED');
  });

  test.each(['comes', 'is lost'])(
    'has what was decided of a line when the model’s reply with the same words %s',
    async (reply) => {
      const id = await openDraft();
      await press('采用', card(0));
      await press('保存草稿');
      await screen.findByText('草稿已保存');
      // The server has three wordings, which take turns.
      for (const _ of Array(2)) await api.rephraseTailorLine(id, 'line-1');
      if (reply === 'is lost') {
        server.steer.next('POST /job-targets/tailored/{id}/rephrase').dropReply();
      }
      // The two calls above and this press make three, which brings back the very words that were
      // accepted. The text alone can't show that a rephrasing took place, yet the decision must
      // stay and count as unsaved.
      await press('换个说法', card(0));
      await screen.findByText(/有改动还没保存$/);

      await closeAndOpen();
      await screen.findByText('保存草稿');
      expect(states()[0]).toBe('ACCEPTED');
      await press('保存草稿');
      await waitFor(() => expect(screen.queryByText(/有改动还没保存$/)).toBeNull());
      await closeAndOpen();
      await screen.findByText('保存草稿');
      expect(states()[0]).toBe('ACCEPTED');
    },
  );
});
