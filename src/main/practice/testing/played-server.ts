import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { onTestFinished } from 'vitest';
import { bearer, Connection } from '#shared/api/connection';
import { sleep } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { EndKeeper } from '../../interview/index';
import { PRACTICES } from '../practice-ends';

export const OWNER = '7b1d5c0e-2f43-4a86-9c17-e05a3d8b6f29';
export const SESSION = 'c4a91e37-6d08-4b52-8f3a-19d7e2c05b64';

const BASE = 'https://api.example.com/api/v1';

/** A status with its envelope, or with a text that somebody else has sent in the server's place. */
export type Played = readonly [status: number, envelope?: object | string] | 'offline';
type Subject = 'profile' | 'heartbeat' | 'answer' | 'end';

export const success = (data: object): Played => [200, { code: 0, data }];

/** A server that answers at once, so that a test can move through minutes; and a disk for the ends. */
export function playServer() {
  const clock = new FakeClock(0);
  const root = mkdtempSync(join(tmpdir(), 'practice-ends-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const usual: Record<Subject, Played> = {
    profile: success({ id: OWNER }),
    heartbeat: success({}),
    answer: success({ kind: 'FINISH' }),
    end: success({ id: SESSION, userId: OWNER, status: 'COMPLETED' }),
  };
  const next: Record<Subject, (Played | Promise<Played>)[]> = {
    profile: [],
    heartbeat: [],
    answer: [],
    end: [],
  };
  const got: Record<Subject, string[]> = { profile: [], heartbeat: [], answer: [], end: [] };
  /** What the server has taken, in its order. */
  const taken: string[] = [];
  const login = { token: 't' };
  /** How long it takes to answer. */
  const slow: Partial<Record<Subject, number>> = {};

  async function fetch(url: string, { body, headers }: RequestInit): Promise<Response> {
    const subject = url.split('/').at(-1) as Subject;
    got[subject].push(String(body));
    if (slow[subject]) await sleep(clock, slow[subject]);
    const isSignedIn = new Headers(headers).get('Authorization') === `Bearer ${login.token}`;
    const played = isSignedIn ? await (next[subject].shift() ?? usual[subject]) : ([401] as const);
    if (played === 'offline') throw new TypeError('fetch failed');
    const [status, envelope = {}] = played;
    if (typeof envelope === 'string') return new Response(envelope, { status });
    if (status === 200) taken.push(JSON.parse(String(body ?? '{}')).text ?? subject);
    return new Response(JSON.stringify(envelope), { status });
  }
  const server = (token: string) =>
    new Connection({ base: BASE, fetch, clock, headers: bearer(token) });

  /** Reading a reply takes more than promises. */
  async function pass(ms = 0): Promise<void> {
    await nextTurn();
    await clock.advance(ms);
    await nextTurn();
  }

  return {
    clock,
    root,
    server,
    usual,
    next,
    got,
    login,
    slow,
    /** Without the questions about a person or an idle practice. */
    taken: () => taken.filter((what) => what !== 'profile' && what !== 'heartbeat'),
    /** As each start of the application makes one. */
    keepEnds: () => new EndKeeper({ kind: PRACTICES, root, apiBase: BASE, server, clock }),
    onDisk: (): unknown[] =>
      readdirSync(root, { recursive: true, encoding: 'utf8' })
        .filter((name) => name.endsWith('.end'))
        .map((name) => JSON.parse(readFileSync(join(root, name), 'utf8')).nativeDurationSeconds),
    pass,
    async passSeconds(count: number): Promise<void> {
      for (let second = 0; second < count; second++) await pass(1000);
    },
  };
}
