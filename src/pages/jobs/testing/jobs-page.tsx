import { screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach } from 'vitest';
import type { JobsPageState } from '#shared/jobs/page-state';
import { SEED_JOB_TARGETS } from '../../../../stand-ins/server/areas/jobs-seed';
import { FakeCore } from '../../frame/testing/fake-core';
import { signInOn } from '../../frame/testing/on-the-server';
import { openRoutedPage } from '../../frame/testing/open-page';
import { playServer } from '../../frame/testing/server';
import { JobsPage } from '../jobs-page';

export const jobIdAt = (company: string): string =>
  SEED_JOB_TARGETS.find((job) => job.company === company)?.id ?? '';

/** The seeded person in a wide window, on a server that offers the board without the schedule. */
export async function playJobsServer() {
  const server = await playServer();
  beforeEach(() => {
    new FakeCore();
    signInOn(server);
    server.areas.jobs.offer({ schedule: { visible: false } });
    window.innerWidth = 1200;
  });
  return Object.assign(server, {
    /** The bodies of the requests with this method, in order. */
    sent: (method: string) =>
      server.log.filter(({ request }) => request.startsWith(method)).map(({ body }) => body),
  });
}

export function openJobs(state?: JobsPageState) {
  const routes = [
    { path: '/jobs', element: <JobsPage /> },
    { path: '*', element: null },
  ];
  return openRoutedPage(routes, { pathname: '/jobs', state });
}

/** By its words: to work out the roles of a whole page takes this environment seconds. */
export async function press(label: string, inside: HTMLElement = document.body): Promise<void> {
  const options = { selector: 'button, button *, [role=tab], label *' };
  await userEvent.click(await within(inside).findByText(label, options));
}

export async function currentTab(): Promise<string | null> {
  return (await screen.findByText(/./, { selector: '[role=tab][aria-selected=true]' })).textContent;
}
