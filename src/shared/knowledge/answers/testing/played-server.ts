/*
 * Builds the options for a knowledge operation around a real Connection whose fetch follows a
 * script. Each request takes the next reply off the queue and leaves a record in `sent`, so that a
 * test can check afterwards what went out and in which order.
 */
import { Connection } from '#shared/api/connection';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { knowledgeOperationJournal } from '../journal';
import { INTERVIEW, id } from './records';

const BASE = 'https://a.example/api/v1';

export const streamOf = (...events: object[]): Response =>
  new Response(events.map((event) => `data: ${JSON.stringify(event)}\n\n`).join(''), {
    headers: { 'Content-Type': 'text/event-stream' },
  });

export const envelope = (data: unknown): Response => Response.json({ code: 0, data });
export const refusal = (status: number): Response => new Response(null, { status });

/** A server that says what a test has put into its mouth, however wrong; after that, nothing. */
export function playedServer(...replies: Response[]) {
  const clock = new FakeClock();
  const journal = knowledgeOperationJournal(new FakeStorage(), BASE, 'owner', INTERVIEW);
  const sent: { request: string; init: RequestInit; journaled: string[] }[] = [];
  const server = new Connection({
    base: BASE,
    clock,
    fetch(url, init) {
      const request = `${init.method} ${url.replace(`${BASE}/knowledge/interviews/${INTERVIEW}`, '')}`;
      // The journal is read at the moment of the request, which lets a test tell whether an
      // operation was written down before it was sent.
      sent.push({ request, init, journaled: journal.load() });
      // This empties the same array that is returned as `replies`, so a test can push further
      // replies while it runs.
      const reply = replies.shift();
      return reply ? Promise.resolve(reply) : new Promise(() => {});
    },
  });
  let made = 0;
  const options = {
    server,
    clock,
    journal,
    interviewId: INTERVIEW,
    isCurrent: () => true,
    // The first id is id(1), the same as OPERATION in the records, so the sound records fit the
    // first operation of a test as they are.
    newOperationId: () => id(++made),
  };
  return { options, clock, journal, sent, replies };
}
