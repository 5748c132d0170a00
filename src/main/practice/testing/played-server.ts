import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { onTestFinished } from 'vitest';
import { Connection } from '#shared/api/connection';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { fileNativeEndJournal } from '../../interview/index';
import { PracticeEndJournal } from '../end-journal';

export const OWNER = '7b1d5c0e-2f43-4a86-9c17-e05a3d8b6f29';
export const SESSION = 'c4a91e37-6d08-4b52-8f3a-19d7e2c05b64';

const BASE = 'https://api.example.com/api/v1';

/** A status with its envelope. */
export type Played = readonly [status: number, envelope?: object] | 'offline';
type Subject = 'profile' | 'heartbeat' | 'end';

export const success = (data: object): Played => [200, { code: 0, data }];

/** A server that answers at once, so that a test can move through minutes; and a disk for the ends. */
export function playServer() {
  const clock = new FakeClock(0);
  const root = mkdtempSync(join(tmpdir(), 'practice-ends-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const usual: Record<Subject, Played> = {
    profile: success({ id: OWNER }),
    heartbeat: success({}),
    end: success({ id: SESSION, userId: OWNER, status: 'COMPLETED' }),
  };
  const next: Record<Subject, Played[]> = { profile: [], heartbeat: [], end: [] };
  const got: Record<Subject, string[]> = { profile: [], heartbeat: [], end: [] };

  async function fetch(url: string, { body }: RequestInit): Promise<Response> {
    const subject = url.split('/').at(-1) as Subject;
    got[subject].push(String(body));
    const played = next[subject].shift() ?? usual[subject];
    if (played === 'offline') throw new TypeError('fetch failed');
    return new Response(JSON.stringify(played[1] ?? {}), { status: played[0] });
  }
  const server = () => new Connection({ base: BASE, fetch, clock });
  const store = (ownerId: string) =>
    fileNativeEndJournal(root, { apiBase: BASE, ownerId }, { serverTimed: true });

  return {
    clock,
    root,
    server,
    usual,
    next,
    got,
    /** As each start of the application makes one. */
    openJournal: () => new PracticeEndJournal({ store, server, clock }),
    onDisk: () =>
      store(OWNER)
        .load()
        .map(({ nativeDurationSeconds }) => nativeDurationSeconds),
    /** Reading a reply takes more than promises. */
    async pass(ms = 0): Promise<void> {
      await nextTurn();
      await clock.advance(ms);
      await nextTurn();
    },
  };
}
