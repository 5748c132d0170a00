import { afterAll, beforeEach, expect, test } from 'vitest';
import type { JobTarget, JobTargetDetail } from '#shared/jobs/job-target';
import type { TailoredResume } from '#shared/jobs/tailor';
import type { Resume } from '#shared/resumes/resume';
import { LOGIN } from '../seed';
import { startServer } from '../server';
import { TestClient } from '../test-client';
import { SEED_JOB_TARGETS } from './jobs-seed';
import { SEED_RESUMES } from './resumes-seed';

const JOB = `/job-targets/${SEED_JOB_TARGETS[0]?.id}`;
const resumeId = SEED_RESUMES[0]?.id;

const server = await startServer();
const client = new TestClient(server.url);
afterAll(() => server.close());
beforeEach(() => {
  server.steer.reset();
  client.token = server.steer.signIn(LOGIN.phone, 'a'.repeat(64)).token;
});

const codeOf = async (route: string, body?: unknown) => (await client.send(route, body)).errorCode;
const file = (fileName: string, content: string) => ({ fileName, fileBase64: btoa(content) });

test('an upload is refused for its format, its content, and while another is being read', async () => {
  const upload = (name: string, content: string) =>
    codeOf('POST /resumes/upload', file(name, content));
  expect([
    await upload('a.txt', 'text'),
    await upload('a.pdf', 'text'),
    await upload('a.pdf', '%PDF'),
    await upload('b.pdf', '%PDF'),
  ]).toEqual(['RESUME_FORMAT_UNSUPPORTED', 'RESUME_PARSE_FAILED', null, 'RESUME_PARSE_BUSY']);
});

test('an advertisement gives its fields, without the recruiter’s contacts', async () => {
  const text = '青禾网络 · 上海\n招聘：测试工程师，2027 届\n截止：2026年9月1日\n电话 13800001111';
  expect(await client.ask('POST /job-targets/extract/text', { text })).toMatchObject({
    company: '青禾网络',
    position: '测试工程师',
    city: '上海',
    jobType: 'CAMPUS',
    deadline: '2026-09-01',
    jdContent: expect.not.stringContaining('1380'),
    redactedCount: 1,
  });
  expect(await codeOf('POST /job-targets/extract/text', { text: '你好' })).toBe(
    'JOB_EXTRACT_EMPTY',
  );
});

test('an analysis grows stale with the description, and needs one', async () => {
  const isStale = async () => (await client.ask<JobTargetDetail>(`GET ${JOB}`)).analyses[0]?.stale;
  expect(await isStale()).toBe(false);
  await client.ask(`PATCH ${JOB}`, { jdContent: null });
  expect(await isStale()).toBe(true);
  expect(await codeOf(`POST ${JOB}/match`, { resumeId })).toBe('JOB_TARGET_NO_JD');
});

test('one key makes one version, which is final only with its figures, and outlives its job', async () => {
  const generate = { resumeId, requestKey: crypto.randomUUID() };
  const { id } = await client.ask<TailoredResume>(`POST ${JOB}/tailor`, generate);
  await client.ask(`POST ${JOB}/tailor`, generate);
  const finalize = (line: object) =>
    client.send(`PUT /job-targets/tailored/${id}`, { lines: [line], finalize: true });

  expect(await finalize({ id: 'line-2', state: 'ACCEPTED' })).toMatchObject({
    errorCode: 'TAILOR_PLACEHOLDER_UNFILLED',
    lineIds: ['line-2'],
  });
  await finalize({ id: 'line-2', state: 'EDITED', edited: '省了 $& 三成' });
  expect(await client.ask<JobTarget>(`GET ${JOB}`)).toMatchObject({
    defaultResumeId: id,
    tailored: [{ id, finalized: true }],
  });

  await client.ask(`DELETE ${JOB}`);
  const { parsedData } = await client.ask<Resume>(`GET /resumes/${id}`);
  expect(parsedData?.experience?.[0]?.description).toMatch(/2 位新人。\n省了 \$& 三成$/);
});

test('nobody reaches another person’s job or résumé', async () => {
  client.token = server.steer.signIn('19900005678', 'a'.repeat(64)).token;
  const routes = [`DELETE ${JOB}`, `DELETE /resumes/${resumeId}`];
  for (const route of routes) expect((await client.send(route)).status).toBe(404);
  expect(await client.ask('GET /job-targets')).toEqual([]);
});
