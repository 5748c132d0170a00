/*
 * Drives the creation client with the real journal over a fake storage, while `world` plays server
 * and core. `client()` and `journal()` build a new object on each call, so only the storage
 * carries anything from one to the next, as between launches. The stubs look into `world` when
 * they are called, so a test can change the answers between two steps. Results are read from the
 * journal and from `ended`.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { InterviewCreateRequest } from '#shared/api/interview';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { InterviewCreationClient } from '#shared/interview/creation';
import { interviewCreationJournal } from '#shared/interview/creation-journal';

const INTERVIEW = 'a4c1d0f2-7b3e-4f68-9d15-c20e8b6a7f94';
const OTHER_INTERVIEW = 'd7e2b9a0-1c54-4b86-8f3d-05a9c6e1b278';
const KEY = '3f9e1c58-62ad-4e07-b4d1-98c0a7f5e236';
/**
 * Spells out the journal's own entry name, with the server address percent-encoded, so that tests
 * can plant damaged text there. It has to follow the journal's format.
 */
const PENDING_ENTRY = 'interview-create:v1:http%3A%2F%2Fserver%2Fapi%2Fv1:u1';
/**
 * Only the last twelve digits vary; the version digit 4 and the variant digit 8 stay those of a
 * random UUID.
 */
const keyOf = (index: number): string =>
  `00000000-0000-4000-8000-${String(index).padStart(12, '0')}`;

let storage: FakeStorage;
let ended: string[];
/** What server and core answer; a test puts its own in place. */
let world: {
  post: () => Promise<unknown>;
  receipt: (requestKey: string) => object;
  core: { active: boolean; starting: boolean; interviewId: string | null };
  blocks: boolean;
  isCurrent: boolean;
};

const created = (requestKey: string, status = 'IN_PROGRESS'): object => ({
  protocolVersion: 1,
  requestKey,
  state: 'CREATED',
  interview: { id: INTERVIEW, status },
});

beforeEach(() => {
  storage = new FakeStorage();
  ended = [];
  world = {
    post: async () => ({ id: INTERVIEW }),
    receipt: created,
    core: { active: false, starting: false, interviewId: null },
    blocks: true,
    isCurrent: true,
  };
});

const journal = () => interviewCreationJournal(storage, 'http://server/api/v1', 'u1');

const client = (): InterviewCreationClient =>
  new InterviewCreationClient({
    journal: journal(),
    isCurrent: () => world.isCurrent,
    newRequestKey: () => KEY,
    post: () => world.post(),
    receipt: async (requestKey) => world.receipt(requestKey),
    // Closing answers with the same receipt as asking, so one `world.receipt` sets both.
    close: async (requestKey) => world.receipt(requestKey),
    end: async (interviewId) => ended.push(interviewId),
    coreInterview: async () => world.core,
    blockLaunch: async () => world.blocks,
  });

const form = {} as InterviewCreateRequest;

describe('creating', () => {
  test('a rejected creation is closed at once, and says whether that worked', async () => {
    const rejection = { status: 400 };
    // The client marks the rejection object itself, so each call gets a fresh copy. With a shared
    // one, the second rejection would already carry `creationClosed`.
    world.post = () => Promise.reject({ ...rejection });
    world.receipt = (requestKey) => ({
      ...created(requestKey),
      state: 'CANCELED',
      interview: null,
    });

    await expect(client().create(form)).rejects.toEqual({ ...rejection, creationClosed: true });
    expect(journal().read()).toBeNull();

    // NOT_FOUND does not count as closed: the rejection comes back unmarked and the key stays
    // pending.
    world.receipt = (requestKey) => ({
      ...created(requestKey),
      state: 'NOT_FOUND',
      interview: null,
    });
    await expect(client().create(form)).rejects.toEqual(rejection);
    expect(journal().read()).toEqual({ requestKey: KEY, interviewId: null });
  });

  test('a second creation waits until the first is settled', async () => {
    // An error without a 4xx status leaves open whether the server made an interview, so the key
    // is kept, and the next `create` fails at `begin` before anything is posted.
    world.post = () => Promise.reject(new Error('connection lost'));
    await expect(client().create(form)).rejects.toThrow('connection lost');

    await expect(client().create(form)).rejects.toThrow('INTERVIEW_CREATE_PENDING');
  });
});

describe('starting', () => {
  const running = { active: true, starting: false, interviewId: INTERVIEW };

  // Only `true` clears the journal and only `false` allows the cleanup. After either error the
  // record stays and the interview may not be ended, because the core could be running it.
  test.each([
    { core: 'runs it all the same', state: running, outcome: true },
    {
      core: 'runs nothing',
      state: { ...running, active: false, interviewId: null },
      outcome: false,
    },
    { core: 'runs another', state: { ...running, interviewId: OTHER_INTERVIEW }, outcome: false },
    {
      core: 'is still at it',
      state: { ...running, starting: true },
      outcome: 'INTERVIEW_START_UNKNOWN',
    },
    {
      core: 'contradicts itself',
      state: { ...running, active: false },
      outcome: 'INTERVIEW_CREATION_INVALID',
    },
  ])('a start whose answer is lost, while the core $core: $outcome', async ({ state, outcome }) => {
    const launch = client();
    // `start` needs the key that `create` bound to this interview. The same client is asked about
    // the cleanup afterwards, since the attempted start is remembered in the object and not in the
    // storage.
    await launch.create(form);
    world.core = state;

    const started = await launch
      .start({ id: INTERVIEW }, () => Promise.reject(new Error('lost')))
      .catch((error: Error) => error.message);

    expect(started).toBe(outcome);
    expect(journal().read() === null).toBe(outcome === true);
    expect(await launch.canCleanup(INTERVIEW)).toBe(outcome === false);
  });
});

describe('settling what an earlier launch left', () => {
  test.each([
    { left: 'an interview that goes on', status: 'IN_PROGRESS', ends: [INTERVIEW] },
    { left: 'one that is over', status: 'COMPLETED', ends: [] },
  ])('$left', async ({ status, ends }) => {
    // The record has no interview id yet, as if the launch was cut off before the server's answer.
    // The id to end comes from the receipt.
    journal().begin(KEY);
    world.receipt = (requestKey) => created(requestKey, status);

    await client().settle();

    expect(ended).toEqual(ends);
    expect(journal().read()).toBeNull();
  });

  test('a server that can’t say puts the key aside, and a later launch closes it', async () => {
    journal().begin(KEY);
    // Without protocol version and key the receipt is refused, which makes `settle` park the key
    // instead of failing the launch.
    world.receipt = () => ({ state: 'CREATED' });
    await client().settle();
    expect([journal().read(), journal().parked()]).toEqual([null, [KEY]]);

    world.receipt = created;
    await client().drainParked();

    expect([ended, journal().parked()]).toEqual([[INTERVIEW], []]);
    // Unparking the last key removes the entry altogether and leaves no empty list behind.
    expect(storage.length).toBe(0);
  });

  // The first text is valid JSON with a usable key, so that key is parked. The second lacks its
  // closing brace and yields no key; the record is just removed.
  test.each([
    { damage: 'a lost id', text: `{"requestKey":"${KEY}","interviewId":7}`, parked: [KEY] },
    { damage: 'half a record', text: `{"requestKey":"${KEY}"`, parked: [] },
  ])('a record with $damage never stands in the way', async ({ text, parked }) => {
    storage.setItem(PENDING_ENTRY, text);

    await client().settle();

    expect([journal().read(), journal().parked()]).toEqual([null, parked]);
  });

  test.each(['before', 'while'])('nothing is touched when the user changes %s it', async (when) => {
    journal().begin(KEY);
    world.isCurrent = when === 'while';
    // For "while", the user changes as the close is answered. The check after that answer throws
    // before the id is bound or the interview ended, so the record keeps its null id.
    world.receipt = (requestKey) => {
      world.isCurrent = false;
      return created(requestKey);
    };

    await expect(client().settle()).rejects.toThrow('INTERVIEW_SCOPE_CHANGED');
    expect([ended, journal().read()]).toEqual([[], { requestKey: KEY, interviewId: null }]);
  });

  test('of more than twenty keys the oldest are given up', () => {
    // Keys 0 to 20 make 21, so key 0 drops out. Parking key 5 again moves it to the end without
    // adding one: 20 remain, from key 1 to key 5.
    for (let index = 0; index < 21; index++) journal().park(keyOf(index));
    journal().park(keyOf(5));

    const parked = journal().parked();
    expect([parked.length, parked[0], parked.at(-1)]).toEqual([20, keyOf(1), keyOf(5)]);
  });
});

test('looking into a cut-off creation finds it running, and repairing gives it its id back', async () => {
  storage.setItem(PENDING_ENTRY, `{"requestKey":"${KEY}","interviewId":7}`);
  await client().repair();
  expect(journal().read()).toEqual({ requestKey: KEY, interviewId: INTERVIEW });

  // Finding the interview running clears the record, which is why the second look gives null.
  world.core = { active: true, starting: false, interviewId: INTERVIEW };
  expect(await client().inspect()).toEqual({ state: 'RUNNING' });
  expect(await client().inspect()).toBeNull();
});
