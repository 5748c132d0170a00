import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, vi } from 'vitest';
import { october } from '#shared/schedule/testing/fake-round';
import { seedRounds } from '../../../../stand-ins/server/areas/schedule-seed';
import { FakeCore } from '../../frame/testing/fake-core';
import { signInOn } from '../../frame/testing/on-the-server';
import { playServer } from '../../frame/testing/server';

export const roundId = (label: string): string =>
  seedRounds(0).findLast(({ roundLabel }) => roundLabel === label)?.id ?? '';

/** The seeded person with their rounds, always at one noon: no midnight makes "明天" another day. */
export async function playScheduleServer() {
  beforeEach(() => void vi.setSystemTime(october('21 12:00')));
  afterEach(() => void vi.useRealTimers());
  const server = await playServer();
  beforeEach(() => {
    new FakeCore();
    signInOn(server);
  });
  return Object.assign(server, {
    /** The bodies of the requests that begin like this, in order. */
    sent: (start: string) =>
      server.log.filter(({ request }) => request.startsWith(start)).map(({ body }) => body),
  });
}

/** By its words, and the one on top: to work out the roles of a whole page takes seconds here. */
export async function press(label: string | RegExp): Promise<void> {
  const found = await screen.findAllByText(label, { selector: 'button, button *, label *, li *' });
  await userEvent.click(found.at(-1) ?? document.body);
}
