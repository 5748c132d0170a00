import { afterEach, expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { newCue } from '../../../../stand-ins/server/steering';
import { playServer } from '../testing/server';
import { useServerReach, watchServer } from './server-reach';

const PROVIDERS = 'GET /auth/providers';

const server = await playServer();
let stop: () => void;
afterEach(() => stop());

const isSilent = () => useServerReach.getState().isSilent;
const asked = () => server.log.length;

test('the pages learn that the server is silent, and that it is back', async () => {
  const clock = new FakeClock();
  server.steer.next(PROVIDERS).cut();
  server.steer.next(PROVIDERS).after(50).refuse(503);

  stop = watchServer(clock);
  await vi.waitFor(() => expect(isSilent()).toBe(true));

  await clock.advance(5000);
  await vi.waitFor(() => expect(isSilent()).toBe(false));
  await clock.advance(60_000);
  expect(asked()).toBe(2);
});

test('a slow answer counts as silence after two seconds, and still as an answer', async () => {
  const clock = new FakeClock();
  const answer = newCue();
  server.steer.next(PROVIDERS).until(answer).work();

  stop = watchServer(clock);
  await clock.advance(2000);
  expect(isSilent()).toBe(true);
  answer.give();
  await vi.waitFor(() => expect(isSilent()).toBe(false));
  expect(asked()).toBe(1);
});
