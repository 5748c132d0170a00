/*
 * Runs both exports through their real components against a played server and a fake core: the
 * list of interviews, saved as JSON, and the data of the account, packed by the server and saved
 * by the core. The tests press buttons by their visible text, steer how the server answers the
 * next requests, and check the page, the server's log and what the core was asked. The account
 * tests also stop the clock, so that polling happens only when a test lets time pass.
 */
import { act, cleanup, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { SaveOptions } from '#shared/bridge/files';
import { LOGIN } from '../../../../stand-ins/server/seed';
import { newCue } from '../../../../stand-ins/server/steering';
import { useAuthStore } from '../../frame/session/auth-store';
import { SIGNED_OUT } from '../../frame/session/session-record';
import { playBrowser } from '../../frame/testing/browser';
import { FakeCore } from '../../frame/testing/fake-core';
import { signInOn } from '../../frame/testing/on-the-server';
import { openRoutedPage } from '../../frame/testing/open-page';
import { pressText } from '../../frame/testing/press';
import { playServer } from '../../frame/testing/server';
import { stopTime } from '../../frame/testing/stop-time';
import { pageClock } from '../../frame/time/page-clock';
import { AccountExportSectionGate } from './account-export-section';
import { ExportInvalidation } from './export-invalidation';
import { useInterviewListExport } from './use-interview-list-export';

const server = await playServer();
let core: FakeCore;
// The core is new for each test, so answers set in one don't reach the next. Signing in must come
// before the page opens, or the gate shows only its request to log in.
beforeEach(() => {
  core = new FakeCore();
  signInOn(server);
});

/**
 * `ExportInvalidation` is mounted alongside so that the end of a login is passed on to the core as
 * well.
 */
function Exports() {
  return (
    <>
      <button type="button" onClick={useInterviewListExport()}>
        导出 JSON
      </button>
      <AccountExportSectionGate />
      <ExportInvalidation />
    </>
  );
}

/**
 * The empty second route lets a test leave the section and come back while the rest of the page
 * lives on.
 */
const open = () =>
  openRoutedPage(
    [
      { path: '/', element: <Exports /> },
      { path: '*', element: null },
    ],
    '/',
  );

describe('the list of interviews', () => {
  let saved: SaveOptions[];
  beforeEach(() => {
    saved = [];
    // `push` gives the new length, so the first file is "saved" as /1.json and the second as
    // /2.json.
    core.answer('file:save', (file) => ({ filePath: `/${saved.push(file)}.json` }));
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // Together with the four interviews already there this makes 250, enough to need several
    // pages.
    server.areas.history.addOlder(246);
    open();
  });

  test('is saved whole, with its reviews marked', async () => {
    await pressText('导出 JSON');
    await screen.findByText('导出成功');
    const { data, total } = JSON.parse(saved[0]?.content ?? '');
    // Three requests fetch the 250 interviews; the tests below count on the same three.
    expect([data.length, total, server.log.length]).toEqual([250, 250, 3]);
    expect(data).toContainEqual(
      expect.objectContaining({ report: expect.objectContaining({ aiGenerated: true }) }),
    );
  });

  test('is saved once at a double click, and again later', async () => {
    await userEvent.dblClick(screen.getByText('导出 JSON'));
    await screen.findByText('导出成功');
    await pressText('导出 JSON');
    await waitFor(() => expect(saved).toHaveLength(2));
    // Two exports of three requests each: the double click started one run, not two.
    expect(server.log).toHaveLength(6);
  });

  test('is named after the day of this computer, also early in the morning', async () => {
    // Month 2 is March. Half past midnight is still the day before in UTC for places east of it:
    // at UTC+8 it is 16:30 on 8 March, so a name made from the UTC date would fail here.
    const early = new Date(2026, 2, 9, 0, 30).getTime();
    const now = vi.spyOn(pageClock, 'now').mockReturnValue(early);
    onTestFinished(() => now.mockRestore());
    await pressText('导出 JSON');
    await screen.findByText('导出成功');
    expect(saved[0]?.defaultPath).toBe('Quorvel_面试数据_2026-03-09.json');
  });

  test.each([
    [0, '没导出成功，请检查网络后再试'],
    [1, '导出不完整，请重试'],
  ])('is not saved when the server fails after %i pages', async (pages, toast) => {
    // Steps are used up in order. With 0 the first request is refused; with 1 the first page
    // arrives and the second is refused, which has a message of its own.
    if (pages > 0) server.steer.next('GET /interviews').work();
    server.steer.next('GET /interviews').refuse(500);
    await pressText('导出 JSON');
    await screen.findByText(toast);
    expect(saved).toEqual([]);
  });

  test('is not saved once its user has signed out', async () => {
    const last = newCue();
    for (let page = 0; page < 2; page++) server.steer.next('GET /interviews').work();
    // Holds back the last page, so that the user is gone before the list is whole.
    server.steer.next('GET /interviews').until(last).work();
    await pressText('导出 JSON');
    await waitFor(() => expect(server.log).toHaveLength(3));
    act(() => useAuthStore.setState(SIGNED_OUT));
    last.give();
    // Waits for the run to end; checked sooner, `saved` would be empty in any case.
    await waitFor(() => expect(screen.queryByText('正在导出…')).toBeNull());
    expect(saved).toEqual([]);
  });

  test('is no trouble of the network when it can’t be written', async () => {
    // The pages all arrive here and only the writing fails, so the message must speak of the place
    // and not of the network.
    core.answer('file:save', () => {
      throw new Error('EACCES');
    });
    await pressText('导出 JSON');
    await screen.findByText('没保存成功，请再试一次，或换个位置保存。');
  });
});

describe('the data of the account', () => {
  const CREATE = 'POST /user/exports';
  const STATE = 'GET /user/exports/{id}';

  let pass: ReturnType<typeof stopTime>;
  beforeEach(() => {
    pass = stopTime();
  });

  // Long enough for a row in progress to be asked about again.
  const tick = () => pass(5000);
  // Gives undefined when the text isn't inside a button, so a check against `false` fails then
  // too.
  const isOff = (text: string) => screen.getByText(text).closest('button')?.disabled;
  const atRest = () => waitFor(() => expect(isOff('重新读取')).toBe(false));

  // Waits until the section is at rest, not for success: tests with a refused request use it as
  // well.
  async function request(): Promise<void> {
    await pressText('申请账户导出');
    await pressText('确认申请');
    await atRest();
  }

  // The packing is finished before time passes, so the next poll finds the job ready.
  async function openReady() {
    const router = open();
    await request();
    server.areas.exports.finishPacking();
    await tick();
    await screen.findByText('可下载');
    await atRest();
    return router;
  }

  test('is followed until it is ready, saved by the core, and can be taken back', async () => {
    core.answer('export:account-data', () => ({ saved: true }));
    await openReady();
    screen.getByText(/^quorvel-data-.*\.zip · \d+\.\d KiB$/);
    expect(isOff('申请账户导出')).toBe(false);
    await pressText('下载并保存 ZIP');
    await screen.findByText('已保存到所选位置。');

    await pressText('取消此导出');
    await screen.findByText('已取消或资料已变化');
    await pressText('收起结果');
    // Reading again shows that the receipt itself is gone, and not just its row on this page.
    await pressText('重新读取');
    expect(screen.queryByRole('article')).toBeNull();
  });

  test.each([
    ['账户数据 ZIP 已保存到所选位置。', () => ({ saved: true }), '已保存到所选位置。'],
    [
      '账户数据 ZIP 没保存成功，请到设置里再试一次。',
      () => {
        throw new Error('EXPORT_SAVE_FAILED');
      },
      '没保存成功，请再试一次，或换个位置保存。',
    ],
  ])('says elsewhere "%s", and tells it on return', async (toast, outcome, row) => {
    // Keeps the core's answer back until the user has left for the second time. The visit in
    // between shows that the row is still busy, so a save outlives the section that started it.
    const end = newCue();
    core.answer('export:account-data', async () => {
      await end.given;
      return outcome();
    });
    const router = await openReady();
    await pressText('下载并保存 ZIP');
    await act(() => router.navigate('/elsewhere'));
    await act(() => router.navigate('/'));
    expect(isOff('查询原申请')).toBe(true);
    await act(() => router.navigate('/elsewhere'));
    end.give();
    await screen.findByText(toast);
    await act(() => router.navigate('/'));
    await screen.findByText(row);
  });

  test('whose reply was no use waits for the user on the next visit, and is the same job', async () => {
    // The request arrives but its reply can't be used, so the page can't tell whether a job
    // exists. The receipt stays, without a job.
    server.steer.next(CREATE).answer(null);
    open();
    await request();
    screen.getByText(/^暂时无法确认结果/);
    cleanup();

    open();
    await screen.findByText('结果待确认');
    await tick();
    // Still one request after the tick: `rowToPoll` passes over a row without a job.
    expect([isOff('申请账户导出'), server.log.length]).toEqual([true, 1]);
    await pressText('查询原申请');
    await screen.findByText(/等待打包|正在打包/);
    // The same body is sent again, so asking about the old request doesn't become a second one.
    expect(server.log[1]?.body).toEqual(server.log[0]?.body);
  });

  test('is not asked about from a hidden page, nor after a failure', async () => {
    server.steer.always(STATE).refuse(429);
    const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
    onTestFinished(() => hidden.mockRestore());
    open();
    await request();
    // Spied on only after the request, so just the polls are counted. Of three ticks the first
    // falls on a hidden page, the second is refused, and the third sends nothing because the row
    // has an error.
    const fetches = vi.spyOn(globalThis, 'fetch');
    onTestFinished(() => fetches.mockRestore());
    await tick();
    expect(fetches).not.toHaveBeenCalled();

    hidden.mockReturnValue(false);
    await tick();
    await screen.findByText('操作较频繁，请稍后查询原申请。');
    await tick();
    expect(fetches).toHaveBeenCalledOnce();
  });

  test('that is not offered leaves no request behind', async () => {
    server.steer.next(CREATE).refuse(503);
    open();
    await request();
    screen.getByText('账户导出暂未开放，请稍后再试。');
    await pressText('重新读取');
    expect(screen.queryByRole('article')).toBeNull();
  });

  test('that changes while the dialog is open says so in place of a failure', async () => {
    // A new interview changes the data of the account, which ends the finished export. The core's
    // error is then dropped in favour of the state that the server gives.
    core.answer('export:account-data', () => {
      server.areas.history.addOlder(1);
      throw new Error('EXPORT_NOT_READY_REVOKED');
    });
    await openReady();
    await pressText('下载并保存 ZIP');
    await screen.findByText('已取消或资料已变化');
    expect(screen.queryByText(/暂时无法确认/)).toBeNull();
  });

  test('that can’t be saved for want of a network says so', async () => {
    // The line is cut only once the core is asked: the check before saving still works, and the
    // one after it fails.
    core.answer('export:account-data', () => {
      server.steer.always(STATE).cut();
      throw new Error('EXPORT_SAVE_FAILED');
    });
    await openReady();
    await pressText('下载并保存 ZIP');
    await screen.findByText(/^暂时无法确认结果，请检查网络/);
  });

  test('takes no new request while a receipt is damaged', async () => {
    await openReady();
    const key = Object.keys(localStorage).find((name) => name.includes('account-export'));
    // A lone brace is not valid JSON, so the stored receipts can't be read.
    localStorage.setItem(key ?? '', '{');
    await pressText('重新读取');
    screen.getByText(/^暂时读不到上次的导出申请/);
    expect(isOff('申请账户导出')).toBe(true);
  });

  test('outlasts a token that runs out while the dialog is open', async () => {
    playBrowser();
    const { token, user, refreshToken } = server.steer.signIn(LOGIN.phone, 'a'.repeat(64));
    useAuthStore.getState().adoptLogin(token, user, refreshToken);
    core.answer('export:account-data', () => {
      server.steer.next(STATE).refuse(401);
      server.steer.next('GET /user/profile').refuse(401);
      throw new Error('EXPORT_HTTP_401');
    });
    await openReady();
    await pressText('下载并保存 ZIP');
    // Neither the old token nor null: the session was renewed, and the user wasn't signed out.
    await waitFor(() => expect([token, null]).not.toContain(useAuthStore.getState().token));
    await pressText('查询原申请');
    await screen.findByText('可下载');
  });

  test('has not failed because its user logs out meanwhile', async () => {
    open();
    await request();
    const fetches = vi.spyOn(globalThis, 'fetch');
    onTestFinished(() => fetches.mockRestore());
    await pressText('查询原申请');
    act(() => useAuthStore.setState(SIGNED_OUT));
    // Lets the reply arrive after the sign-out, so a late answer has its chance to leave an error
    // behind.
    await act(async () => void (await fetches.mock.results[0]?.value));
    signInOn(server);
    await screen.findByText('结果待确认');
    expect(screen.queryByText(/^暂时无法确认结果/)).toBeNull();
  });

  test('ends with the login, here and in the core', async () => {
    playBrowser();
    await openReady();
    // With every request refused the session can't be renewed either, so the login is over.
    server.steer.always('*').refuse(401);
    await pressText('查询原申请');
    await screen.findByText('登录后可申请账户数据导出。');
    expect(useAuthStore.getState().token).toBeNull();
    expect(core.heard).toContainEqual(['export:invalidate']);
  });
});
