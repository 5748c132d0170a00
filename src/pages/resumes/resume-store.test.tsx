import { renderHook } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import type { Resume } from '#shared/resumes/resume';
import { playServer } from '../frame/testing/server';
import { signIn } from '../frame/testing/sign-in';
import { useResumeStore } from './resume-store';
import { useResumeParsePolling } from './use-resume-parse-polling';

const server = await playServer();
const store = useResumeStore.getState;
const resume = (id: string, parseStatus: Resume['parseStatus'] = 'COMPLETED'): Resume => ({
  id,
  fileName: `${id}.pdf`,
  parseStatus,
  createdAt: '2026-03-01T08:00:00.000Z',
});

afterEach(() => vi.useRealTimers());

test('the list changes only after the server has agreed', async () => {
  signIn('lin');
  server.steer.next('GET /resumes').answer([resume('a'), resume('b')]);
  await store().fetchResumes();

  server.steer.next('*').refuse(503);
  await expect(store().fetchResumes()).rejects.toThrow();
  server.steer.next('*').refuse(503);
  await expect(store().deleteResume('a')).rejects.toThrow();
  expect(store()).toMatchObject({ resumes: [{ id: 'a' }, { id: 'b' }], loadFailed: true });

  server.steer.always('*').answer(resume('new', 'PENDING'));
  await store().uploadResume('new.pdf', 'JVBERg==');
  await store().deleteResume('a');
  await store().reparseResume('b');
  expect(store().resumes).toEqual([resume('new', 'PENDING'), resume('b', 'PARSING')]);
});

test('the next person sees nothing of the last one, not even what arrives late', async () => {
  signIn('lin');
  server.steer.always('GET /resumes').answer([resume('of lin')]);
  await store().fetchResumes();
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
