/*
 * Plays the history's page against the registered IPC handlers, with a steerable server and clocks
 * that move only when told to. Electron is reduced to a map of handlers, which the tests call
 * directly with a made-up sender. Each test starts from history(), which runs an interview, loses
 * one message and leaves one operation in the journal. The tests then list it, settle it, or check
 * who may ask and when a request is stopped.
 */
import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import type { BrowserWindow } from 'electron';
import { expect, test, vi } from 'vitest';
import { readRecoverySnapshot } from '#shared/knowledge/answers/recovery';
import { liveContext } from '../activity/live-context';
import { noteMainWindow } from '../bridge/open-windows';
import { registerKnowledgeHistoryIPC } from './history-requests';
import { type LiveInterview, liveInterview } from './testing/live-interview';

/**
 * Mock factories run before the imports of this file, so what they share has to be hoisted with
 * them. They read the run at each call, which lets every test put in its own.
 */
const core = vi.hoisted(() => ({
  handlers: new Map<string, (...args: unknown[]) => unknown>(),
  run: undefined as LiveInterview | undefined,
}));

vi.mock('electron', () => ({
  app: { isPackaged: true, getAppPath: () => '/opt/Quorvel' },
  ipcMain: { handle: (name: string, handler: () => unknown) => core.handlers.set(name, handler) },
}));
vi.mock('../server/index', () => ({ bareServer: (token: string) => core.run?.road.server(token) }));
vi.mock('../time/system-clock', () => ({
  // A getter, because there is no run yet when the module is loaded.
  get backgroundClock() {
    return core.run?.clock;
  },
}));
vi.mock('./journal-root', () => ({ journalRoot: () => core.run?.root }));

const SCOPE = 'GET /knowledge/interviews/{id}/recovery-scope';
const OPERATION = 'GET /knowledge/interviews/{id}/generations/{op}';

/** The history's page, after an interview whose one question or its answer was lost on the way. */
async function history(lost: 'question' | 'answer' = 'answer') {
  const run = await liveInterview({ withKnowledge: true });
  core.run = run;
  const request = run.server.steer.next('POST /knowledge/interviews/{id}/generations');
  // A cut request never arrives, so the server doesn't know the operation. With a dropped reply it
  // does, and only this side is left unsure. Both leave the marker in the journal.
  if (lost === 'question') request.cut();
  else request.dropReply();
  const { operationId } = await run.knowledge.answers().answer(1, '你为什么离职？', 'voice');
  run.live.stop({});

  const send = vi.fn();
  const page = Object.assign(new EventEmitter(), { mainFrame: {}, isDestroyed: () => false, send });
  noteMainWindow({ webContents: page, isDestroyed: () => false } as unknown as BrowserWindow);
  registerKnowledgeHistoryIPC();
  // Frames are told apart by identity: another empty object looks like the main frame, but isn't
  // it.
  const from = (senderFrame = page.mainFrame) => ({ sender: page, senderFrame });
  const ask = async (more: object = {}, frame?: object) => {
    const request = { token: run.token, interviewId: run.id, kind: 'answer', action: 'state' };
    return core.handlers.get('knowledge-history:recover')?.(from(frame), { ...request, ...more });
  };
  const look = async () => {
    const result = await ask({ action: 'recover', operationId });
    return readRecoverySnapshot(result, 'answer', run.id, operationId).phase;
  };
  const invalidate = (frame?: object) =>
    core.handlers.get('knowledge-history:invalidate')?.(from(frame));
  return { ...run, operationId, page, ask, look, invalidate };
}

// After 5000 ms the server has its answer ready to be recovered. At 0 it is still at work, so
// there is something to cancel.
test.each([
  ['recover', 5000, 'COMPLETED'],
  ['cancel', 0, 'CANCELED'],
])(
  'what a past interview left pending is listed until a %s settles it',
  async (action, ms, phase) => {
    const { ask, id, operationId, serverClock } = await history();
    await serverClock.advance(ms);
    expect(await ask()).toEqual({ pendingOperationIds: [operationId], updates: [] });
    expect(await ask({ kind: 'screenshot' })).toEqual({ pendingOperationIds: [], updates: [] });

    const result = await ask({ action, operationId });
    expect(readRecoverySnapshot(result, 'answer', id, operationId).phase).toBe(phase);
    // Settling took the id out of the journal, so the same request now fails before it reaches a
    // client.
    await expect(ask({ action, operationId })).rejects.toThrow(
      'KNOWLEDGE_HISTORY_OPERATION_NOT_PENDING',
    );
  },
);

/** Waits until a look has found nothing, and looks again after so long. */
async function missed({ clock }: LiveInterview, againAfterMs: number): Promise<void> {
  // The clock may move only after the timer is set, or the wait would start too late and never
  // end. Restoring the spy lets the next call wait for a timer of its own.
  const wait = vi.spyOn(clock, 'setTimeout');
  await vi.waitFor(() => expect(wait).toHaveBeenCalledWith(expect.anything(), againAfterMs));
  wait.mockRestore();
}

test('an answer that isn’t found for a moment is looked for again, and never closed', async () => {
  const run = await history();
  // Only the first look is refused. It counts as one miss, which is too few to close anything, and
  // the second look finds the answer.
  run.server.steer.next(OPERATION).refuse(404);
  const phase = run.look();
  await missed(run, 5000);
  await run.serverClock.advance(5000);
  await run.clock.advance(5000);
  expect(await phase).toBe('COMPLETED');
});

test('a question that never reached the server is closed by a second look that finds nothing', async () => {
  const run = await history('question');
  const { ask, look, id, operationId, server, clock } = run;
  // While the interview runs, the question may still be on its way.
  liveContext.interviewIdRef = id;
  // A miss isn't even counted during the interview, so this returns at once, with no second look
  // to wait for.
  expect(await look()).toBe('RECOVERABLE');
  liveContext.interviewIdRef = undefined;

  const failing = look();
  await missed(run, 5000);
  // The second look fails without saying that the operation is missing, so the count stays at one
  // and it remains open. The next request counts from zero again.
  server.steer.next(OPERATION).cut();
  await clock.advance(5000);
  expect(await failing).toBe('RECOVERABLE');

  const phase = look();
  await missed(run, 5000);
  // One millisecond short, the operation is still listed. At 5000 the second miss brings the count
  // to two, and that closes it.
  await clock.advance(4999);
  expect(await ask()).toEqual({ pendingOperationIds: [operationId], updates: [] });
  await clock.advance(1);
  expect(await phase).toBe('CANCELED');
  expect(await ask()).toEqual({ pendingOperationIds: [], updates: [] });
});

test('only the main frame may ask, and only in the one form', async () => {
  const { ask, invalidate, operationId } = await history();
  await expect(ask({}, {})).rejects.toThrow('KNOWLEDGE_HISTORY_SENDER_FORBIDDEN');
  expect(invalidate({})).toEqual({ ok: false });
  // In turn: an operation with the action that only lists, a cancel without an operation, a field
  // that the form doesn't have, and a token with a space.
  for (const wrong of [
    { operationId },
    { action: 'cancel' },
    { ownerId: randomUUID() },
    { token: 'a b' },
  ]) {
    await expect(ask(wrong)).rejects.toThrow('KNOWLEDGE_HISTORY_REQUEST_INVALID');
  }
});

test('no journal is opened unless the server names its owner', async () => {
  const { ask, server, page } = await history();
  // A proper reply, but about another interview, so its owner isn't accepted for this one.
  server.steer
    .next(SCOPE)
    .answer({ protocolVersion: 1, interviewId: randomUUID(), ownerId: randomUUID() });
  await expect(ask()).rejects.toThrow('KNOWLEDGE_HISTORY_SCOPE_INVALID');
  server.steer.next(SCOPE).cut();
  await expect(ask()).rejects.toThrow('KNOWLEDGE_HISTORY_FAILED');
  server.steer.next(SCOPE).refuse(401);
  await expect(ask()).rejects.toThrow('KNOWLEDGE_HISTORY_SCOPE_UNAVAILABLE');
  // Of the three failures, only the 401 tells the page that its login has expired.
  expect(page.send.mock.calls).toEqual([['interview:login-expired', {}]]);
});

test.each(['a change of login', 'a reload'])(
  'four run at once, and %s stops them',
  async (what) => {
    const { ask, invalidate, page } = await history();
    // All five start before any reply can arrive. Four take the places and the fifth is turned
    // away at once, while the stop below reaches the four as they wait for the owner.
    const failures = Array.from({ length: 5 }, () => ask().catch((error: Error) => error.message));
    const reload = { isMainFrame: true, isSameDocument: false };
    if (what === 'a reload') page.emit('did-start-navigation', reload);
    else invalidate();
    expect(await Promise.all(failures)).toEqual([
      ...Array(4).fill('KNOWLEDGE_HISTORY_SCOPE_CHANGED'),
      'KNOWLEDGE_HISTORY_BUSY',
    ]);
    // The places are free again, and this request belongs to the new state, so it succeeds. With
    // nothing running, no listener may be left on the page.
    await ask();
    expect(page.eventNames()).toEqual([]);
  },
);
