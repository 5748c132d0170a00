import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { bearer, Connection } from '#shared/api/connection';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { NOTES_BASE } from '../../../../stand-ins/server/areas/knowledge/seed';
import { SEED_RESUMES } from '../../../../stand-ins/server/areas/resumes-seed';
import { LOGIN } from '../../../../stand-ins/server/seed';
import { startServer } from '../../../../stand-ins/server/server';
import { TestClient } from '../../../../stand-ins/server/test-client';
import { LiveContext } from '../../activity/live-context';
import { KnowledgeOperations } from '../operations';

/**
 * A running interview on a stand-in server of its own, with a floating window that only listens.
 * The time of both sides stands still, and the server streams without its pauses.
 */
export async function liveInterview({ withKnowledge = false } = {}) {
  vi.spyOn(console, 'error').mockReturnValue();
  const serverClock = new FakeClock();
  const server = await startServer({ clock: serverClock });
  const root = mkdtempSync(join(tmpdir(), 'quorvel-journals-'));
  const live = new LiveContext();
  // Registered before the sign-in and the creation of the interview, so the server and the folder
  // are also cleared away when one of those fails.
  onTestFinished(async () => {
    live.stop({});
    await server.close();
    rmSync(root, { recursive: true });
    vi.restoreAllMocks();
  });

  const { token, user } = server.steer.signIn(LOGIN.phone, 'a'.repeat(64));
  const creator = Object.assign(new TestClient(server.url), { token });
  const { id } = await creator.ask<{ id: string }>('POST /interviews', {
    resumeId: SEED_RESUMES[0]?.id,
    position: '后端工程师',
    round: '一面',
    positionCategory: 'tech',
    answerDepth: 'standard',
    answerTone: 'natural',
    ...(withKnowledge && { knowledgeSelection: { protocolVersion: 1, baseIds: [NOTES_BASE] } }),
  });
  // The request that created the interview lies before this mark, so a test that sends nothing
  // gets an empty list from requests().
  const before = server.log.length;
  server.steer.always('*').stream({ everyMs: 0 });

  const heard: [name: string, payload: unknown][] = [];
  // Tests can set isOpen to false: from then on events are dropped and audience() gives undefined.
  const window = { isOpen: true };
  const tell = (name: string, ...[payload]: readonly unknown[]): void => {
    if (window.isOpen) heard.push([name, payload]);
  };
  live.onAuthExpired((errorCode) => heard.push(['login expired', errorCode]));
  // Each call reuses the same token and interview, and the journal folder stays, so operations
  // left pending can be found again in the new context.
  const begin = () =>
    live.set(token, id, withKnowledge ? { protocolVersion: 1, ownerId: user.id } : undefined);
  begin();

  // Separate from the server's clock, so a test can let a time limit run out on this side while
  // the server's stream stays stalled.
  const clock = new FakeClock();
  const connect = (sent: string) =>
    new Connection({ base: server.url, fetch, clock, headers: bearer(sent) });
  const core = { live, clock, server: connect };
  const knowledge = new KnowledgeOperations({ ...core, journalRoot: () => root, notify: tell });
  const audience = () => (window.isOpen ? { tell, isGone: () => !window.isOpen } : undefined);

  return {
    id,
    token,
    root,
    server,
    serverClock,
    live,
    clock,
    knowledge,
    window,
    heard,
    road: { ...core, knowledge, audience },
    /** The same interview in a new context, as after a restart. */
    begin,
    events: <Name extends EventName>(name: Name) =>
      heard.filter(([one]) => one === name).map(([, payload]) => payload as EventArgs<Name>[0]),
    requests: () => server.log.slice(before),
  };
}

export type LiveInterview = Awaited<ReturnType<typeof liveInterview>>;

/** For what the network brings in its own time. */
export const until = (isSo: () => unknown): Promise<unknown> => vi.waitUntil(isSo, { interval: 5 });
