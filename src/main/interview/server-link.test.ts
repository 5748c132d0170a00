import { expect, test, vi } from 'vitest';
import type { PairUpdate } from '#shared/interview/phone-pair';
import { raw } from '../../../stand-ins/server/replies';
import { openServerLink } from './server-link';
import { interviewOnServer } from './testing/on-the-server';

const BEAT = 'PUT /interviews/{id}/heartbeat';
const { signal } = new AbortController();

async function linked(pairingEnabled?: boolean) {
  const { server, connect, token, id } = await interviewOnServer();
  const updates: PairUpdate[] = [];
  const link = openServerLink(connect(token), id, (one) => updates.push(one), pairingEnabled);
  return { server, link, updates, beat: (edge?: true) => link.sendBeat(1, false, signal, edge) };
}

test('beats carry the edge mark only when asked to, and learn how the interview has ended', async () => {
  const { server, link, beat } = await linked();
  await link.sendBeat(9, true, signal, true);
  expect(await beat()).toMatchObject({ sequence: 9 });
  expect(server.log.slice(-2).map(({ body }) => body)).toEqual([
    { sequence: 9, paused: true, edge: true },
    { sequence: 1, paused: false },
  ]);
  server.areas.liveInterviews.takeOver('web');
  expect(await beat()).toEqual({ takenOver: { byDeviceClass: 'web' } });
});

test('only the refusals that say so end the beats; any other is a failed beat', async () => {
  const { server, beat } = await linked();
  const after = (status: number, message: string, edge?: true) => {
    server.steer.next(BEAT).refuse(status, { message });
    return beat(edge).catch(() => 'failed');
  };
  expect(await after(400, 'edge', true)).toEqual({ edgeRejected: true });
  expect(await after(401, 'token')).toEqual({ unauthorized: true });
  server.steer.next(BEAT).refuse(401, { errorCode: 'SESSION_REPLACED' });
  expect(await beat()).toEqual({ unauthorized: true, errorCode: 'SESSION_REPLACED' });
  expect(await after(404, '面试记录不存在')).toEqual({ unsupported: true });
  for (const status of [400, 403, 404, 409, 502])
    expect(await after(status, '不行')).toBe('failed');
  server.areas.liveInterviews.endAll();
  expect(await beat()).toEqual({ ended: true });
});

test.each([
  ['nothing', 204, '', {}],
  ['an empty body', 200, '', {}],
  ['a page of a hotel’s network', 200, '<html>', 'failed'],
])('a beat that is answered with %s', async (_what, status, body, result) => {
  const { server, beat } = await linked();
  server.steer.next(BEAT).answer(raw('text/html', body, { status }));
  expect(await beat().catch(() => 'failed')).toEqual(result);
});

test.each([
  ['off', undefined, [], 0],
  ['on', true, [{ state: 'paired' }], 1],
])('with pairing %s, a paired phone', async (_switch, enabled, told, cutOff) => {
  const { server, link, updates, beat } = await linked(enabled);
  server.steer.next(BEAT).answer({ pair: { state: 'active' } });
  await beat();
  link.voidPhonePair();
  link.voidPhonePair();
  await beat();

  expect(updates).toEqual(told);
  const disconnects = () => server.log.filter(({ request }) => request.endsWith('/disconnect'));
  await vi.waitFor(() => expect(disconnects()).toHaveLength(cutOff));
});
