/*
 * Tests the upload hook with a played server and a fake core that stands for the file dialog.
 * Files come in by both ways, picked or dropped, and the tests look at what was sent, what the
 * user was told and what was returned. The formats are settled first, because they decide which
 * files are let through. The last tests change the user at two moments: while the reply is on its
 * way, and while the file is being picked.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, renderHook, screen, waitFor } from '@testing-library/react';
import { App } from 'antd';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { MIB } from '#shared/resumes/formats';
import { newCue } from '../../../stand-ins/server/steering';
import { queryClient } from '../frame/query/query-client';
import { startServerData } from '../frame/query/server-data';
import { FakeCore } from '../frame/testing/fake-core';
import { holdReply, signInOn } from '../frame/testing/on-the-server';
import { playServer } from '../frame/testing/server';
import { lastReadResumes, readResumes } from './resume-list';
import { useResumeUpload } from './use-resume-upload';

const FORMATS = 'GET /resumes/capabilities';

const server = await playServer();
let core: FakeCore;
beforeEach(() => {
  core = new FakeCore();
  // The formats would otherwise outlast a test, as their query neither goes stale nor is
  // collected.
  queryClient.clear();
  signInOn(server);
});

/** A page that can upload, once it has heard what the server has to say of its formats. */
async function pageThatUploads() {
  const { result } = renderHook(useResumeUpload, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <App>{children}</App>
      </QueryClientProvider>
    ),
  });
  // Zero also after a refusal, since the formats aren't retried. The page then works with the
  // fallback.
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  return result;
}

const asked = (route: string) => server.log.filter(({ request }) => request === route);

// Both statuses leave the fallback formats. But a 404 is cached as the answer, so the second page
// doesn't ask, while a 503 stays an error and is asked about again on the next mount.
test.each([
  [404, 1],
  [503, 2],
])('after a %i the formats are asked for %i time(s) by two pages', async (status, times) => {
  server.steer.always(FORMATS).refuse(status);
  await pageThatUploads();
  const page = await pageThatUploads();
  expect([page.current.formats.formats, asked(FORMATS).length]).toEqual([['pdf', 'docx'], times]);
});

test('the dialog offers what the server takes, and its refusal is told', async () => {
  // One format can stand for several extensions: 'jpeg' lets the dialog offer both jpg and jpeg.
  server.steer.next(FORMATS).answer({ formats: ['pdf', 'jpeg'], maxBytes: MIB });
  // The core reports a file it refuses as a value and doesn't throw. Its text is shown as it is.
  core.answer('file:open', () => ({ error: '文件大小超过 1MB 限制' }));
  const page = await pageThatUploads();
  await waitFor(() => expect(page.current.formats.maxBytes).toBe(MIB));
  expect(await act(() => page.current.upload())).toBe(false);
  await screen.findByText('文件大小超过 1MB 限制');
  expect(core.heard).toContainEqual([
    'file:open',
    { filters: [{ name: '简历文件', extensions: ['pdf', 'jpg', 'jpeg'] }], maxSizeBytes: MIB },
  ]);
});

test('a file that is dropped twice is sent once, byte for byte', async () => {
  const page = await pageThatUploads();
  // Characters beyond ASCII, so that a conversion by characters instead of bytes would show.
  const bytes = Buffer.from('%PDF 简历');
  const drop = () => page.current.uploadFile(new File([bytes], '简历.pdf'));
  // Both drops come from the same render, where `uploading` is still false. Only the ref, set
  // before the first await, turns the second one away.
  expect(await act(() => Promise.all([drop(), drop()]))).toEqual([true, false]);
  expect(asked('POST /resumes/upload').map(({ body }) => body)).toEqual([
    { fileName: '简历.pdf', fileBase64: bytes.toString('base64') },
  ]);
});

// The 404 brings in the fallback limit of 5 MiB, which 6 MiB exceeds before anything is sent. The
// other file passes the checks of name and size, so its message comes from the failed upload.
test.each([
  ['too large', new Uint8Array(6 * MIB), '文件大小超过 5MB 限制'],
  ['no PDF', 'text', '这份文件读不出来，请另存为 PDF 或 Word（.docx）后再上传'],
])('a dropped file that is %s is explained', async (_, content, told) => {
  server.steer.next(FORMATS).refuse(404);
  const page = await pageThatUploads();
  expect(await act(() => page.current.uploadFile(new File([content], 'a.pdf')))).toBe(false);
  await screen.findByText(told);
});

test.each(['arrives', 'is refused'])(
  'an upload that %s after another person has signed in is neither told nor shown to them',
  async (outcome) => {
    // Starting returns the function that stops it, which runs when the test is over.
    onTestFinished(startServerData());
    const page = await pageThatUploads();
    // Covers both checks of the user after the request: the one before the success message and the
    // one in the catch.
    if (outcome === 'is refused') server.steer.next('POST /resumes/upload').refuse(422);
    const reply = holdReply('uploadResume');
    const upload = page.current.uploadFile(new File(['%PDF'], '甲的简历.pdf'));
    // The server has answered, but the page hasn't received it yet. The user must change in just
    // this gap.
    await reply.answered;
    signInOn(server, '19900007777');
    // The second person's list is read before the late reply is delivered, so a résumé that
    // slipped in would show up below.
    expect(await readResumes()).toEqual([]);
    await reply.deliver();
    expect(await upload).toBe(false);
    // No text in the document means that no message was shown either.
    expect([lastReadResumes(), document.body.textContent]).toEqual([[], '']);
  },
);

test('a file that is still being picked when another person signs in isn’t uploaded for them', async () => {
  const picked = newCue();
  core.answer('file:open', async () => {
    await picked.given;
    return { fileName: '甲的简历.pdf', filePath: '', fileSize: 4, fileBase64: btoa('%PDF') };
  });
  const page = await pageThatUploads();
  // Taken from the first person's render, so it checks for that person even after the change.
  const upload = page.current.upload();
  signInOn(server, '19900007777');
  picked.give();
  // The user is checked between picking and sending, so no request goes out at all.
  expect([await upload, asked('POST /resumes/upload')]).toEqual([false, []]);
});
