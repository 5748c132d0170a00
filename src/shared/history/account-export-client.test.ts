import { expect, test, vi } from 'vitest';
import { Connection, type Fetch } from '#shared/api/connection';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { parseAccountExport } from './account-export';
import { AccountExportClient } from './account-export-client';
import { accountExportJournal } from './account-export-journal';

const BASE = 'https://api.example/api/v1';
const KEY = '3f9c1a07-0000-4000-8000-000000000001';
const JOB = 'b71e40d2-0000-4000-8000-000000000002';
const OTHER_JOB = 'b71e40d2-0000-4000-8000-000000000003';
const INVALID = 'EXPORT_PROTOCOL_INVALID';

const QUEUED = {
  protocolVersion: 1,
  id: JOB,
  state: 'QUEUED',
  createdAt: '2026-12-24T01:12:40.000Z',
  expiresAt: '2026-12-31T01:12:40.000Z',
  byteSize: null,
  filename: null,
  failureCode: null,
};
const READY = {
  ...QUEUED,
  state: 'READY',
  byteSize: 4,
  filename: 'quorvel-data-b71e40d2-20261224.zip',
};
const REVOKED = { ...QUEUED, state: 'REVOKED' };

const body = (type: string, text: string, headers = {}) =>
  new Response(text, { headers: { 'Content-Type': type, ...headers } });
const job = (data: object, headers = {}) =>
  body('application/json; charset=utf-8', JSON.stringify({ code: 0, data }), headers);
const refusal = (status: number) => new Response('{}', { status });
const SILENCE = new Promise<Response>(() => {});

function open(...replies: (Response | Promise<Response>)[]) {
  const clock = new FakeClock();
  const journal = accountExportJournal(new FakeStorage(), BASE, 'u1');
  const asked: string[] = [];
  const fetch: Fetch = async (url, { method }) => {
    asked.push(`${method} ${url.slice(BASE.length)}`);
    return replies.shift() ?? refusal(500);
  };
  const options = {
    server: new Connection({ base: BASE, fetch, clock }),
    requestKey: KEY,
    journal,
    isCurrent: vi.fn(() => true),
    onUnauthorized: vi.fn(),
  };
  return { client: new AccountExportClient(options), options, journal, asked, clock };
}

test.each([
  ['a ready job with a failure', { ...READY, failureCode: 'SOURCE_CHANGED' }],
  ['a revoked job with a size', { ...REVOKED, byteSize: 0 }],
  ['a failed job without a cause', { ...QUEUED, state: 'FAILED' }],
  ['a job that expires as it begins', { ...QUEUED, expiresAt: QUEUED.createdAt }],
  ['a time without milliseconds', { ...QUEUED, createdAt: '2026-12-24T01:12:40Z' }],
  ['a name that leaves its folder', { ...READY, filename: `../${READY.filename}` }],
  ['a file above 128 MiB', { ...READY, byteSize: 134_217_729 }],
  ['another job', { ...QUEUED, id: OTHER_JOB }],
])('%s is not believed', (_, record) => {
  expect(() => parseAccountExport(record, JOB)).toThrow(INVALID);
});

test('the receipt is there before the request leaves, and goes when the job is over', async () => {
  const { client, journal, asked } = open(job({ ...QUEUED, more: 1 }), job(READY), job(REVOKED));
  const creating = client.refresh();
  expect(journal.load()).toEqual([{ requestKey: KEY, jobId: null }]);
  expect(await creating).toEqual(QUEUED);
  await client.refresh();
  expect(journal.load()).toEqual([{ requestKey: KEY, jobId: JOB }]);
  await client.refresh();
  expect(journal.load()).toEqual([]);
  expect(asked).toEqual(['POST /user/exports', ...Array(2).fill(`GET /user/exports/${JOB}`)]);
});

test('"not offered" drops the receipt only while no job is known', async () => {
  const { client, journal } = open(refusal(503), job(QUEUED), refusal(503));
  await expect(client.create()).rejects.toThrow('EXPORT_HTTP_503');
  expect(journal.load()).toEqual([]);
  await client.create();
  await expect(client.create()).rejects.toThrow('EXPORT_HTTP_503');
  expect(journal.load()).toHaveLength(1);
});

test('a job that differs from the receipt gets no client', async () => {
  const { client, options } = open(job(QUEUED));
  await client.create();
  expect(() => new AccountExportClient({ ...options, jobId: OTHER_JOB })).toThrow(
    'EXPORT_RECEIPT_CONFLICT',
  );
});

test('a cancel takes the place of the request under way, and finds the job first', async () => {
  const { client, asked } = open(SILENCE, job(QUEUED), job(REVOKED));
  const overtaken = expect(client.refresh()).rejects.toThrow('EXPORT_SCOPE_CHANGED');
  await expect(client.refresh()).rejects.toThrow('EXPORT_REQUEST_IN_PROGRESS');
  expect(await client.cancel()).toEqual(REVOKED);
  await overtaken;
  expect(asked.at(-1)).toBe(`DELETE /user/exports/${JOB}`);
});

test.each([
  ['a page of a proxy', () => body('text/html', JSON.stringify({ code: 0, data: QUEUED }))],
  [
    'a code other than 0',
    () => body('application/json', JSON.stringify({ code: 1, data: QUEUED })),
  ],
  ['half a body', () => body('application/json', '{"code":')],
  ['a body announced as too long', () => job(QUEUED, { 'Content-Length': '16385' })],
  ['a body that is too long', () => job({ ...QUEUED, more: 'x'.repeat(16_384) })],
])('%s is no record', async (_, reply) => {
  await expect(open(reply()).client.refresh()).rejects.toThrow(INVALID);
});

test.each(['PK3', 'PK345', 'MZ34'])('"%s" is not the ZIP of four bytes', async (text) => {
  const { client } = open(job(READY), body('application/zip', text));
  await expect(client.download()).rejects.toThrow(INVALID);
});

test('a silent server is given up after 30 s', async () => {
  const { client, clock } = open(SILENCE);
  const failed = expect(client.create()).rejects.toThrow('EXPORT_REQUEST_ABORTED');
  await clock.advance(30_000);
  await failed;
});

test('a file may take as long as its line needs, unless that falls silent for a minute', async () => {
  const pieces = new TransformStream<Uint8Array, Uint8Array>();
  const line = pieces.writable.getWriter();
  const zip = new Response(pieces.readable, { headers: { 'Content-Type': 'application/zip' } });
  const { client, clock } = open(job(READY), zip, job(READY), SILENCE);
  const download = client.download();
  for (const piece of ['P', 'K', '3', '4']) {
    await clock.advance(59_000);
    await line.write(new TextEncoder().encode(piece));
  }
  void line.close();
  expect(new TextDecoder().decode((await download).bytes)).toBe('PK34');

  const given = expect(client.download()).rejects.toThrow('EXPORT_REQUEST_ABORTED');
  await clock.advance(60_000);
  await given;
});

test('a 401 ends the login that it was meant for, and no later one', async () => {
  const { client, options } = open(refusal(401), refusal(401));
  await expect(client.create()).rejects.toThrow('EXPORT_HTTP_401');
  const late = client.create();
  options.isCurrent.mockReturnValue(false);
  await expect(late).rejects.toThrow('EXPORT_SCOPE_CHANGED');
  expect(options.onUnauthorized).toHaveBeenCalledOnce();
});
