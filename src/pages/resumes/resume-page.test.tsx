/*
 * Drives the résumé page through its visible texts and buttons, with a played server behind it and
 * a fake core that answers the PDF export. Replies are steered first, then the page is opened and
 * used, and the outcome is read from the screen, the server's log or the requests that reached the
 * core. Tailored versions are made through the API before the page opens, so that its first read
 * of the list has them.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import type { ResumePdfReply } from '#shared/resumes/pdf-file';
import { SEED_JOB_TARGETS } from '../../../stand-ins/server/areas/jobs-seed';
import { SEED_RESUMES } from '../../../stand-ins/server/areas/resumes-seed';
import { useFeedbackDrawerStore } from '../feedback/index';
import { api } from '../frame/api/api';
import { FakeCore } from '../frame/testing/fake-core';
import { signInOn } from '../frame/testing/on-the-server';
import { openPage } from '../frame/testing/open-page';
import { pressWhenReady } from '../frame/testing/press';
import { playServer } from '../frame/testing/server';
import { stopTime } from '../frame/testing/stop-time';
import { ResumePage } from './resume-page';

const BASE = SEED_RESUMES[0]?.id ?? '';
const JOB = SEED_JOB_TARGETS[0]?.id ?? '';
const DELETE = 'DELETE /resumes/{id}';

const server = await playServer();
let core: FakeCore;
beforeEach(() => {
  // A new one for each test, so that export answers set in one don't reach the next.
  core = new FakeCore();
  signInOn(server);
});

const open = () => openPage([{ path: '/', element: <ResumePage /> }]);
const tailor = async () => (await api.tailorJobTarget(JOB, BASE, crypto.randomUUID())).id;
/**
 * The selector tells equal texts apart: the menu entry for deleting and the button that confirms
 * it read the same, and 'button *' picks the one inside a button.
 */
const click = async (text: string, selector = '*') =>
  userEvent.click(await screen.findByText(text, { selector }));
/**
 * Gives the ids in the order of the requests. Refused deletions are among them, since the log is
 * of requests and not of their outcome.
 */
const deleted = () =>
  server.log.flatMap(({ request }) => /^DELETE \/resumes\/(.+)/.exec(request)?.[1] ?? []);

async function askToDeleteTheBase(): Promise<void> {
  // Takes the first of these menus on the page, which is that of the base.
  await userEvent.click((await screen.findAllByLabelText('更多操作'))[0] as HTMLElement);
  await click('删除');
}

test('a résumé that still waits to be read is asked for until it has been', async () => {
  // Only the first read is steered. The one after it gets the server's own list, where the résumé
  // has been parsed.
  server.steer.next('GET /resumes').answer([{ ...SEED_RESUMES[0], parseStatus: 'PENDING' }]);
  const pass = stopTime();
  open();
  await screen.findByText('待解析');
  // Three seconds is the wait before the first poll.
  await pass(3000);
  await screen.findAllByText('已完成');
});

test('a library that didn’t load isn’t called empty', async () => {
  server.steer.always('GET /resumes').refuse(500);
  open();
  await screen.findByText('简历列表没加载成功');
  // The server has to change its answer before the retry is pressed. Only this successful read of
  // an empty list may bring up the text for an empty library.
  server.steer.always('GET /resumes').answer([]);
  await click('重试');
  await screen.findByText(/^还没有简历/);
});

test('a project’s description stands in for an achievement that it lacks', async () => {
  const projects = [{ achievement: '快了一倍', description: '不出现' }, { description: '画图' }];
  // The empty `basic` is needed: without it the drawer says that nothing was parsed and draws no
  // projects.
  const parsedData = { basic: {}, projects };
  server.steer.next('GET /resumes').answer([{ ...SEED_RESUMES[0], parsedData }]);
  open();
  await click('林知夏-前端开发-2026.pdf');
  await screen.findByText('画图');
  screen.getByText('快了一倍');
  expect(screen.queryByText('不出现')).toBeNull();
});

test('versions go before their base, which stays when one of them can’t be deleted', async () => {
  const versions = [await tailor(), await tailor()];
  open();
  // The first deletion goes through and the second is refused, which ends the work before the base
  // is reached.
  server.steer.next(DELETE).work();
  server.steer.next(DELETE).refuse(500);
  await askToDeleteTheBase();
  await click('删除', 'button *');
  await screen.findByText('删除失败，请刷新后重试');
  // Both versions were asked for, in order, and the base wasn't. One version is left, which the
  // count below confirms.
  expect(deleted()).toEqual(versions);
  screen.getByText('定制版 1 份');
});

test('a version outlives its base as a card of its own', async () => {
  await tailor();
  open();
  await askToDeleteTheBase();
  await click('只删原始简历，定制版保留');
  await click('删除', 'button *');
  await waitFor(() => expect(screen.queryByText('林知夏-前端开发-2026.pdf')).toBeNull());
  // The base was the only one deleted; the export button below belongs to the version that is
  // still listed.
  expect(deleted()).toEqual([BASE]);
  screen.getByText('导出 PDF');
});

test('a PDF is named after its job while there is one, and a cancelled one is no failure', async () => {
  await tailor();
  // The first export is cancelled, which has no `error`, and the second fails, which has one.
  const replies: ResumePdfReply[] = [{ saved: false }, { saved: false, error: 'WRITE_FAILED' }];
  const names: string[] = [];
  core.answer('export:resume-pdf', ({ fileName }) => {
    names.push(fileName);
    return replies.shift() ?? { saved: true };
  });
  open();
  await pressWhenReady('导出 PDF');
  await waitFor(() => expect(names).toHaveLength(1));
  // With the job gone, the second export can't use its name and falls back on the file name of the
  // version.
  await api.deleteJobTarget(JOB);
  // Neither message may appear after a cancelled export. The request before this line gives a
  // wrong one time to show up.
  expect(screen.queryByText(/导出失败|已导出/)).toBeNull();

  await pressWhenReady('导出 PDF');
  await screen.findByText('导出失败，请重试');
  expect(names).toEqual([
    '林知夏-云杉智造-高级前端工程师.pdf',
    '林知夏-林知夏-前端开发-2026_云杉智造_高级前端工程师.pdf',
  ]);
});

test('a PDF waits no longer than a moment for the name of its job', async () => {
  const pass = stopTime();
  const { fileName } = await api.tailorJobTarget(JOB, BASE, crypto.randomUUID());
  // The request for the job is never answered, so the export can finish only by giving up on it.
  server.steer.always('GET /job-targets/{id}').staySilent();
  const names: string[] = [];
  core.answer('export:resume-pdf', (request) => {
    names.push(request.fileName);
    return { saved: true };
  });
  open();
  await pressWhenReady('导出 PDF');
  // Time must not move before the job has been asked for, or the wait would start after the two
  // seconds have passed.
  await waitFor(() => expect(server.log.at(-1)?.request).toBe(`GET /job-targets/${JOB}`));
  await pass(2000);
  await screen.findByText('PDF 已导出');
  // The name is the same kind of fallback as for a job that was deleted.
  expect(names).toEqual([`林知夏-${fileName}.pdf`]);
});

test('a picture that couldn’t be read gets no second try, but can be reported', async () => {
  // The extension is in capitals, so telling a picture from other files can't depend on lower
  // case.
  const picture = { ...SEED_RESUMES[0], fileName: '简历.PNG', parseStatus: 'FAILED' };
  server.steer.next('GET /resumes').answer([picture]);
  // The drawer offers feedback only where it is enabled, which is what this answer provides.
  server.steer.always('GET /feedbacks/capabilities').answer({ v2: true });
  open();
  await click('简历.PNG');
  await screen.findByText('换一份上传');
  expect(screen.queryByText('重新解析')).toBeNull();

  await click('反馈这个问题');
  // These are the values that the drawer hands over when the failure is reported, and they have to
  // arrive unchanged.
  const preset = { type: 'BUG', module: 'resume', source: 'inline_error', attachErrorLogs: true };
  expect(useFeedbackDrawerStore.getState()).toMatchObject({ open: true, preset });
});
