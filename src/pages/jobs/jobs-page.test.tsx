import { act, cleanup, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { describe, expect, test } from 'vitest';
import { monthDay } from '#shared/time/local-time';
import { SEED_RESUMES } from '../../../stand-ins/server/areas/resumes-seed';
import { newCue } from '../../../stand-ins/server/steering';
import { api } from '../frame/api/api';
import { notifyJobTargetsChanged } from '../frame/hooks/job-target-refresh';
import { useAuthStore } from '../frame/session/auth-store';
import { SIGNED_OUT } from '../frame/session/session-record';
import { FakeCore } from '../frame/testing/fake-core';
import { holdReply, signInOn } from '../frame/testing/on-the-server';
import { currentTab, jobIdAt, openJobs, playJobsServer, press } from './testing/jobs-page';

const server = await playJobsServer();

/**
 * The pattern is bound to the start of the text, so more words may follow the company within the
 * same element.
 */
const cardAt = (company: string) => screen.findByText(new RegExp(`^${company}`));
/**
 * Names a card's column by the label of the section around it. It waits for the card to appear,
 * not for it to move, so a move that takes time needs waitFor around this.
 */
const columnOf = async (company: string) =>
  (await cardAt(company)).closest('section')?.getAttribute('aria-label');

/**
 * Fires the drop alone, without a drag before it. The fake dataTransfer gives the job's id
 * whatever format is asked for.
 */
function drop(company: string, column: string | RegExp): void {
  const dataTransfer = { getData: () => jobIdAt(company) };
  fireEvent.drop(screen.getByLabelText(column), { dataTransfer });
}

describe('the board', () => {
  test.each(['GET /job-targets', 'GET /job-targets/capabilities'] as const)(
    'jobs that a failure of %s keeps away aren’t called none, and can be asked for again',
    async (request) => {
      // Refuses one request only, so the retry further down gets its answer.
      server.steer.next(request).refuse(429);
      openJobs();
      await screen.findByText('请检查网络后重试。');
      // Neither the hint for an empty board nor a column may show, since nothing is known about
      // the jobs yet.
      expect([screen.queryByText('还没有岗位'), screen.queryByText('面试中')]).toEqual([
        null,
        null,
      ]);
      await press('重试');
      expect(await columnOf('云杉智造')).toBe('面试中');
    },
  );

  test('an older list that arrives last is not shown', async () => {
    // Held from the first request on: its reply still has the job under 面试中, and is let through
    // only after a newer list has shown 已拿 offer.
    const older = holdReply('listJobTargets');
    openJobs();
    await older.answered;
    await api.updateJobTarget(jobIdAt('云杉智造'), { status: 'OFFER' });
    act(notifyJobTargetsChanged);
    expect(await columnOf('云杉智造')).toBe('已拿 offer');
    await older.deliver();
    expect(await columnOf('云杉智造')).toBe('已拿 offer');
  });

  // Three drops overlap here. The first is refused but its reply is held, the second puts a card
  // where it already is and sends nothing, and the third closes a job. That leaves two PATCH
  // requests.
  test('a card on its way stays in its new column, and returns when all requests fail', async () => {
    openJobs();
    await cardAt('鹿溪文化');
    server.steer.next('PATCH /job-targets/{id}').refuse(500);
    const slow = holdReply('updateJobTarget');
    drop('鹿溪文化', '笔试');
    await slow.answered;
    drop('云杉智造', '面试中');
    drop('砚池地理', /展开已结束/);
    await screen.findByLabelText('展开已结束 2');
    // The list read after the third drop has come back by now, and on the server the first card is
    // still under 想投. The board must nevertheless keep it under 笔试 while its own request is open.
    await waitFor(() =>
      expect(server.log.at(-1)).toMatchObject({ request: 'GET /job-targets', status: 200 }),
    );
    expect(await columnOf('鹿溪文化')).toBe('笔试');

    // With each further request cut, the board can't learn the old column from a new list. It has
    // to put the card back by itself.
    server.steer.always('*').cut();
    await slow.deliver();
    await screen.findByText('状态没改成功，请检查网络后再试');
    await waitFor(async () => expect(await columnOf('鹿溪文化')).toBe('想投'));
    expect(server.sent('PATCH')).toEqual([{ status: 'WRITTEN_TEST' }, { status: 'CLOSED' }]);
  });

  // The server keeps the first PATCH waiting until the cue. The second move has to reach it after
  // the first, or the job would end as WRITTEN_TEST.
  test('a card that is moved back at once ends where it was, however slow the first move is', async () => {
    openJobs();
    await cardAt('鹿溪文化');
    const slow = newCue();
    server.steer.next('PATCH /job-targets/{id}').until(slow).work();
    drop('鹿溪文化', '笔试');
    drop('鹿溪文化', '想投');
    expect(await columnOf('鹿溪文化')).toBe('想投');
    // A whole request comes and goes while the first move is still held, which gives the second
    // move time to overtake it if nothing kept them in order.
    await api.listJobTargets();
    slow.give();
    await waitFor(() =>
      expect(server.sent('PATCH')).toEqual([{ status: 'WRITTEN_TEST' }, { status: 'WISHLIST' }]),
    );
    await waitFor(async () =>
      expect(await api.getJobTarget(jobIdAt('鹿溪文化'))).toHaveProperty('status', 'WISHLIST'),
    );
    expect(await columnOf('鹿溪文化')).toBe('想投');
  });

  // Without the AI part, the dialog offers no field for a description, a job without a name is
  // refused, and the drawer opens at 记录 with no 匹配分析 in it.
  test('with the board alone, jobs are added by link and open at their record', async () => {
    server.areas.jobs.offer({ visible: false });
    signInOn(server, '19900005678');
    openJobs();
    await press('只记一个链接');
    expect(screen.queryByText('粘贴岗位描述')).toBeNull();
    await press('保存到想投');
    await screen.findByText('请填写岗位名称');
    await userEvent.type(screen.getByLabelText('岗位'), '测试');
    await press('保存到想投');
    expect(await currentTab()).toBe('记录');
    expect(screen.queryByText('匹配分析')).toBeNull();
  });

  // Both come with a job to open, which must not keep them on the page: the redirect wins.
  test.each([
    [
      'who is offered neither',
      () => server.areas.jobs.offer({ visible: false, boardVisible: false }),
    ],
    [
      'whose server has no jobs',
      () => server.steer.always('GET /job-targets/capabilities').refuse(404),
    ],
  ])('%s is sent home, whatever they came for', async (_, prepare) => {
    prepare();
    const router = openJobs({ openJobId: jobIdAt('云杉智造') });
    await waitFor(() => expect(router.state.location.pathname).toBe('/'));
  });

  test('a job that is gone isn’t said to be out of reach', async () => {
    openJobs({ openJobId: 'deleted' });
    await screen.findByText('这个岗位已不存在，可能已经删除');
    // Rules out two wrong texts: the advice to check the network, and a message that begins with
    // 岗位不存在.
    expect(screen.queryByText(/请检查网络|^岗位不存在/)).toBeNull();
  });

  test('what another page asks for is done once', async () => {
    const router = openJobs({ openJobId: jobIdAt('云杉智造'), openJobTab: 'prep' });
    expect(await currentTab()).toBe('面试准备');
    // REPLACE with a null state means that the wish has left the history entry, so neither going
    // back nor a reload opens the job again.
    expect(router.state).toMatchObject({ historyAction: 'REPLACE', location: { state: null } });
  });
});

describe('adding a job', () => {
  // Holds one phone number, hence the 1 in the notice about removed contact details, and a company
  // and a position from which 青禾网络 and the category product are read.
  const AD = '青禾网络 · 上海\n岗位：产品经理\n电话 13800001111';
  // Sets the field's whole text in one change, so a second call replaces the first text and
  // doesn't add to it.
  const paste = async (text: string) =>
    fireEvent.change(await screen.findByLabelText('岗位描述'), { target: { value: text } });

  test('a job that is added for a résumé opens at its tailoring', async () => {
    const [, resume] = SEED_RESUMES;
    openJobs({ addJobForResumeId: resume?.id ?? '' });
    // Blank space and a line break count as no description.
    await paste(' \n');
    await press('识别');
    await screen.findByText('请先粘贴岗位描述');
    await paste(AD);
    await press('识别');
    await screen.findByText('已自动去掉 1 处招聘方联系方式');
    await press('上一步');
    expect(screen.getByLabelText('岗位描述')).toHaveProperty('value', AD);
    await press('识别');
    await press('保存到想投');

    // The tailoring tab needs both: the job was added for a résumé, and it has a description. The
    // résumé it was added for is then named in the intro.
    expect(await currentTab()).toBe('定制简历');
    await screen.findByText(resume?.fileName ?? '', { selector: '.qv-tailor-intro *' });
    expect(server.sent('POST /job-targets').at(-1)).toMatchObject({
      company: '青禾网络',
      positionCategory: 'product',
      sourceType: 'PASTE',
    });
  });

  // The dialog is closed and opened anew while the reply is held. The late result belongs to the
  // first dialog, so the second must stay at its empty first step.
  test('a recognition that comes after its dialog has closed is dropped', async () => {
    openJobs({ addJobForResumeId: 'any' });
    const late = holdReply('extractJobFromText');
    await paste(AD);
    await press('识别');
    await userEvent.click(screen.getByLabelText('关闭', { selector: 'button' }));
    await press('放弃');
    await userEvent.click(within(screen.getByRole('banner')).getByText('添加岗位'));
    await late.deliver();
    expect(screen.queryByText('核对岗位信息')).toBeNull();
    expect(screen.getByLabelText('岗位描述')).toHaveProperty('value', '');
  });

  test('a recognition of a text that was changed meanwhile is dropped', async () => {
    openJobs({ addJobForResumeId: 'any' });
    const late = holdReply('extractJobFromText');
    await paste(AD);
    await press('识别');
    // The reply describes the text before this change. Taking it would lead on with details that
    // don't fit what the field now says.
    await paste(`${AD}，双休`);
    await late.deliver();
    expect(screen.getByLabelText('岗位描述')).toHaveProperty('value', `${AD}，双休`);
  });

  test('quitting and another page ask about a job that is being added, until its dialog closes', async () => {
    const core = new FakeCore();
    const router = openJobs({ addJobForResumeId: 'any' });
    // Samples the core's flag at three moments: false with an empty dialog, true once text is in
    // it, false after it was discarded.
    const asks = [core.asksBeforeQuit];
    await paste(AD);
    asks.push(core.asksBeforeQuit);
    // As a reminder or the tray does it.
    await act(() => router.navigate('/settings'));
    await press('继续填写');
    expect(screen.getByLabelText('岗位描述')).toHaveProperty('value', AD);
    await userEvent.click(screen.getByLabelText('关闭', { selector: 'button' }));
    await press('放弃');
    expect([...asks, core.asksBeforeQuit]).toEqual([false, true, false]);
  });

  test('the dialog holds on to a job until it is saved, which happens once', async () => {
    // Gives undefined once the field is gone, which is how the test sees that the dialog has
    // closed.
    const company = () => screen.queryByLabelText<HTMLInputElement>('公司（选填）')?.value;
    openJobs({ addJobForResumeId: 'any' });
    await press('只记链接');
    await userEvent.type(screen.getByLabelText('岗位'), '测试');
    // Escape at the end of the typing tries to close the dialog, which asks first because
    // something was entered.
    await userEvent.type(screen.getByLabelText('公司（选填）'), '轻舟出行{Escape}');
    await press('继续填写');
    await waitFor(() => expect(screen.queryByText('继续填写')).toBeNull());

    // The refusal is held back, so the close button can be seen disabled while the save is under
    // way.
    const saving = holdReply('createJobTarget');
    server.steer.next('POST /job-targets').refuse(500);
    await press('保存到想投');
    expect(screen.getByLabelText('关闭', { selector: 'button' })).toHaveProperty('disabled', true);
    await saving.deliver();
    await screen.findByText('保存失败，请重试');
    expect(company()).toBe('轻舟出行');

    // The server takes this job but its reply is lost. One read of the list works and the later
    // ones fail, so the dialog can't find out that the job exists and reports a network error.
    server.steer.next('POST /job-targets').dropReply();
    server.steer.next('GET /job-targets').work();
    server.steer.always('GET /job-targets').refuse(500);
    await press('保存到想投');
    await screen.findByText('网络异常，请检查网络后重试');
    // Now the list can be read again, and the next press finds the job instead of sending it once
    // more. In all there are two POST requests: the refused one and the one without a reply.
    server.steer.always('GET /job-targets').work();
    await press('保存到想投');
    await screen.findByText('已保存到「想投」');
    await waitFor(() => expect(company()).toBeUndefined());
    expect(server.sent('POST /job-targets')).toHaveLength(2);
  });

  test('a new job outlives a login that expires, but not its closing', async () => {
    // Ends the session first and only then removes the page, so the form has to survive outside
    // the component tree until the same person is back.
    const signInAnew = (): void => {
      act(() => useAuthStore.setState(SIGNED_OUT));
      cleanup();
      signInOn(server);
      openJobs();
    };
    openJobs({ addJobForResumeId: 'any' });
    await paste(AD);
    await press('识别');
    await screen.findByText('核对岗位信息');
    await userEvent.type(screen.getByLabelText('城市'), '浦东');
    signInAnew();
    // 上海 was read from the ad and 浦东 typed behind it, so the edit has survived along with the
    // recognised value.
    expect(await screen.findByLabelText('城市')).toHaveProperty('value', '上海浦东');

    // Discarding the form must also make it forgotten, or the next login would bring the dialog
    // back.
    await userEvent.click(screen.getByLabelText('关闭', { selector: 'button' }));
    await press('放弃');
    signInAnew();
    await cardAt('云杉智造');
    expect(screen.queryByLabelText('城市')).toBeNull();
  });

  test('a refused picture leaves the one before in its place', async () => {
    openJobs({ addJobForResumeId: 'any' });
    await press('截图识别');
    // Pastes onto the window, as no field needs the focus for a picture.
    const pasteImage = (type: string) => {
      const items = [{ type, getAsFile: () => new File(['picture'], '', { type }) }];
      fireEvent.paste(window, { clipboardData: { items } });
    };
    pasteImage('image/png');
    const shown = (await screen.findByAltText('岗位截图')).getAttribute('src');
    pasteImage('image/gif');
    await screen.findByText('请选择 PNG 或 JPG 图片');
    expect(screen.getByAltText('岗位截图').getAttribute('src')).toBe(shown);
  });
});

test('the schedule comes first until the board is chosen, and a job’s rounds lead back to it', async () => {
  server.areas.jobs.offer({ schedule: { visible: true } });
  openJobs();
  await screen.findByText(/^即将到来/);
  await press('看板');
  expect(localStorage.getItem('qv:jobs-tab')).toBe('board');
  // The switcher is handed to whichever view is shown, so the focus has to be on the chosen label
  // after the views have changed places.
  expect(document.activeElement?.closest('label')?.textContent).toContain('看板');

  await userEvent.click(await cardAt('半夏科技'));
  await press('记录');
  await press('二面 · 主管面');
  await screen.findByText('改时间');
  // Being led to the schedule by a round is no choice of a tab, so the stored one stays at board.
  expect(localStorage.getItem('qv:jobs-tab')).toBe('board');
  cleanup();
  // As home's 查看日程 does it.
  openJobs({ scheduleIntent: {} });
  await screen.findByText(/^即将到来/);
});

// Changing the tab takes the board off the page. Its search text and the switch for ended jobs
// must come back with it.
test('what was searched for among the jobs is still there after a look at the schedule', async () => {
  server.areas.jobs.offer({ schedule: { visible: true } });
  localStorage.setItem('qv:jobs-tab', 'board');
  openJobs();
  await userEvent.type(await screen.findByLabelText('搜索公司或岗位'), '云杉');
  await userEvent.click(screen.getByLabelText('显示已结束'));
  await press('面试日程');
  await screen.findByText(/^即将到来/);
  await press('看板');
  await cardAt('云杉智造');
  expect(screen.queryByText(/^鹿溪文化/)).toBeNull();
  expect(screen.getByLabelText('搜索公司或岗位')).toHaveProperty('value', '云杉');
  expect(screen.getByLabelText('已结束')).toBeTruthy();
});

test.each([
  ['job', 'board', /^云杉智造/, '这项功能暂时不可用，请稍后再试'],
  ['invitation', 'schedule', '粘贴邀请识别', '智能识别 · 今天还剩 0 次'],
])(
  'what wasn’t available as the page opened may be at the next %s',
  async (_, tab, entry, lack) => {
    localStorage.setItem('qv:jobs-tab', tab);
    const schedule = { visible: true, aiParseAvailable: true, parseRemainingToday: 0 };
    const caps = { visible: true, boardVisible: true, schedule, generationAvailable: false };
    // Only the first answer lacks the features. The one asked for as something opens comes from
    // the server as usual and makes the notice go away.
    server.steer.next('GET /job-targets/capabilities').answer(caps);
    openJobs();
    // Held so that the notice can be seen before the newer capabilities replace it.
    const asking = holdReply('getJobTargetCapabilities');
    await userEvent.click(await screen.findByText(entry));
    await screen.findByText(lack);
    await asking.deliver();
    await waitFor(() => expect(screen.queryByText(lack)).toBeNull());
  },
);

test('a first round that is booked moves its job on the board', async () => {
  server.areas.jobs.offer({ schedule: { visible: true } });
  localStorage.setItem('qv:jobs-tab', 'board');
  openJobs();
  await userEvent.click(await cardAt('鹿溪文化'));
  await press('记录');
  await press('加一轮');
  const time = await screen.findByLabelText('日期和时间');
  // So far ahead that the round lies in the future whenever the test runs.
  fireEvent.change(time, { target: { value: '2099-01-05 10:00' } });
  await press('保存');
  await screen.findByText('已加进面试日程');
  await press('看板');
  await screen.findByText('鹿溪文化', { selector: '[aria-label=面试中] *' });
});

// ON_HOLD has no label here. The head must still show the day of the change, and the history ends
// its line after the arrow, with no name behind it.
test('a status that this version doesn’t know leaves the day on which the job got it', async () => {
  const job = await api.getJobTarget(jobIdAt('云杉智造'));
  const { statusChangedAt: at, status: fromStatus } = job;
  const events = [{ fromStatus, toStatus: 'ON_HOLD', at }];
  const changed = { ...job, status: 'ON_HOLD', nextEventAt: null, events };
  server.steer.always(`GET /job-targets/${job.id}`).answer(changed);
  openJobs({ openJobId: job.id });
  await screen.findByText(monthDay(at), { selector: '.qv-job-head *' });
  await press('记录');
  await screen.findByText('面试中 →');
});
