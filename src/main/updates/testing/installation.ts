import { vi } from 'vitest';
import { Signal } from '#shared/base/signal';
import type { AutoUpdatePrefs } from '#shared/prefs/prefs';
import { FakeClock } from '#shared/time/testing/fake-clock';
import type { MacClient, MacClientListener } from '../mac-client';
import { MacUpdates } from '../mac-updates';
import { UpdateRecord } from '../update-record';
import type { UpdateContext, UpdateWay } from '../update-way';
import { Updater } from '../updater';

/** A copy that runs 4.8.16. `told` gives what the pages have heard since it was last asked. */
export function installation(
  way: (context: UpdateContext) => UpdateWay,
  stored: Partial<AutoUpdatePrefs> = {},
) {
  const clock = new FakeClock();
  const events: string[] = [];
  const tracked: string[] = [];
  const prefs: AutoUpdatePrefs = {
    policy: 'auto',
    lastDeferAt: null,
    lastSeenVersion: null,
    skippedVersion: null,
    lastInstalledVersion: null,
    ...stored,
  };
  const record = new UpdateRecord((name, ..._payload) => events.push(name.replace('update:', '')));
  const context = {
    runningVersion: '4.8.16',
    clock,
    record,
    track: (name: string, props = {}) =>
      void tracked.push([name, ...Object.values(props)].join(' ')),
    reportFailure: vi.fn(),
    notesOf: () => '- shipped notes',
    offerInTray: vi.fn(),
  };
  const updater = new Updater(context, way(context), {
    get: () => prefs,
    change: (patch) => Object.assign(prefs, patch),
  });
  return { ...context, updater, prefs, tracked, told: () => events.splice(0) };
}

export async function startMac(
  loadClient: (listener: MacClientListener) => Promise<MacClient>,
  stored?: Partial<AutoUpdatePrefs>,
) {
  const occupation = new Signal<boolean>('[test]');
  let isOccupied = false;
  const prepareRestart = vi.fn(async () => true);
  const mac = installation(
    (context) =>
      new MacUpdates(context, {
        home: '/Users/someone',
        loadClient,
        isUserOccupied: () => isOccupied,
        onOccupationChange: (listener) => occupation.on(listener),
        backUpStorage() {},
        prepareRestart,
      }),
    stored,
  );
  await mac.updater.start();
  const occupy = (occupied: boolean): void => {
    isOccupied = occupied;
    occupation.raise(occupied);
  };
  return { ...mac, prepareRestart, occupy };
}
