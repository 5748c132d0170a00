import { expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { CaptureReasons } from './capture-reasons';

function ambient(isLoading = false) {
  const clock = new FakeClock();
  const tell = vi.fn();
  const window = { isThere: true };
  const reasons = new CaptureReasons(clock, () =>
    window.isThere ? { isLoading, tell } : undefined,
  );
  const mayOpen = vi.fn();
  const start = () => reasons.set('pipeline', true).then(mayOpen);
  return { clock, tell, window, reasons, mayOpen, start };
}

test('capture waits for the page to mute, and for no other number', async () => {
  const { clock, tell, reasons, mayOpen, start } = ambient();
  void start();
  expect(tell.mock.calls).toEqual([[{ active: true, reasons: ['pipeline'], seq: 1 }]]);
  reasons.acknowledge(2);
  await clock.advance(149);
  expect(mayOpen).not.toHaveBeenCalled();
  reasons.acknowledge(1);
  await clock.advance(0);
  expect([mayOpen.mock.calls.length, clock.waiting]).toEqual([1, 0]);
});

test('a page that does not answer holds capture for 150 ms, and one that loads not at all', async () => {
  const { clock, mayOpen, start } = ambient();
  void start();
  await clock.advance(150);
  expect(mayOpen).toHaveBeenCalled();
  await ambient(true).start();
});

test('only the change between some reasons and none is told, and counted', async () => {
  const { tell, window, reasons, start } = ambient();
  window.isThere = false;
  await reasons.set('interview', true);
  window.isThere = true;
  await start();
  await reasons.set('interview', false);
  await reasons.set('pipeline', false);
  expect(tell.mock.calls).toEqual([[{ active: false, reasons: [], seq: 1 }]]);
});
