/*
 * Checks what the job drawer saves, shows and keeps when replies come late, get lost or are
 * refused, and when a job changes elsewhere at the same time. The tests drive the whole jobs page
 * as a user would, against one simulated server. A reply has to be steered or held before the
 * action it is meant for. The outcome is then read from the screen and, where saving matters, from
 * the exact list of requests that the server received.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, onTestFinished, test, vi } from 'vitest';
import { raw } from '../../../../stand-ins/server/replies';
import { type AnswerVerbs, newCue } from '../../../../stand-ins/server/steering';
import { api } from '../../frame/api/api';
import { productEvents } from '../../frame/api/product-events/product-events';
import { startServerData } from '../../frame/query/server-data';
import { FakeCore } from '../../frame/testing/fake-core';
import { holdReply, serverIsBack, signInOn } from '../../frame/testing/on-the-server';
import { pageClock } from '../../frame/time/page-clock';
import { jobCardId } from '../board/job-board-card';
import { jobIdAt, openJobs, playJobsServer, press } from '../testing/jobs-page';

const server = await playJobsServer();

/**
 * A function, not an element, so that it finds the field that stands there now, even after the
 * drawer was closed and opened again.
 */
const note = () => screen.getByLabelText<HTMLTextAreaElement>('备注（500 字以内）');
const description = () => screen.getByLabelText<HTMLTextAreaElement>(/^岗位描述/);

async function chooseStatus(name: string): Promise<void> {
  await userEvent.click(await screen.findByLabelText('状态'));
  // The selector keeps to the open dropdown, because the same status name can stand on the board
  // or in the drawer as well.
  await userEvent.click(await screen.findByText(name, { selector: '.ant-select-dropdown *' }));
}

/**
 * Returns the router for tests that leave the page.
 */
async function openRecord(company: string) {
  const router = openJobs({ openJobId: jobIdAt(company) });
  await press('记录');
  return router;
}

test('what is being typed outlasts a reload, and is saved under what was written elsewhere when its page goes', async () => {
  const router = await openRecord('鹿溪文化');
  // Holds the next read of the job, so that the typing is under way before the newer state
  // arrives.
  const reload = holdReply('getJobTarget');
  // Goes past the drawer straight to the API, as a change from another device would.
  await api.updateJobTarget(jobIdAt('鹿溪文化'), { jdContent: '别处改的', nextEventNote: '一面' });
  await userEvent.type(note(), '内推');
  await userEvent.type(description(), '写到一半');
  await reload.deliver();

  expect(await screen.findByDisplayValue('一面')).toBeTruthy();
  expect([note().value, description().value]).toEqual(['内推', '写到一半']);
  // A field that had been replaced by the reload would have lost the focus, even with the right
  // text in it.
  expect(document.activeElement).toBe(description());

  await act(() => router.navigate('/settings'));
  // Looks at the last request because the note may have been saved by itself before. The text from
  // elsewhere comes first, then a space and a line break, then what was typed here.
  await waitFor(() =>
    expect(server.sent('PATCH').at(-1)).toEqual({ jdContent: '别处改的 \n写到一半' }),
  );
});

test('a text that wasn’t saved stays, and is sent again; closing by Escape saves too', async () => {
  await openRecord('云杉智造');
  // Just the first PATCH fails; the one sent on closing gets through.
  server.steer.next('PATCH /job-targets/{id}').refuse(500);
  await userEvent.type(note(), '内推');
  await userEvent.click(description());
  await screen.findByText('保存失败，请重试');

  await userEvent.type(note(), '人');
  await userEvent.keyboard('{Escape}');
  await screen.findByText('已保存');
  // The second request carries the whole note, not the one character that was added.
  expect(server.sent('PATCH')).toEqual([{ note: '内推' }, { note: '内推人' }]);
});

test.each<[string, (reply: AnswerVerbs) => void]>([
  ['the server refused', (reply) => reply.refuse(500)],
  [
    'found no server',
    (reply) => reply.answer(raw('text/plain', '404 page not found', { status: 404 })),
  ],
])(
  'a note that %s as its drawer closed is there at the next opening, and saved',
  async (_, fail) => {
    await openRecord('云杉智造');
    fail(server.steer.next('PATCH /job-targets/{id}'));
    // Escape follows the text directly, so it is the closing that starts the save and no drawer is
    // left to show the failure in.
    await userEvent.type(note(), '内推{Escape}');
    await screen.findByText('保存失败，请重试');
    await userEvent.click(document.getElementById(jobCardId(jobIdAt('云杉智造'))) as HTMLElement);
    await press('记录');
    await screen.findByText('已保存');
    expect(note().value).toBe('内推');
    // The same text twice: once refused, and once more after the reopening, without any new
    // typing.
    expect(server.sent('PATCH')).toEqual([{ note: '内推' }, { note: '内推' }]);
  },
);

test.each([
  ['was refused', 'refuse'],
  ['was on its way', 'cut'],
] as const)(
  'a note that %s as the computer fell asleep is added to what was written elsewhere',
  async (_, fate) => {
    await openRecord('云杉智造');
    // Both fates are verbs of the same steering object, so the table's second column picks the
    // method to call.
    server.steer.next('PATCH /job-targets/{id}')[fate](500);
    await userEvent.type(note(), '车上写的{Tab}');
    // The request has to have reached the server before the clock jumps, or the sleep would begin
    // before the save.
    await waitFor(() => expect(server.sent('PATCH')).toHaveLength(1));
    // 36,000,000 ms puts the page's clock ten hours ahead while real timers go on as usual.
    const clock = vi.spyOn(pageClock, 'now').mockImplementation(() => Date.now() + 36_000_000);
    onTestFinished(() => clock.mockRestore());
    await api.updateJobTarget(jobIdAt('云杉智造'), { note: '晚上写的' });
    await waitFor(() => {
      // Stands inside the wait on purpose: it is repeated until the note has been merged, however
      // late the app is ready to try again.
      serverIsBack();
      expect(note().value).toBe('晚上写的 \n车上写的');
    });
    await screen.findByText('已保存');
    // Screen and server must agree on the merged text, so it was sent and not merely shown.
    expect(await api.getJobTarget(jobIdAt('云杉智造'))).toHaveProperty('note', note().value);
  },
);

test('a note that waits for another one while somebody else signs in is kept for its writer', async () => {
  await openRecord('云杉智造');
  const slow = newCue();
  // The first PATCH stays open until the cue is given. Changes to one job are written in turn, so
  // the note has to queue behind the description.
  server.steer.next('PATCH /job-targets/{id}').until(slow).refuse(500);
  await userEvent.type(description(), '加班{Tab}');
  await userEvent.type(note(), '内推{Tab}');
  // The account changes while the note is still in the queue.
  signInOn(server, '13900000000');
  slow.give();
  await screen.findByText('网络异常，请检查网络后重试');
  // One request means that the note was not sent under the other account.
  expect(server.sent('PATCH')).toHaveLength(1);
  signInOn(server);
  serverIsBack();
  // The first request is skipped. The description was refused and may be sent again too, so the
  // note is looked for among the rest, in any order.
  await waitFor(() => expect(server.sent('PATCH').slice(1)).toContainEqual({ note: '内推' }));
  // Nothing may be left in storage once the texts are saved.
  await waitFor(() => expect(localStorage).toHaveLength(0));
});

test('a note whose writer signs out while the server is asked what stands there is kept for them', async () => {
  await openRecord('云杉智造');
  const look = holdReply('getJobTarget');
  await userEvent.type(note(), '内推{Tab}');
  // The server has answered by now, but the page hasn't got the answer; the change of account
  // falls exactly into this gap.
  await look.answered;
  signInOn(server, '13900000000');
  await look.deliver();
  await screen.findByText('网络异常，请检查网络后重试');
  // The check before the write ended under another account, so the write must not follow it.
  expect(server.sent('PATCH')).toEqual([]);
  signInOn(server);
  serverIsBack();
  await waitFor(() => expect(server.sent('PATCH')).toEqual([{ note: '内推' }]));
});

test('a note that was saved doesn’t give way to the old one for a moment', async () => {
  await openRecord('云杉智造');
  await userEvent.type(note(), '内推');
  const shown: string[] = [];
  const changes = new MutationObserver(() => shown.push(note().value));
  // Begins after the typing, so what it records comes from the save and the reload. React also
  // writes a controlled textarea's value into its child text, which is why childList shows a
  // change that is gone again at once.
  changes.observe(note(), { childList: true });
  await userEvent.tab();
  await screen.findByText('已保存');
  expect(shown).toEqual([]);
});

test('a change whose reply was lost isn’t called refused', async () => {
  await openRecord('云杉智造');
  // The server does the work and the answer gets lost, so a failure on the page's side says
  // nothing about the change.
  server.steer.next('PATCH /job-targets/{id}').dropReply();
  await userEvent.type(note(), '内推{Tab}');
  await screen.findByText('已保存');
  expect(screen.queryByText('保存失败，请重试')).toBeNull();
});

test('of two quick changes the later one counts, however slow the other is', async () => {
  await openRecord('云杉智造');
  const slow = newCue();
  server.steer.next('PATCH /job-targets/{id}').until(slow).work();
  await userEvent.type(note(), '内推{Tab}');
  await userEvent.type(note(), '人{Tab}');
  // This round trip gives the second save time to overtake the first. Sent side by side, '内推人'
  // would be stored first and then be overwritten by the slower '内推'.
  await api.listJobTargets();
  slow.give();
  await waitFor(() => expect(server.sent('PATCH')).toEqual([{ note: '内推' }, { note: '内推人' }]));
  await waitFor(async () =>
    expect(await api.getJobTarget(jobIdAt('云杉智造'))).toHaveProperty('note', '内推人'),
  );
});

test('a chosen status stands there at once, and is taken back when it is refused', async () => {
  await openRecord('云杉智造');
  const shown = () => document.querySelector('.qv-job-head .ant-select')?.textContent;
  // While this reply is held the page can't know the outcome, so the status checked next is the
  // one shown in advance.
  const saving = holdReply('updateJobTarget');
  server.steer.next('PATCH /job-targets/{id}').refuse(500);
  await chooseStatus('已拿 offer');
  expect(shown()).toBe('已拿 offer');
  await saving.deliver();
  // Back to the status that the job had before the choice.
  await waitFor(() => expect(shown()).toBe('面试中'));
});

test('a status shows in the schedule behind the drawer, too', async () => {
  // The area and the stored view must both be set before the page opens, so that the schedule by
  // company is what stands behind the drawer.
  server.areas.jobs.offer({ schedule: { visible: true } });
  localStorage.setItem('qv:schedule-view', 'company');
  openJobs({ openJobId: jobIdAt('云杉智造') });
  await chooseStatus('已拿 offer');
  await screen.findByText('已拿 offer', { selector: '.qv-company-job *' });
});

test('a note ends where the server would refuse it', async () => {
  await openRecord('云杉智造');
  await userEvent.click(note());
  // One character over the limit: of 501 pasted, 500 stay and are sent.
  await userEvent.paste('字'.repeat(501));
  await userEvent.tab();
  await screen.findByText('已保存');
  expect(server.sent('PATCH')).toEqual([{ note: '字'.repeat(500) }]);
});

test('a text that is taken back while its save runs is saved as well', async () => {
  await openRecord('云杉智造');
  const first = holdReply('updateJobTarget');
  await userEvent.type(note(), '错');
  await userEvent.tab();
  // The server has stored the first text, but the page hasn't heard of it. The emptied field now
  // equals the last note the page knows of, so a comparison with that alone would skip the second
  // save.
  await first.answered;
  await userEvent.clear(note());
  await userEvent.tab();
  await first.deliver();
  // An emptied note is sent as null, not as an empty text.
  await waitFor(() => expect(server.sent('PATCH')).toEqual([{ note: '错' }, { note: null }]));
  expect(note().value).toBe('');
});

test('the next event’s time is saved when its field is left, unless it can’t be read', async () => {
  await openRecord('鹿溪文化');
  const time = screen.getByLabelText('下次笔试或面试');
  // Can't be read as a time, so the field answers with a hint and sends nothing; the list at the
  // end holds just the later request.
  await userEvent.type(time, '下周三');
  await userEvent.tab();
  await screen.findByText(/^没认出来/);
  await userEvent.clear(time);
  await userEvent.type(time, '2027/1/5 9:30');
  await userEvent.tab();
  await screen.findByText('已保存');
  expect(server.sent('PATCH')).toEqual([
    { nextEventAt: new Date(2027, 0, 5, 9, 30).toISOString() },
  ]);
});

test('a next event that is typed now replaces one that was set elsewhere meanwhile', async () => {
  await openRecord('鹿溪文化');
  await api.updateJobTarget(jobIdAt('鹿溪文化'), { nextEventAt: '2027-01-06T06:00:00.000Z' });
  await userEvent.type(screen.getByLabelText('下次笔试或面试'), '2027/1/5 9:30{Tab}');
  await screen.findByText('已保存');
  // Unlike a note, which is joined with the text from elsewhere, a time is replaced.
  expect(await api.getJobTarget(jobIdAt('鹿溪文化'))).toHaveProperty(
    'nextEventAt',
    new Date(2027, 0, 5, 9, 30).toISOString(),
  );
});

test('a next event that is picked is saved as a whole, and can be cleared', async () => {
  await openRecord('鹿溪文化');
  const time = screen.getByLabelText<HTMLInputElement>('下次笔试或面试');
  // Takes the first match because '15' can be a day, an hour or a minute. Days come before hours
  // in the picker and hours before minutes.
  const choose = async (name: string) =>
    userEvent.click(
      (await screen.findAllByText(name, { selector: '.ant-picker-dropdown *' }))[0] as Element,
    );
  await userEvent.click(time);
  await choose('15');
  await choose('09');
  await userEvent.click(note());
  // Day and hour were two clicks but make one request, sent when the field is left.
  await waitFor(() => expect(server.sent('PATCH')).toHaveLength(1));
  const picked = new Date(time.value);
  // The month depends on the day the test runs, so just the chosen parts are compared.
  expect([picked.getDate(), picked.getHours()]).toEqual([15, 9]);

  // The button beside the input clears it; the query would fail if there were more than one.
  fireEvent.click(within(time.parentElement as HTMLElement).getByRole('button'));
  await userEvent.click(note());
  await waitFor(() =>
    expect(server.sent('PATCH')).toEqual([
      { nextEventAt: picked.toISOString() },
      { nextEventAt: null },
    ]),
  );
});

test('of two reloads the later one is shown, whichever arrives last', async () => {
  await openRecord('云杉智造');
  // The first save asks what stands there before it is sent, and reloads after it.
  const [look, older] = [holdReply('getJobTarget'), holdReply('getJobTarget')];
  await userEvent.type(note(), '一');
  await userEvent.tab();
  // Lets the first save go on. The reload after it then falls to the second hold.
  await look.deliver();
  // This answer was made before the status changes below, so it is already out of date when it is
  // delivered.
  await older.answered;
  await api.updateJobTarget(jobIdAt('云杉智造'), { status: 'OFFER' });
  await userEvent.type(note(), '二');
  await userEvent.tab();
  // The second save's own reload has brought the new status, which overtakes the held reply.
  await screen.findByText('面试中 → 已拿 offer');
  await older.deliver();
  // Checked right after the late delivery: the older state must neither remove the status change
  // nor shorten the note.
  expect(screen.queryByText('面试中 → 已拿 offer')).not.toBeNull();
  expect(note().value).toBe('一二');
});

test('a description makes the analysis possible, which counts once and grows stale', async () => {
  new FakeCore().answer('jobs:take-match-entry', () => 'prep' as const);
  // Replaced by an empty function, so the events are counted without being sent.
  const track = vi.spyOn(productEvents, 'track').mockImplementation(() => {});
  openJobs({ openJobId: jobIdAt('鹿溪文化') });
  await screen.findByText(/这个岗位还没有岗位描述/);
  await press('记录');
  await userEvent.type(description(), '熟悉 **React** 的用法');
  await press('匹配分析');

  // The first run alone is refused for the daily limit; the second press goes through.
  server.steer
    .next('POST /job-targets/{id}/match')
    .refuse(429, { errorCode: 'JOB_MATCH_DAILY_LIMIT' });
  await press('开始分析');
  await screen.findByText('今天的匹配分析次数已用完，明天 0 点恢复');
  await press('开始分析');
  await screen.findByText('1 条经历可以写得更清楚');
  // Typed with Markdown asterisks, but quoted in the result without them.
  screen.getByText('熟悉 React 的用法');
  // The card's title starts with the company, which leads to its list item; the match tag has to
  // appear there without the drawer being closed.
  await within(screen.getByTitle(/^鹿溪文化/).closest('li') as HTMLElement).findByText('匹配 中');
  // Two presses but one event: the refused run doesn't count.
  expect(track.mock.calls).toEqual([['job.match_completed', { entry: 'prep' }]]);

  await press('记录');
  // One more character is enough to mark the result as made from an older description.
  await userEvent.type(description(), '。');
  await press('匹配分析');
  await screen.findByText(/^分析于 .* · 简历或岗位描述改过了/);
});

test('an analysis whose reply was lost is looked for before the next, and a real failure stays one', async () => {
  const match = 'POST /job-targets/{id}/match';
  openJobs({ openJobId: jobIdAt('拾灯教育') });
  await screen.findByText('林知夏-前端开发-2026.pdf');
  // The analysis is made and its reply lost. With reads refused as well, the page can't find the
  // result yet and has to report a network error.
  server.steer.next(match).dropReply();
  server.steer.always('GET /job-targets/{id}').refuse(500);
  await press('开始分析');
  await screen.findByText('网络异常，请检查网络后重试');
  server.steer.always('GET /job-targets/{id}').work();
  await press('开始分析');
  await screen.findByText('匹配程度');
  // The second press found the finished result by reading the job, so no second analysis was asked
  // for.
  expect(server.sent('POST')).toHaveLength(1);

  // Here the server itself reports the failure, which must be told as one and not as a lost
  // connection.
  server.steer.next(match).refuse(500);
  await press('重新分析');
  await screen.findByText('分析失败，请稍后重试');
});

async function closeAndOpen(company: string): Promise<void> {
  await userEvent.keyboard('{Escape}');
  // The old drawer has to be gone from the document first, or its contents could be taken for
  // those of the next one.
  await waitFor(() => expect(document.querySelector('.qv-job-drawer')).toBeNull());
  await userEvent.click(document.getElementById(jobCardId(jobIdAt(company))) as HTMLElement);
}

test('an analysis that runs behind a closed drawer is offered again only once it has failed', async () => {
  openJobs({ openJobId: jobIdAt('拾灯教育') });
  await screen.findByText('林知夏-前端开发-2026.pdf');
  // The failing round comes first, because it leaves the job without a result and so lets the
  // second round start from the same button.
  for (const outcome of ['refuse', 'work'] as const) {
    const slow = newCue();
    server.steer.next('POST /job-targets/{id}/match').until(slow)[outcome](500);
    await press('开始分析');
    await closeAndOpen('云杉智造');
    // The other job can be analysed meanwhile: the running state belongs to a job, not to the
    // drawer.
    await screen.findByText('重新分析');
    await closeAndOpen('拾灯教育');
    // Pressing the button of a running analysis must not start another, which the count at the end
    // confirms.
    await press('分析中…');
    slow.give();
    // The second round begins with the start button, so the failure has to have arrived before it.
    if (outcome === 'refuse') await screen.findByText('分析失败，请稍后重试');
  }
  await screen.findByText('匹配程度');
  await screen.findByText('重新分析');
  // One request for each of the two rounds.
  expect(server.sent('POST')).toHaveLength(2);
});

test('a result that the server has is not waited for, and its late reply takes the place of no newer one', async () => {
  openJobs({ openJobId: jobIdAt('拾灯教育') });
  await screen.findByText('林知夏-前端开发-2026.pdf');
  const reply = holdReply('matchJobTarget');
  await press('开始分析');
  // From here on the server has the result, while the page still waits for the reply.
  await reply.answered;
  await closeAndOpen('拾灯教育');
  // Found by reading the job at the reopening, with the first reply still held.
  const made = await screen.findByText(/分析于/);

  const before = made.textContent;
  // 86,400,000 ms is one day, so the second analysis carries a different time from the first.
  server.steer.passTime(86_400_000);
  await press('重新分析');
  await waitFor(() => expect(screen.getByText(/分析于/).textContent).not.toBe(before));
  // With reads refused, no reload could repair the display if the late reply had put the older
  // result back.
  server.steer.always('GET /job-targets/{id}').refuse(500);
  await reply.deliver();
  expect(screen.getByText(/分析于/).textContent).not.toBe(before);
});

test('a link that the core refuses is told', async () => {
  // The core answers with a refusal instead of throwing, so the page has to look at ok to notice
  // it.
  new FakeCore().answer('app:open-link', () => ({ ok: false, error: 'invalid url' }));
  openJobs({ openJobId: jobIdAt('云杉智造') });
  await press('去投递');
  await screen.findByText('无法打开浏览器，请稍后重试');
});

test('a deleted job leaves drawer and board, with what couldn’t be noted of it; any other stays', async () => {
  await openRecord('半夏科技');
  server.steer.next('PATCH /job-targets/{id}').refuse(500);
  await userEvent.type(note(), '内推{Tab}');
  await screen.findByText('保存失败，请重试');
  // The first deletion fails, and the job must still be there for the second try.
  server.steer.next('DELETE /job-targets/{id}').refuse(500);
  await press('删除这个岗位');
  await press('删除');
  await screen.findByText('删除失败，请重试');
  // The job is deleted and the reply lost; that still has to end as a deletion, not as an error.
  server.steer.next('DELETE /job-targets/{id}').dropReply();
  await press('删除这个岗位');
  await press('删除');
  await screen.findByText('已删除');
  await waitFor(() => expect(screen.queryAllByText('前端架构师')).toEqual([]));
  // The refused note is the one PATCH there was: the unsaved text went with the job and was not
  // sent again.
  expect(server.sent('PATCH')).toHaveLength(1);
});

test.each(['匹配分析', '定制简历', '面试准备'])(
  'under %s, résumés that didn’t load aren’t called none',
  async (tab) => {
    // Starting returns the function that stops it, which is handed over to run when the test ends,
    // passed or not.
    onTestFinished(startServerData());
    server.steer.always('GET /resumes').refuse(429);
    openJobs({ openJobId: jobIdAt('云杉智造') });
    await press(tab);
    await screen.findAllByText('简历列表没加载成功');
    // These are the texts for someone without résumés; a failed load must not be taken for an
    // empty list.
    expect(screen.queryByText(/先上传一份|去「简历」页上传|还没有为这个岗位定稿/)).toBeNull();

    server.steer.always('GET /resumes').work();
    // Prompts the page to ask again, without a click by the user.
    serverIsBack();
    await waitFor(() => expect(screen.queryByText('简历列表没加载成功')).toBeNull());
    // Panels of other tabs may stay in the document while hidden, so the file name is looked for
    // in the visible one.
    await screen.findByText(/\.pdf$/, { selector: '[role=tabpanel][aria-hidden=false] *' });
  },
);
