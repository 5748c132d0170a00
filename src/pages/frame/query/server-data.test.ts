/*
 * Runs startServerData on the window's shared query client and checks what is forgotten with an
 * account, when a failed read is tried again and which read is left alone. Each test starts it
 * anew and hands its end to onTestFinished, so that no listener reaches into the next test.
 */
import { QueryObserver } from '@tanstack/react-query';
import { act } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ApiFailure } from '#shared/api/failure';
import { newCue } from '../../../../stand-ins/server/steering';
import { useServerReach } from '../root/server-reach';
import { serverIsBack } from '../testing/on-the-server';
import { signIn } from '../testing/sign-in';
import { queryClient } from './query-client';
import { startServerData } from './server-data';

test('a résumé that waits to be tailored is forgotten with its owner, and no sooner', () => {
  signIn('lin');
  onTestFinished(startServerData());
  sessionStorage.setItem('qv.jobs.pending-tailor', 'a résumé');
  // The same user signing in again is no change of account, so the entry stays.
  signIn('lin');
  expect(sessionStorage.length).toBe(1);
  signIn('zhou');
  expect(sessionStorage.length).toBe(0);
});

test('what is missing from a page is read once its window is seen', async () => {
  onTestFinished(startServerData());
  // While the window is hidden only the job target capabilities are read again, and this query
  // isn't one of them.
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  onTestFinished(() => hidden.mockRestore());
  const read = vi.fn(async (): Promise<string> => 'here');
  // Only the first read fails; the next falls back to 'here'.
  read.mockRejectedValueOnce(new ApiFailure({ status: 503, body: undefined }));
  const page = new QueryObserver(queryClient, { queryKey: ['x'], queryFn: read, retry: false });
  // The subscription makes the query active, without which catching up would pass it over.
  onTestFinished(page.subscribe(() => {}));
  await vi.waitFor(() => expect(page.getCurrentResult().isError).toBe(true));

  serverIsBack();
  // Gives the catching up a chance to run, so that a wrong second read would be counted.
  await act(async () => {});
  expect(read).toHaveBeenCalledTimes(1);
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.waitFor(() => expect(page.getCurrentResult().data).toBe('here'));
});

test('a read that no page waits for goes on when a silent server is back', async () => {
  onTestFinished(startServerData());
  const reply = newCue();
  // No observer watches this read, so it isn't active, and the cancelling of first reads must
  // leave it alone.
  const read = queryClient.fetchQuery({
    queryKey: ['y'],
    queryFn: () => reply.given.then(() => 'here'),
  });
  // Going from silent to back is the case in which active first reads are cancelled.
  for (const isSilent of [true, false]) act(() => useServerReach.setState({ isSilent }));
  await act(async () => {});
  reply.give();
  expect(await read).toBe('here');
});
