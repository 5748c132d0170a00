/*
 * Drives the knowledge page by its visible texts against a simulated server, and judges the
 * outcome by the screen and by the server's log. One server with a halted clock serves the whole
 * file; before each test the user signs in anew and the remembered forms are dropped. Trouble is
 * set on `server.steer` ahead of the press that is to run into it. For this reason draftPair and
 * draftFact stop short of saving: the test sets its trouble in between.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { type DataRouter, Link } from 'react-router-dom';
import { beforeEach, describe, expect, test } from 'vitest';
import { post } from '#shared/api/call';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { NOTES_BASE } from '../../../stand-ins/server/areas/knowledge/seed';
import { TOKEN_LIFE_MS } from '../../../stand-ins/server/people/sessions';
import type { Route } from '../../../stand-ins/server/routes';
import { LOGIN } from '../../../stand-ins/server/seed';
import { newCue } from '../../../stand-ins/server/steering';
import { api } from '../frame/api/api';
import { useAuthStore } from '../frame/session/auth-store';
import { forgetForms } from '../frame/session/kept-forms';
import { playBrowser } from '../frame/testing/browser';
import { FakeCore } from '../frame/testing/fake-core';
import { serverIsBack } from '../frame/testing/on-the-server';
import { openPage, openRoutedPage } from '../frame/testing/open-page';
import { pressWhenReady } from '../frame/testing/press';
import { playServer } from '../frame/testing/server';
import { KnowledgeRecoverySync, useKnowledgeRecoveryStore } from './recovery/recovery-store';
import { KnowledgeRoute } from './workspace/knowledge-page';

/**
 * Used both for the client's header and for the sign-in, so the session belongs to the device that
 * sends the requests.
 */
const DEVICE = 'd'.repeat(64);
const CHECKOUT = '商家结算台复盘.md';
const LEAVING = '为什么想换工作？';
const SAVE_QA = 'POST /knowledge/bases/{id}/qa';
const LIST = 'GET /knowledge/bases/{id}/documents';
/**
 * Matches the start of the notice for an unknown result; tests use it to tell "perhaps saved" from
 * "refused".
 */
const UNCLEAR = /^暂时无法确认结果/;
const CHANGED = '资料状态或可用数量有变化，请刷新后再试。';

/** Its time stands still: however slow this machine is, nothing gets processed behind a test's back. */
const server = await playServer({ clock: new FakeClock(Date.now()) });

beforeEach(() => {
  playBrowser();
  new FakeCore();
  // A draft kept from one test would otherwise open again in the next.
  forgetForms();
  api.setClientIdentity({ 'X-Device-Fingerprint': DEVICE });
  const { token, refreshToken, user } = server.steer.signIn(LOGIN.phone, DEVICE);
  useAuthStore.getState().adoptLogin(token, user, refreshToken);
});

/**
 * Any path but "/" leaves the page and shows only a link back, which lets a test unmount the page
 * and return to it.
 */
async function open(): Promise<DataRouter> {
  const page = (
    <>
      <KnowledgeRecoverySync />
      <KnowledgeRoute />
    </>
  );
  const routes = [
    { path: '/', element: page },
    { path: '*', element: <Link to="/">back</Link> },
  ];
  const router = openRoutedPage(routes, '/');
  // The count must begin with 1 to 9, so a list that shows no rows doesn't pass for a loaded one.
  await screen.findByText(/^已显示 [1-9]/);
  return router;
}

const field = (label: string | RegExp) => screen.getByLabelText<HTMLInputElement>(label);
/**
 * Replaces the whole value in one change, unlike userEvent.type, which adds key by key.
 */
const type = (label: string, value: string) =>
  fireEvent.change(field(label), { target: { value } });
const tick = (label: RegExp) => fireEvent.click(field(label));
const gone = (text: string | RegExp) => waitFor(() => expect(screen.queryByText(text)).toBeNull());
const row = (title: string) => screen.getByText(title).closest('tr') as HTMLElement;
const titles = () =>
  [...document.querySelectorAll('td .qv-row-title')].map((one) => one.textContent);
/**
 * Holds refused and interrupted requests as well as successful ones, so its length counts
 * attempts. PATCH and DELETE aren't in it.
 */
const posts = () => server.log.filter(({ request }) => request.startsWith('POST /knowledge'));
const renewToken = () => act(() => useAuthStore.getState().refreshTokens());

/**
 * Waits for the select to be enabled, since its options may still be loading. It opens on
 * mousedown, not on click, and the selector keeps an equal text elsewhere on the page from being
 * taken for the option.
 */
async function choose(label: string, option: string | RegExp): Promise<void> {
  await waitFor(() => expect(field(label).disabled).toBe(false));
  fireEvent.mouseDown(field(label));
  fireEvent.click(await screen.findByText(option, { selector: '.ant-select-item-option-content' }));
}

async function draftPair(question = '最难的故障？', answer = '一次缓存击穿。'): Promise<void> {
  await pressWhenReady('添加问答');
  type('面试问题', question);
  type('参考回答', answer);
  tick(/我有权使用/);
}

describe('the lists', () => {
  test('more rows come behind those shown, a search replaces them, and only the first page is kept', async () => {
    // With the three seeded documents these 29 make 32, so the first page of 30 leaves two for the
    // second.
    for (let n = 0; n < 29; n++) {
      await api.send(
        post(`/knowledge/bases/${NOTES_BASE}/qa`, {
          operationId: `op${n}`,
          question: `问 ${n}`,
          answer: '答',
        }),
      );
    }
    await open();
    // A refused second page must leave the 30 rows in place and the button ready for another try.
    server.steer.next(LIST).refuse(429);
    await pressWhenReady('加载更多');
    await screen.findByText('操作较频繁，请稍后刷新。');
    expect(titles()).toHaveLength(30);
    await pressWhenReady('加载更多');
    await screen.findByText(/^已显示 32 份资料 ·/);

    // The spaces around the words show that the search is trimmed.
    type('搜索资料名称', ' 问 28 ');
    fireEvent.submit(field('搜索资料名称'));
    await waitFor(() => expect(titles()).toEqual(['问 28']));

    await pressWhenReady('配置面试');
    // From here on the list gets no reply, so the rows seen after coming back can only be kept
    // ones: 30, neither the 32 loaded nor the one found.
    server.steer.always(LIST).staySilent();
    fireEvent.click(await screen.findByText('back'));
    await screen.findByText('我的知识库');
    expect(titles()).toHaveLength(30);
  });

  test.each([
    ['by the keyboard', () => type('搜索资料名称', '')],
    [
      'by its cross',
      () => fireEvent.click(document.querySelector('.ant-input-clear-icon') as Element),
    ],
  ])('a search lets go when its field is emptied %s', async (_, empty) => {
    await open();
    const all = titles();
    type('搜索资料名称', '没有这份');
    fireEvent.submit(field('搜索资料名称'));
    await waitFor(() => expect(titles()).toEqual([]));
    // No submit follows: emptying the field must be enough to bring all rows back.
    empty();
    await waitFor(() => expect(titles()).toEqual(all));
  });

  test('a change to a document that has moved on is refused, and works once the list is read again', async () => {
    await open();
    // Moves the document on at the server while the page still holds the earlier state, so the
    // first press is refused.
    server.areas.knowledge.replaceElsewhere(CHECKOUT, '另一台电脑写的');
    await pressWhenReady('停用', row(CHECKOUT));
    await screen.findByText(CHANGED);
    // The list is read again by itself after the refusal. A press before that has ended would send
    // the outdated state once more.
    await waitFor(() => expect(document.querySelector('[aria-busy=true]')).toBeNull());
    await pressWhenReady('停用', row(CHECKOUT));
    await within(row(CHECKOUT)).findByText('已停用');
    expect(screen.queryByText(CHANGED)).toBeNull();
  });

  // Each route comes with the steps that call it and wait for their visible result, so one test
  // body can put trouble in the way of all three.
  const CHANGES: [Route, () => Promise<void>][] = [
    [
      'DELETE /knowledge/documents/{id}',
      async () => {
        await pressWhenReady('删除', row(CHECKOUT));
        await pressWhenReady('确认删除');
        await gone(CHECKOUT);
      },
    ],
    [
      'PATCH /knowledge/documents/{id}',
      async () => {
        await pressWhenReady('停用', row(CHECKOUT));
        await within(row(CHECKOUT)).findByText('已停用');
      },
    ],
    [
      'PATCH /knowledge/bases/{id}',
      async () => {
        await pressWhenReady('管理知识库');
        type('知识库名称', '复盘');
        await pressWhenReady('保存名称');
        await screen.findByTitle('复盘');
        await gone('保存名称');
      },
    ],
  ];
  // With `dropReply` the server does the work and the answer is lost; with `cut` the request never
  // arrives. The page can't tell them apart, and must end up with the change done in both cases.
  describe.each(['dropReply', 'cut'] as const)('after one %s', (trouble) => {
    test.each(CHANGES)('%s is done, and nobody has to ask', async (route, change) => {
      await open();
      server.steer.next(route)[trouble]();
      await change();
      expect(screen.queryByText(UNCLEAR)).toBeNull();
    });
  });

  // Three failures in turn: the bases, then the documents of a base that could be read, then one
  // version in the drawer. Each must be made good when the server returns, without a press.
  test('a list that can’t be read is no empty one, and is read by itself when the server is back', async () => {
    server.steer.next('GET /knowledge/bases').refuse(500);
    openPage([{ path: '/', element: <KnowledgeRoute /> }]);
    await screen.findByText('知识库没加载成功');
    expect(screen.queryByText('当前没有可管理的知识库')).toBeNull();
    server.steer.next('GET /knowledge/bases').refuse(500);
    server.steer.next(LIST).refuse(500);
    await pressWhenReady('重试读取');
    await screen.findByText('正在读取知识库');
    const retry = await screen.findByText('重试读取');
    serverIsBack();
    // Checked without waiting: a read that starts by itself leaves the notice standing, whereas
    // the press on retry above replaced it by the loading text.
    expect(retry.isConnected).toBe(true);
    await screen.findByText('管理知识库');
    await screen.findByText('重试读取');
    // The bases have been read but the documents were refused, so no count may be shown, not even
    // zero.
    expect(screen.queryByText(/^已显示/)).toBeNull();
    serverIsBack();
    await screen.findByText(CHECKOUT);

    server.steer.next('GET /knowledge/documents/{id}/versions/{version}').refuse(500);
    await pressWhenReady(CHECKOUT);
    await screen.findByText(UNCLEAR);
    serverIsBack();
    await screen.findByText('第 1 版 · 正在使用', { selector: 'h3' });
  });

  test('a disabled base says how it takes material again; a deleted one gives way to the next', async () => {
    await open();
    await pressWhenReady('管理知识库');
    await pressWhenReady('停用知识库');
    await pressWhenReady('去启用');
    // The link leads into the management dialog of the same base.
    expect(field('知识库名称').value).toBe('项目复盘笔记');
    await pressWhenReady('删除知识库及其中资料');
    await pressWhenReady('确认删除');
    await screen.findByText('添加问答或上传资料，开始准备面试');
    screen.getByText('英文自我介绍');
  });

  test('the dialog of a base that has gone never turns to the next one', async () => {
    await open();
    await pressWhenReady('管理知识库');
    await pressWhenReady('删除知识库及其中资料');
    screen.getByText('删除知识库「项目复盘笔记」？');
    // The first request deletes the base but loses its reply, and the repeated one gets a 403. The
    // page must still find out that the base has gone.
    server.steer.next('DELETE /knowledge/bases/{id}').dropReply();
    server.steer.next('DELETE /knowledge/bases/{id}').refuse(403);
    await pressWhenReady('确认删除');
    await screen.findByTitle('英文自我介绍');
    // The dialog has to close with its base. If it turned to the next one, a further press could
    // delete that too.
    expect(screen.queryByLabelText('知识库名称')).toBeNull();
    await pressWhenReady('管理知识库');
    expect(field('知识库名称').value).toBe('英文自我介绍');
  });

  test('a read whose base has disappeared leaves nothing loading', async () => {
    await open();
    // The documents' read never gets an answer, and its base vanishes meanwhile. If the page went
    // on waiting for it, the refresh button would stay disabled.
    server.steer.next(LIST).staySilent();
    server.steer.next('GET /knowledge/bases').answer([]);
    fireEvent.click(field('刷新知识库'));
    await screen.findByText('创建你的第一本面试知识库');
    await waitFor(() => expect(field('刷新知识库').disabled).toBe(false));
  });
});

describe('a submission', () => {
  test('of a new base is sent by Enter, but not by one that chooses a word or has opened the form', async () => {
    await open();
    await pressWhenReady('新建知识库');
    const name = field('知识库名称');
    // A held key repeats, and key code 229 is what browsers report while an input method is
    // composing. Neither may send the form.
    for (const press of [{ repeat: true }, { keyCode: 229 }]) {
      fireEvent.keyDown(name, { key: 'Enter', ...press });
      fireEvent.keyUp(name, { key: 'Enter' });
    }
    await userEvent.clear(name);
    // The first Enter meets an empty name and is blocked; the second sends. The array match below
    // also demands that there is exactly one request.
    await userEvent.type(name, '{Enter}后端{Enter}');
    await screen.findByText(/^添加问答或上传资料/);
    expect(posts()).toMatchObject([{ body: { name: '后端' } }]);
  });

  test('whose reply is lost is only asked about, and leaves nothing to be confirmed', async () => {
    await open();
    server.steer.next('POST /knowledge/bases').dropReply();
    await pressWhenReady('新建知识库');
    await pressWhenReady('创建知识库');
    await screen.findByText(UNCLEAR);
    // The name may already be saved, so it can't be changed until that is settled.
    expect(field('知识库名称').readOnly).toBe(true);
    await pressWhenReady('查看是否已保存');
    await screen.findByText('我的面试资料');
    await screen.findByText(/知识库最多建 3 个/);
    // Still one POST: the check asks about the operation and doesn't send it again.
    expect(posts()).toHaveLength(1);
    screen.getByText('未完成的提交（0）');
  });

  test.each([
    ['as it was, under its id', '一次缓存击穿。', 1],
    ['changed, under a new id', '两次缓存击穿。', 2],
  ])('that never arrived is sent again %s', async (_, answer, ids) => {
    await open();
    server.steer.next(SAVE_QA).cut();
    await draftPair();
    const save = screen.getByText('保存并处理');
    // Both clicks come in one act, with no wait between them. The list of answers below has two
    // entries, one per attempt, so the second click sent nothing.
    act(() => {
      save.click();
      save.click();
    });
    await pressWhenReady('查看是否已保存');
    await screen.findByText(/^服务器没有收到这次提交/);
    type('参考回答', answer);
    await pressWhenReady('保存并处理');
    await screen.findByText('最难的故障？', { selector: 'button' });
    const sent = posts().map(({ body }) => body as { operationId: string; answer: string });
    expect(sent.map((one) => one.answer)).toEqual(['一次缓存击穿。', answer]);
    // The same text goes out under the same operation id, which lets the server recognise a
    // repetition; a changed text is a new operation and needs a new one.
    expect(new Set(sent.map(({ operationId }) => operationId)).size).toBe(ids);
    screen.getByText('未完成的提交（0）');
  });

  test('that may not have arrived asks before it closes, and can be taken off the panel', async () => {
    await open();
    server.steer.next(SAVE_QA).cut();
    await draftPair();
    await pressWhenReady('保存并处理');
    await pressWhenReady('先关闭，稍后再核对');
    // The first question is declined to show that the draft survives it; the second is accepted.
    await pressWhenReady('继续编辑');
    expect(field('参考回答').value).toBe('一次缓存击穿。');
    await pressWhenReady('先关闭，稍后再核对');
    await pressWhenReady('放弃草稿');
    await screen.findByText(/服务器没有收到，没有保存/);
    await pressWhenReady('确认并移除记录');
    await screen.findByText('没有未完成的提交。');
  });

  test('that was saved without a reply is in the list, also when nobody asks after it', async () => {
    await open();
    server.steer.next(SAVE_QA).dropReply();
    await draftPair();
    await pressWhenReady('保存并处理');
    await screen.findByText(UNCLEAR);
    // The check that follows the closing fails too, so the entry stays open until the server is
    // back.
    server.steer.next('GET /knowledge/operations/{op}/receipt').refuse(500);
    await pressWhenReady('先关闭，稍后再核对');
    await pressWhenReady('放弃草稿');
    await screen.findByText('最难的故障？', { selector: 'button' });
    await screen.findByText(/查询失败/);
    serverIsBack();
    // Five seconds in place of the library's default of one, as the recovery has to ask again
    // first.
    await screen.findByText('未完成的提交（0）', {}, { timeout: 5000 });
  });

  test('that is refused can be corrected, and asks before it is thrown away', async () => {
    await open();
    server.steer.next(SAVE_QA).refuse(409);
    await draftPair();
    await pressWhenReady('保存并处理');
    await screen.findByText(CHANGED);
    // A refused submission wasn't saved, but its text still counts as a draft and isn't dropped
    // without a question.
    await pressWhenReady('取消');
    await pressWhenReady('继续编辑');
    type('面试问题', '最近的故障？');
    await pressWhenReady('保存并处理');
    await screen.findByText('最近的故障？', { selector: 'button' });
    screen.getByText('未完成的提交（0）');
  });

  test('of a file can be called off while it is sent', async () => {
    await open();
    server.steer.next('POST /knowledge/bases/{id}/files').staySilent();
    await pressWhenReady('上传资料');
    await userEvent.upload(field('选择文件'), new File(['字'], '复盘.md'));
    tick(/我有权使用/);
    await pressWhenReady('保存并处理');
    // The request must have reached the server before it is cancelled, or the test would only show
    // that nothing was sent.
    await waitFor(() => expect(posts()).toHaveLength(1));
    await pressWhenReady('取消');
    await pressWhenReady('放弃草稿');
    await gone('选择文件');
    // The abort has to arrive at the server, not just hide the dialog.
    await waitFor(() => expect(posts()[0]?.calledOff).toBe(true));
    await screen.findByText(/服务器没有收到，没有保存/);
  });

  test('of a file that has changed on the disk since an earlier attempt asks for it anew', async () => {
    await open();
    server.steer.next('POST /knowledge/bases/{id}/files').cut();
    // Kept in a variable because the same object is made unreadable further down.
    const file = new File(['字'], 'notes.md');
    await pressWhenReady('上传资料');
    await userEvent.upload(field('选择文件'), file);
    tick(/我有权使用/);
    await pressWhenReady('保存并处理');
    await screen.findByText(UNCLEAR);
    await pressWhenReady('查看是否已保存');
    await screen.findByText(/^服务器没有收到这次提交/);

    // Behaves like a browser whose file has changed on the disk since it was chosen: the File
    // object is still there, but reading it is rejected.
    file.arrayBuffer = () => Promise.reject(new DOMException('changed', 'NotReadableError'));
    await pressWhenReady('保存并处理');
    await screen.findByText(/请重新选择文件/);
    await userEvent.upload(field('选择文件'), new File(['词'], 'notes.md'));
    await gone(/请重新选择文件/);
    await pressWhenReady('保存并处理');
    await screen.findByText('notes.md', { selector: 'button' });
    await screen.findByText('未完成的提交（0）');
  });

  test('finds a place, though 200 earlier ones were never confirmed by hand', async () => {
    const scope = JSON.stringify([server.url, useAuthStore.getState().user?.id]);
    // Writes 200 journal entries, op100 to op299, straight into the storage, under the scope of
    // this server and user.
    for (let n = 100; n < 300; n++) {
      const operationId = `op${n}`;
      localStorage.setItem(
        `quorvel-knowledge-management-v1:${encodeURIComponent(scope)}:${operationId}`,
        `{"v":1,"action":"QA","baseId":"${NOTES_BASE}","documentId":null,"versionId":null,"documentKind":"QA","expectedRevision":null}`,
      );
    }
    const pair = { question: '问', answer: '答' };
    // Only op100 has really been saved. It is settled when the page opens, which leaves the 199
    // expected below.
    await api.send(post(`/knowledge/bases/${NOTES_BASE}/qa`, { ...pair, operationId: 'op100' }));
    await open();
    await screen.findByText('未完成的提交（199）');
    await draftPair();
    await pressWhenReady('保存并处理');
    await screen.findByText('最难的故障？', { selector: 'button' });
  });

  test('that a damaged journal holds back asks before it is thrown away, also by another page', async () => {
    const router = await open();
    await draftPair();
    const scope = JSON.stringify([server.url, useAuthStore.getState().user?.id]);
    // A lone brace can't be parsed as JSON, which is all the damage needed. The submission is then
    // held back before any request, as the empty list of posts shows at the end.
    localStorage.setItem(`quorvel-knowledge-management-v1:${encodeURIComponent(scope)}:op`, '{');
    await pressWhenReady('保存并处理');
    await screen.findByText(UNCLEAR);
    await pressWhenReady('取消');
    await pressWhenReady('继续编辑');
    // As a reminder or the tray does it.
    await act(() => router.navigate('/settings'));
    // The question comes up for the navigation as well, and declining it keeps the page and the
    // text.
    await pressWhenReady('继续编辑');
    expect(field('参考回答').value).toBe('一次缓存击穿。');
    expect(posts()).toEqual([]);
  });

  test('holds 5000 characters of question and answer, and is sent once for two clicks', async () => {
    await open();
    // 200 and 4801 characters make 5001, one too many; with 4800 the sum is exactly 5000 and
    // passes.
    await draftPair('问'.repeat(200), '答'.repeat(4801));
    screen.getByText('问题和回答加起来超过 5000 字，删减一些再保存');
    type('参考回答', '答'.repeat(4800));
    await Promise.all([pressWhenReady('保存并处理'), pressWhenReady('保存并处理')]);
    await screen.findByText('问'.repeat(200), { selector: 'button' });
    expect(posts()).toHaveLength(1);
  });

  test('keeps a pasted text that is too long, for its writer to shorten', async () => {
    await open();
    await draftPair();
    await userEvent.clear(field('面试问题'));
    // A paste goes to the focused element, so the field is clicked first.
    await userEvent.click(field('面试问题'));
    await userEvent.paste('问'.repeat(201));
    screen.getByText('面试问题超过 200 字，删减一些再保存');
    await userEvent.click(field('参考回答'));
    await userEvent.paste('答'.repeat(6058));
    screen.getByText('问题和回答加起来超过 5000 字，删减一些再保存');
    // The seven characters typed earlier and all 6058 pasted ones are still there: the limit is
    // reported and nothing is cut.
    expect(field('参考回答').value).toMatch(/^一次缓存击穿。答{6058}$/);
  });

  test('takes a file that was too large, and was corrected under its name', async () => {
    await open();
    await pressWhenReady('上传资料');
    const file = new File(['字'], '复盘.md');
    // One byte more than 10 × 1024 × 1024 = 10,485,760. The property is configurable so that it
    // can be deleted, which brings the file's real size back.
    Object.defineProperty(file, 'size', { value: 10_485_761, configurable: true });
    await userEvent.upload(field('选择文件'), file);
    await screen.findByText('文件超过 10MB，拆小一点或换一个');
    Reflect.deleteProperty(file, 'size');
    // The same object under the same name, as after a correction on the disk; the picker must
    // report it a second time.
    await userEvent.upload(field('选择文件'), file);
    await gone('文件超过 10MB，拆小一点或换一个');
  });

  test('that the client won’t send can be corrected', async () => {
    await open();
    await pressWhenReady('上传资料');
    // The name has 203 characters with its ending. The client rejects it before sending, so the
    // form must be open for changes and the server's log empty.
    fireEvent.change(field('选择文件'), {
      target: { files: [new File(['字'], `${'名'.repeat(200)}.md`)] },
    });
    tick(/我有权使用/);
    await pressWhenReady('保存并处理');
    await screen.findByText('请检查必填内容、字数和文件格式。');
    expect([field('选择文件').disabled, posts()]).toEqual([false, []]);
  });
});

describe('when the session changes', () => {
  test('a 401 renews it, and the same operation can be sent with the new token', async () => {
    await open();
    await draftPair();
    const { token } = useAuthStore.getState();
    server.steer.passTime(TOKEN_LIFE_MS + 1000);
    await pressWhenReady('保存并处理');
    // The token may be null for a moment during the renewal, so being different from the old one
    // isn't enough.
    await waitFor(() => expect([token, null]).not.toContain(useAuthStore.getState().token));
    await screen.findByText(CHECKOUT);
    await pressWhenReady('保存并处理');
    await screen.findByText('最难的故障？', { selector: 'button' });
    const [refused, saved] = posts();
    // Equal bodies include the operation id: the second press repeats the refused operation and
    // doesn't start another.
    expect([refused?.status, saved?.status, saved?.body]).toEqual([401, 200, refused?.body]);
  });

  test('a renewal that is refused signs out, and the recovery ends', async () => {
    await open();
    server.steer.passTime(TOKEN_LIFE_MS + 1000);
    // Refused every time, so no later attempt can renew the session after all.
    server.steer.always('POST /auth/refresh').refuse(401);
    fireEvent.click(field('刷新知识库'));
    await gone('我的知识库');
    const recovery = useKnowledgeRecoveryStore.getState();
    expect([useAuthStore.getState().isLoggedIn, recovery.ownerId]).toEqual([false, null]);
    // A reference taken earlier may still be called after the sign-out, and must fail instead of
    // working without an owner.
    await expect(recovery.refresh()).rejects.toThrow('KNOWLEDGE_SCOPE_CHANGED');
  });

  test('a form that was sent stays locked over a new token, on the base that it was for', async () => {
    await open();
    // Not the base that opens by default, so a form that lost its base over the renewal would save
    // to the wrong one.
    await choose('当前知识库', '英文自我介绍');
    server.steer.next(SAVE_QA).dropReply();
    await draftPair();
    await pressWhenReady('保存并处理');
    await screen.findByText(UNCLEAR);
    await renewToken();
    expect(field('参考回答')).toMatchObject({ value: '一次缓存击穿。', readOnly: true });
    await pressWhenReady('查看是否已保存');
    await gone('参考回答');
    // The pair is the only document listed, which shows that the page is still on the chosen base.
    await waitFor(() => expect(titles()).toEqual(['最难的故障？']));
    expect(posts()).toHaveLength(1);
  });
});

describe('the drawer', () => {
  test('an edit starts from the newest version, and none starts while that is being worked on', async () => {
    await open();
    await pressWhenReady(LEAVING);
    await screen.findByText('重命名资料');
    // The drawer is already open on the first version when the document is replaced, so what it
    // shows is out of date.
    server.areas.knowledge.replaceElsewhere(LEAVING, '另一台电脑写的');
    await pressWhenReady('编辑问答');
    await screen.findByText(/^新内容处理好之前/);
    type('参考回答', '想做更大的系统。');
    tick(/我有权使用/);
    await pressWhenReady('保存并处理');
    await screen.findByText('第 1 版 · 已替换', { selector: 'h3' });
    // Status 200 with revision 1 shows that the edit took the state read when it was opened. The
    // drawer's older one would no longer match.
    expect(posts()).toMatchObject([{ status: 200, body: { expectedRevision: 1 } }]);

    await pressWhenReady('编辑问答');
    await screen.findByText(/^新内容还在处理中/);
    // Version 1 was there at first, 2 came from the other device, and 3 is the edit above. It
    // stays in progress because the clock stands still.
    await choose('历史版本', /^第 3 版/);
    await pressWhenReady('取消本次处理');
    await screen.findByText('第 3 版 · 已取消', { selector: 'h3' });
    await screen.findByText('新内容已取消，先用旧内容');
  });

  async function rename(): Promise<void> {
    await open();
    await pressWhenReady(CHECKOUT);
    await pressWhenReady('重命名资料');
    // The spaces at both ends must be gone from the title that is shown later.
    type('资料名称', ' 大促复盘 ');
    await userEvent.type(field('资料名称'), '{Enter}');
  }

  test('a new name shows in the drawer and in the list', async () => {
    await rename();
    await screen.findByText('大促复盘', { selector: 'h2' });
    await waitFor(() => expect(titles()[0]).toBe('大促复盘'));
  });

  test('a new name shows in the list, though the drawer was closed while it was saved', async () => {
    const closed = newCue();
    // The server holds the reply back until the cue is given, so the drawer is sure to close while
    // the name is still being saved.
    server.steer.next('PATCH /knowledge/documents/{id}').until(closed).work();
    await rename();
    await userEvent.click(screen.getByRole('button', { name: '关闭' }));
    await gone('历史版本');
    closed.give();
    await waitFor(() => expect(titles()[0]).toBe('大促复盘'));
  });

  async function draftFact(): Promise<void> {
    await open();
    await pressWhenReady(CHECKOUT);
    await pressWhenReady('标记一段我的经历');
    const text = field('选择要标记的段落').firstChild as Node;
    act(() => {
      // Selects the first six characters of the text node. The event is then dispatched by hand,
      // so that the selector takes notice within this act.
      document.getSelection()?.setBaseAndExtent(text, 0, text, 6);
      document.dispatchEvent(new Event('selectionchange'));
    });
    await pressWhenReady('填写经历信息');
    type('项目或公司', '商家结算台');
    type('你的角色', '负责人');
    type('开始日期', '2024-03-01');
    // Enter makes the date picker take over the typed date.
    fireEvent.keyDown(field('开始日期'), { key: 'Enter' });
    tick(/目前仍在参与/);
    tick(/我确认这段内容/);
  }

  test('a fact outlives a new token, is tied to a project, and can be taken back', async () => {
    await draftFact();
    tick(/对应简历里的哪个项目/);
    await choose('关联简历', '林知夏-前端开发-2026.pdf');
    await choose('简历项目', '商家结算台 · 前端负责人');
    // The renewal falls between the choices and the save, so both the form and the chosen project
    // have to survive it.
    await renewToken();
    await pressWhenReady('标记为我的经历');
    await screen.findByText('已对应简历项目。');
    screen.getByText('2024-03-01 至 今');
    await pressWhenReady('取消标记');
    await screen.findByText('取消这段经历标记？');
    // The same label as on the card, but this press answers the question; the first one only
    // opened it.
    await pressWhenReady('取消标记');
    await screen.findByText('已取消');
  });

  test('a fact that never arrived is sent again as it was', async () => {
    await draftFact();
    server.steer.next('POST /knowledge/versions/{id}/facts').cut();
    await pressWhenReady('标记为我的经历');
    await pressWhenReady('查看是否已保存');
    await screen.findByText(/^服务器没有收到这次提交/);
    await pressWhenReady('标记为我的经历');
    await screen.findByText('2024-03-01 至 今');
    const [lost, saved] = posts();
    // The whole body must be equal, so the retry can't differ in the passage, the dates or
    // anything else that was sent.
    expect(saved?.body).toEqual(lost?.body);
  });

  test('no fact is posted for a document that another device has replaced', async () => {
    await draftFact();
    server.areas.knowledge.replaceElsewhere(CHECKOUT, '另一台电脑写的');
    await pressWhenReady('标记为我的经历');
    await screen.findByText(/^资料内容或选中的段落有变化/);
    // The change is noticed before the fact is posted. Nothing is in doubt, so the form stays open
    // for corrections.
    expect([field('你的角色').readOnly, posts()]).toEqual([false, []]);
  });

  test('a read of projects that is dropped leaves nothing loading', async () => {
    await draftFact();
    server.steer.next('GET /knowledge/resumes/{id}/projects').staySilent();
    tick(/对应简历里的哪个项目/);
    await choose('关联简历', '林知夏-前端开发-2026.pdf');
    expect(field('关联简历').disabled).toBe(true);
    // Off and on again: the first drops the read that never gets an answer, the second needs a
    // usable select.
    tick(/对应简历里的哪个项目/);
    tick(/对应简历里的哪个项目/);
    await waitFor(() => expect(field('关联简历').disabled).toBe(false));
  });

  test('a project that has left the résumé has to be chosen and confirmed anew', async () => {
    await draftFact();
    tick(/对应简历里的哪个项目/);
    await choose('关联简历', '林知夏-前端开发-2026.pdf');
    await choose('简历项目', '商家结算台 · 前端负责人');
    // Set after the choice was made, so it is the save that runs into it: the projects are read
    // again before the fact is sent.
    server.steer.next('GET /knowledge/resumes/{id}/projects').refuse(404);
    await pressWhenReady('标记为我的经历');
    await screen.findByText('关联的简历项目已变化，请重新选择对应项目。');
    screen.getByText(/^勾了关联简历但还没选简历/);
    // The confirmation was given for the earlier choice and doesn't carry over to another one.
    expect(field(/我确认这段内容/).checked).toBe(false);
  });
});
