/*
 * Drives watchServer against a played server and reads the outcome from useServerReach. Two kinds
 * of time meet here: pauses pass only when the fake clock is advanced, while replies arrive by
 * themselves and are waited for. The length of the server's log counts the questions.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { raw } from '../../../../stand-ins/server/replies';
import { newCue } from '../../../../stand-ins/server/steering';
import { api } from '../api/api';
import { playServer } from '../testing/server';
import { onServerBack, useServerReach, watchServer } from './server-reach';

const HEALTH = 'GET /system/health';

const server = await playServer();
let stop: () => void;
afterEach(() => stop());

const isSilent = () => useServerReach.getState().isSilent;
const asked = () => server.log.length;

test('the pages learn that the server is silent, and that it is back', async () => {
  const clock = new FakeClock();
  // Names the five bad replies queued below; the loop uses only their number.
  const failures = ['cut', 502, 500, 'a hotel’s page', 'a router’s text'];
  server.steer.next(HEALTH).cut();
  for (const status of [502, 500]) server.steer.next(HEALTH).refuse(status);
  server.steer.next(HEALTH).answer(raw('text/html', '<h1>Welcome</h1>'));
  server.steer.next(HEALTH).answer(raw('text/plain', '404 page not found', { status: 404 }));
  // Like the router's text before it this is a 404, but a refusal counts as an answer.
  server.steer.next(HEALTH).after(50).refuse(404);

  stop = watchServer(clock);
  for (const [before] of failures.entries()) {
    // Each reply says it anew: the clock mustn't move on before it is there.
    useServerReach.setState({ isSilent: false });
    await vi.waitFor(() => expect(asked()).toBe(before + 1));
    await vi.waitFor(() => expect(isSilent()).toBe(true));
    await clock.advance(5000);
  }
  await vi.waitFor(() => expect(isSilent()).toBe(false));
  await clock.advance(60_000);
  // Five failures and one answer. The minute before adds nothing, since an answer sets no new
  // timer.
  expect(asked()).toBe(6);
});

// Many servers send a plain word as HTML.
test.each(['ok', ''])('a server that says "%s" is there', async (body) => {
  server.steer.next(HEALTH).answer(raw('text/html', body));
  // Set by hand because the store may start without doubt, and the check below would then hold
  // before any answer.
  useServerReach.setState({ isInDoubt: true });
  stop = watchServer(new FakeClock());
  await vi.waitFor(() => expect(useServerReach.getState().isInDoubt).toBe(false));
});

test('a slow answer counts as silence after two seconds, and still as an answer', async () => {
  const clock = new FakeClock();
  const answer = newCue();
  server.steer.next(HEALTH).until(answer).work();

  stop = watchServer(clock);
  await clock.advance(2000);
  expect(isSilent()).toBe(true);
  answer.give();
  await vi.waitFor(() => expect(isSilent()).toBe(false));
  // The late answer belongs to the first question; silence after two seconds doesn't start
  // another.
  expect(asked()).toBe(1);
});

test('after a request that fails the server is asked again, ever more rarely while one goes on failing', async () => {
  const clock = new FakeClock();
  const back = vi.fn();
  onTestFinished(onServerBack(back));
  stop = watchServer(clock);
  // A failure that comes while a question is still open sets no timer, so the first one has to be
  // over.
  await vi.waitFor(() => expect(server.log[0]?.status).toBe(200));

  const fail = async () => {
    server.steer.next('GET /resumes').refuse(500);
    await api.getResumes().catch(() => {});
  };
  // Nothing may be asked one millisecond before the pause ends, and exactly one question when it
  // does.
  const asksAfter = async (pauseMs: number) => {
    const before = asked();
    await clock.advance(pauseMs - 1);
    expect(asked()).toBe(before);
    await clock.advance(1);
    await vi.waitFor(() => expect(useServerReach.getState().isInDoubt).toBe(false));
    expect(asked()).toBe(before + 1);
  };
  // Each failure follows soon after an answer, so the pause doubles: from 0 it is raised to 5000,
  // then 10000, then 20000, and 40000 is cut back to 20000.
  for (const pauseMs of [5000, 10_000, 20_000, 20_000]) {
    await fail();
    await asksAfter(pauseMs);
  }
  // False each time, since the health check kept answering: the server was in doubt, but not
  // silent.
  expect(back.mock.calls).toEqual(Array(4).fill([false]));

  // One millisecond more than the longest pause counts as calm, and the next pause starts at 5000
  // again.
  await clock.advance(20_001);
  await fail();
  await asksAfter(5000);

  // What the server has decided is no trouble, and asking changes nothing.
  for (const status of [403, 501]) {
    server.steer.next('GET /resumes').refuse(status);
    await api.getResumes().catch(() => {});
  }
  const lacking = raw('text/plain', '404 page not found', { status: 404 });
  server.steer.next('GET /job-targets/capabilities').answer(lacking);
  server.steer.next('GET /knowledge/selection-preview').answer(lacking);
  await api.getJobTargetCapabilities().catch(() => {});
  await api.getKnowledgeSelectionPreview().catch(() => {});
  // Five are the four recoveries above and the one after the calm; the last four requests raise no
  // doubt.
  expect([useServerReach.getState().isInDoubt, back.mock.calls.length]).toEqual([false, 5]);
});

test('while nobody sees the window the server is asked once a minute, and at once when it is seen', async () => {
  const clock = new FakeClock();
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  onTestFinished(() => hidden.mockRestore());
  server.steer.always(HEALTH).refuse(503);
  // Waits for a question to fail, then takes the flag back so that the next failure can be seen.
  const failure = async () => {
    await vi.waitFor(() => expect(isSilent()).toBe(true));
    useServerReach.setState({ isSilent: false });
  };
  stop = watchServer(clock);
  await failure();
  await clock.advance(59_999);
  expect(asked()).toBe(1);
  await clock.advance(1);
  await failure();
  expect(asked()).toBe(2);
  hidden.mockReturnValue(false);
  // Finds the timer of the next minute set and the window in sight, so it clears the timer and
  // asks without any advance of the clock.
  document.dispatchEvent(new Event('visibilitychange'));
  await failure();
  expect(asked()).toBe(3);
});
