/*
 * Plays a browser with an event emitter to check which page each call of open receives, and that a
 * page arriving while no call waits is closed.
 */
import { EventEmitter } from 'node:events';
import { expect, test } from 'vitest';
import type { Session } from './connection';
import { Targets } from './targets';

/** A browser in which each page arrives before the reply to whoever asked for it. */
function playBrowser() {
  const events = new EventEmitter();
  const told: string[] = [];
  const arrive = (targetId: string) =>
    events.emit('Target.attachedToTarget', { sessionId: targetId, targetInfo: { targetId } });
  // One object serves as the browser and as the session of each page, so `told` gathers the
  // commands to both in order.
  const session = {
    on: (name: string, listener: (params: unknown) => void) => events.on(name, listener),
    tell: (method: string, params: { targetId?: string } = {}) =>
      told.push([method, params.targetId].join(' ')),
    async send(method: string) {
      if (method === 'Target.createTarget') arrive('created');
      return { browserContextId: 'area', targetId: 'created' };
    },
    connection: { session: () => session },
  };
  return { browser: session as unknown as Session, arrive, told };
}

test('each page goes to whoever opened it, and one that nobody opened here is closed', async () => {
  const { browser, arrive, told } = playBrowser();
  const targets = new Targets(browser, async () => void arrive('window'));
  const open = (partition: string) =>
    targets.open({ partition, prepare: () => {}, closed: () => {} }).then(({ id }) => id);

  // An empty partition takes the app window, "task" goes through Target.createTarget. All three
  // are awaited, so nobody is waiting when "by hand" arrives.
  const opened = [await open(''), await open('task'), await open('')];
  arrive('by hand');

  expect(opened).toEqual(['window', 'created', 'window']);
  expect(told.filter((command) => command.startsWith('Target.close'))).toEqual([
    'Target.closeTarget by hand',
  ]);
});
