/*
 * Tests the résumé list against a played server: how uploads, deletions and reparses change it,
 * what late or lost replies do to it, and how often it is polled. The tests share one server and
 * one `queryClient`, so the cache is emptied before each of them. Replies are steered before the
 * request that they are meant for. `open` shows the list together with its polling and returns a
 * function that gives the list as it stands at the time of the call.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { Resume } from '#shared/resumes/resume';
import { newCue } from '../../../stand-ins/server/steering';
import { api } from '../frame/api/api';
import { queryClient } from '../frame/query/query-client';
import { playServer } from '../frame/testing/server';
import { signIn } from '../frame/testing/sign-in';
import { stopTime } from '../frame/testing/stop-time';
import { deleteResume, reparseResume, uploadResume, useResumes } from './resume-list';
import { useResumeParsePolling } from './use-resume-parse-polling';

const LIST = 'GET /resumes';

const server = await playServer();
/**
 * Counts the requests for the list in the server's log, so the first read of an opened page is
 * included.
 */
const asked = () => server.log.filter(({ request }) => request === LIST).length;
const resume = (id: string, parseStatus: Resume['parseStatus'] = 'COMPLETED'): Resume => ({
  id,
  fileName: `${id}.pdf`,
  parseStatus,
  createdAt: '2026-03-01T08:00:00.000Z',
});

beforeEach(async () => {
  // Cancelled before the cache is cleared, so that a read left over from the test before goes away
  // with its data.
  await queryClient.cancelQueries();
  queryClient.clear();
  signIn('lin');
});

/** A page that shows the list. Gives what it shows. */
async function open(...first: Resume[]): Promise<() => Resume[]> {
  // Set before rendering, because mounting the hook already sends the request.
  server.steer.next(LIST).answer(first);
  const { result } = renderHook(
    () => {
      useResumeParsePolling();
      return useResumes();
    },
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
      ),
    },
  );
  // With a list in the cache this holds at once, before the new reply is there, so a test that
  // reopens the page has to wait for the list itself.
  await waitFor(() => expect(result.current.isSuccess).toBe(true));
  return () => result.current.resumes;
}

test('whoever looks again finds what another device has just uploaded', async () => {
  await open(resume('a'));
  // Unmounts the page but leaves the query cache alone, so the second page starts from the old
  // list.
  cleanup();
  const shown = await open(resume('new'), resume('a'));
  await waitFor(() => expect(shown()).toEqual([resume('new'), resume('a')]));
});

test('the list changes as soon as the server has agreed, and no sooner', async () => {
  const shown = await open(resume('a'), resume('b'));
  server.steer.next('*').refuse(500);
  await expect(deleteResume('a')).rejects.toThrow();
  expect(shown()).toMatchObject([{ id: 'a' }, { id: 'b' }]);

  // This one answer serves the upload, the deletion and the reparse, but only the upload puts it
  // in the list.
  server.steer.always('*').answer(resume('new', 'PENDING'));
  // With the rereads unanswered, what is shown can come only from the changes made on this side:
  // 'new' in front, 'a' gone and 'b' being parsed.
  server.steer.always(LIST).staySilent();
  await act(async () => {
    await uploadResume('new.pdf', 'JVBERg==');
    await deleteResume('a');
    await reparseResume('b');
  });
  await waitFor(() => expect(shown()).toEqual([resume('new', 'PENDING'), resume('b', 'PARSING')]));
});

test.each(['the first one', 'a later one'])(
  'a list that comes late takes nothing back that was done meanwhile: %s',
  async (which) => {
    const shown = await open(resume('a'), resume('b'));
    // Holds back a reply that still contains 'a' until the deletion is done.
    const slow = newCue();
    server.steer
      .next(LIST)
      .until(slow)
      .answer([resume('a'), resume('b')]);
    // Resetting throws the data away, so the slow read is a first one again; refetching leaves the
    // old list in place meanwhile.
    if (which === 'the first one') void queryClient.resetQueries();
    else void queryClient.refetchQueries();
    // One request came from `open` and one is the slow read. The deletion must not start before
    // the latter is on its way.
    await waitFor(() => expect(asked()).toBe(2));

    server.steer.next('DELETE /resumes/{id}').answer(null);
    server.steer.always(LIST).answer([resume('b')]);
    await act(() => deleteResume('a'));
    slow.give();
    await waitFor(() => expect(queryClient.isFetching()).toBe(0));
    // Goes past the query cache and so changes nothing on show; the extra round trip gives the
    // late reply time to do so if it could.
    await act(() => api.getResumes());
    expect(shown()).toEqual([resume('b')]);
  },
);

test('after a lost reply the list tells whether the work was done', async () => {
  const shown = await open(resume('a'));
  // The list has an 'a.pdf' afterwards, but its id was there before the upload. The same name
  // isn't enough to count as success, so the upload fails.
  server.steer.next('POST /resumes/upload').cut();
  server.steer.next(LIST).answer([resume('a')]);
  await expect(uploadResume('a.pdf', 'JVBERg==')).rejects.toThrow();

  // The line has broken, the gateway has given up on a slow server, or the browser has sent it twice.
  for (const status of [undefined, 504, 429]) {
    // The name is that of the upload and the id is new in each round, which is how the upload is
    // recognised as done.
    const there = { ...resume(`there after ${status}`), fileName: 'a.pdf' };
    const upload = server.steer.next('POST /resumes/upload');
    if (status) upload.refuse(status);
    else upload.cut();
    server.steer.always(LIST).answer([there, ...shown()]);
    expect(await act(() => uploadResume('a.pdf', 'JVBERg=='))).toEqual(there);
    await waitFor(() => expect(shown()[0]).toEqual(there));
  }

  // The list says that 'a' is being parsed, which proves that the request got through although its
  // reply was lost.
  server.steer.next('POST /resumes/{id}/reparse').cut();
  server.steer.always(LIST).answer([resume('a', 'PARSING')]);
  await act(() => reparseResume('a'));
  await waitFor(() => expect(shown()).toEqual([resume('a', 'PARSING')]));
});

test('a résumé that is never read is asked for ever more rarely, and not by a hidden window', async () => {
  // Stopped before the page opens, so that the polling runs on this clock from its start.
  const pass = stopTime();
  server.steer.always(LIST).answer([resume('a', 'PENDING')]);
  await open(resume('a', 'PENDING'));
  const askedIn = async (seconds: number): Promise<number> => {
    const before = asked();
    // Goes second by second and lets each read finish, so that the next wait can be planned before
    // time moves on.
    for (let second = 0; second < seconds; second++) {
      await pass(1000);
      await waitFor(() => expect(queryClient.isFetching()).toBe(0));
    }
    return asked() - before;
  };
  // The four spans follow one another: on average there is a read every 3 seconds, then about
  // every 5, 19 and 30.
  expect([await askedIn(3), await askedIn(27), await askedIn(150), await askedIn(60)]).toEqual([
    1, 5, 8, 2,
  ]);

  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  onTestFinished(() => hidden.mockRestore());
  // Changing the getter tells nobody, so the event has to be sent along with it.
  document.dispatchEvent(new Event('visibilitychange'));
  expect(await askedIn(60)).toBe(0);
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  // Back in view, the list is read within three seconds, and not only at the slow pace of two a
  // minute reached before.
  expect(await askedIn(3)).toBe(1);
});
