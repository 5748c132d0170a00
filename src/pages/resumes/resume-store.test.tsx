/*
 * Runs the résumé store against a played server whose replies are steered beforehand: answered,
 * refused, cut, held back or left silent. Most tests sign in, steer a reply, call an action and
 * compare the whole state that results. Server and store are shared by the tests, and the replies
 * must be steered before the call that is to get them. What is at stake is the order of events:
 * late reads, lost replies and a change of user.
 */
import { renderHook } from '@testing-library/react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import type { Resume } from '#shared/resumes/resume';
import { newCue } from '../../../stand-ins/server/steering';
import { serverIsBack } from '../frame/testing/on-the-server';
import { playServer } from '../frame/testing/server';
import { signIn } from '../frame/testing/sign-in';
import { useResumeStore } from './resume-store';
import { useResumeParsePolling } from './use-resume-parse-polling';

const server = await playServer();
/**
 * This is getState itself, so each call gives the state of that moment. A result kept across an
 * await would be an old snapshot.
 */
const store = useResumeStore.getState;
/**
 * The file name follows from the id, 'a' giving 'a.pdf', which the tests of lost replies build on.
 */
const resume = (id: string, parseStatus: Resume['parseStatus'] = 'COMPLETED'): Resume => ({
  id,
  fileName: `${id}.pdf`,
  parseStatus,
  createdAt: '2026-03-01T08:00:00.000Z',
});

// Runs after a failed test too, so faked timers don't reach the next one.
afterEach(() => vi.useRealTimers());

test('the list changes only after the server has agreed', async () => {
  signIn('lin');
  server.steer.next('GET /resumes').answer([resume('a'), resume('b')]);
  await store().fetchResumes();

  // The refused read sets only loadFailed, and the refused delete throws before it reaches the
  // list, so both résumés stay.
  server.steer.next('*').refuse(503);
  await expect(store().fetchResumes()).rejects.toThrow();
  server.steer.next('*').refuse(500);
  await expect(store().deleteResume('a')).rejects.toThrow();
  expect(store()).toMatchObject({ resumes: [{ id: 'a' }, { id: 'b' }], loadFailed: true });

  // From here on each request gets the same reply, so the final list can only come from the
  // store's own changes: the new one is put in front, 'a' goes, and 'b' is marked as PARSING.
  server.steer.always('*').answer(resume('new', 'PENDING'));
  await store().uploadResume('new.pdf', 'JVBERg==');
  await store().deleteResume('a');
  await store().reparseResume('b');
  expect(store().resumes).toEqual([resume('new', 'PENDING'), resume('b', 'PARSING')]);
});

// Counted from a fresh account, the held read is step 1, the upload 2 and the delete 3. As 1 is
// less than the last change, 3, the reply `before` is dropped and the list is read again as step
// 4, which brings `after`.
test('a list that comes late takes nothing back that was done meanwhile', async () => {
  signIn('lin');
  const [slow, slower] = [newCue(), newCue()];
  const before = [resume('a'), resume('b')];
  const after = [resume('new'), resume('b')];
  server.steer.next('GET /resumes').until(slow).answer(before);
  const first = store().fetchResumes();
  server.steer.next('POST /resumes/upload').answer(resume('new'));
  await store().uploadResume('new.pdf', 'JVBERg==');
  server.steer.next('DELETE /resumes/{id}').answer(null);
  await store().deleteResume('a');

  server.steer.always('GET /resumes').answer(after);
  slow.give();
  await first;
  expect(store()).toMatchObject({ resumes: after, isKnown: true, loading: false });

  // Here two reads overlap with no change between them. The older one ends after a newer one has
  // been shown, so its reply is dropped without another read.
  server.steer.next('GET /resumes').until(slower).answer(before);
  const older = store().fetchResumes();
  await vi.waitFor(() => expect(server.log.at(-1)?.request).toBe('GET /resumes'));
  await store().fetchResumes();
  slower.give();
  await older;
  expect(store().resumes).toEqual(after);
});

test('after a lost reply the list tells whether the work was done', async () => {
  signIn('lin');
  server.steer.next('GET /resumes').answer([resume('a')]);
  await store().fetchResumes();

  // The list does hold an 'a.pdf', but its id was known before the upload. So it isn't taken for
  // the new file, and the upload fails.
  server.steer.next('POST /resumes/upload').cut();
  server.steer.next('GET /resumes').answer([resume('a')]);
  await expect(store().uploadResume('a.pdf', 'JVBERg==')).rejects.toThrow();

  // Same file name, but an id that wasn't there before: this one counts as the upload whose reply
  // was lost.
  const uploaded = { ...resume('new', 'PENDING'), fileName: 'a.pdf' };
  server.steer.next('POST /resumes/upload').cut();
  server.steer.next('GET /resumes').answer([uploaded, resume('a')]);
  expect(await store().uploadResume('a.pdf', 'JVBERg==')).toEqual(uploaded);

  // The gateway has given up on a slow server, or the browser has sent it twice.
  for (const [id, status] of [
    ['slow', 504],
    ['twice', 429],
  ] as const) {
    // Each round has an id and a file name of its own, so the résumé of the round before can't be
    // mistaken for this one.
    const there = { ...resume(id, 'PENDING'), fileName: `${id}.pdf` };
    server.steer.next('POST /resumes/upload').refuse(status);
    server.steer.next('GET /resumes').answer([there, uploaded, resume('a')]);
    expect(await store().uploadResume(`${id}.pdf`, 'JVBERg==')).toEqual(there);
  }

  // For a reparse the proof is the status: 'a' stands in the list as PARSING, so the lost reply
  // does no harm.
  server.steer.next('POST /resumes/{id}/reparse').cut();
  server.steer.next('GET /resumes').answer([uploaded, resume('a', 'PARSING')]);
  await store().reparseResume('a');
  expect(store().resumes).toEqual([uploaded, resume('a', 'PARSING')]);
});

test('a list that couldn’t be read is read once the server answers again', async () => {
  signIn('lin');
  server.steer.next('GET /resumes').refuse(503);
  await expect(store().fetchResumes()).rejects.toThrow();
  const failed = { isKnown: false, loadFailed: true, loading: false };
  expect(store()).toMatchObject(failed);
  const states: unknown[] = [];
  // Subscribing returns the function that ends it, which runs even if an expectation fails.
  onTestFinished(useResumeStore.subscribe((state) => states.push(state)));
  server.steer.next('GET /resumes').refuse(503);
  serverIsBack();
  // The retry calls the read directly and not fetchResumes, which alone sets `loading`. So each
  // state it passes through still looks like the earlier failure.
  await vi.waitFor(() => expect(states).not.toEqual([]));
  // The pages would flicker with each try.
  for (const state of states) expect(state).toMatchObject(failed);
  server.steer.next('GET /resumes').answer([resume('a')]);
  serverIsBack();
  await vi.waitFor(() => expect(store().resumes).toEqual([resume('a')]));
});

test('a first read that still hangs once the server answers waits for nobody', async () => {
  signIn('lin');
  server.steer.next('GET /resumes').staySilent();
  store()
    .fetchResumes()
    .catch(() => {});
  await vi.waitFor(() => expect(server.log).toHaveLength(1));
  // The silent read has neither failed nor answered, so loadFailed is still false. That the list
  // isn't known is what starts the second read, and even an empty answer makes it known.
  server.steer.next('GET /resumes').answer([]);
  serverIsBack();
  await vi.waitFor(() => expect(store()).toMatchObject({ isKnown: true, loading: false }));
});

test('the next person sees nothing of the last one, not even what arrives late', async () => {
  signIn('lin');
  server.steer.always('GET /resumes').answer([resume('of lin')]);
  await store().fetchResumes();
  // Still under way when the user changes. Its account is then no longer the current one, so it
  // ends without touching the emptied state.
  const late = store().fetchResumes();

  signIn('zhou');
  expect(store().resumes).toEqual([]);
  await late;
  expect(store()).toMatchObject({ resumes: [], loading: false });
});

test('a résumé that waits to be read is asked for until it is', () => {
  vi.useFakeTimers();
  const refresh = vi.fn(() => Promise.reject(new Error('offline')));
  const { rerender } = renderHook((list) => useResumeParsePolling(list, refresh), {
    initialProps: [resume('a', 'PENDING')],
  });
  vi.advanceTimersByTime(6000);
  rerender([resume('a')]);
  vi.advanceTimersByTime(6000);
  expect(refresh).toHaveBeenCalledTimes(2);
});
