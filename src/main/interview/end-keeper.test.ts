import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sleep } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { raw } from '../../../stand-ins/server/replies';
import { systemClock } from '../time/system-clock';
import { EndKeeper } from './end-keeper';
import { INTERVIEWS } from './interview-ends';
import { nativeEndNamespace } from './native-end-journal';
import { interviewOnServer } from './testing/on-the-server';

const END = 'PUT /interviews/{id}/end';
const SCOPE = 'GET /knowledge/interviews/{id}/recovery-scope';
const OTHER = '99999999-9999-4999-8999-999999999999';
/**
 * What `resolve` gives when nothing is left on disk or in memory and no notice waits.
 */
const SETTLED = { notice: null, pending: 0, invalid: false, volatile: 0 };

async function boundInterview() {
  const interview = await interviewOnServer();
  const { server, connect, token, id, ownerId } = interview;
  const root = mkdtempSync(join(tmpdir(), 'quorvel-ends-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const clock = new FakeClock();
  // A new keeper over the same folder, like the next launch: it finds what is on disk, but has no
  // token, no notice and no ends in memory.
  const restart = (ready = async () => {}) =>
    new EndKeeper({ kind: INTERVIEWS, root, apiBase: server.url, server: connect, clock, ready });
  const ends = restart();
  const whose = await ends.bindOwner(token, id, ownerId);
  const folder = join(root, 'native-end-intents', nativeEndNamespace(server.url, ownerId));
  return {
    ...interview,
    ends,
    whose,
    clock,
    restart,
    folder,
    files: () => readdirSync(folder),
    // Attempts whose connection was cut are in the log, too, so this counts tries and not
    // successes.
    sent: () =>
      server.log.filter(({ request }) => request.endsWith('/end')).map(({ body }) => body),
  };
}

type Bound = Awaited<ReturnType<typeof boundInterview>>;

test('an end is on disk before it is sent, and until the server has it; its notice is given once', async () => {
  const { ends, whose, token, id, ownerId, files, sent } = await boundInterview();
  expect(ends.commit(whose, 12.9, { notify: true }).durable).toBe(true);
  expect(files()).toEqual([`${id}.end`]);
  await ends.settled();
  // The file goes only after the server has confirmed the end. 12.9 seconds are rounded down to
  // 12.
  expect([files(), sent()]).toEqual([[], [{ nativeDurationSeconds: 12 }]]);

  expect(await ends.resolve(token, ownerId)).toEqual({ ...SETTLED, notice: id });
  expect(await ends.resolve(token, ownerId)).toEqual(SETTLED);
});

test('without a server it is tried four times, and then by the next run', async () => {
  const { server, ends, whose, token, ownerId, clock, restart, sent } = await boundInterview();
  for (let attempt = 0; attempt < 4; attempt++) server.steer.next(END).cut();
  ends.commit(whose, 60);
  const tries: number[] = [];
  // Steps to 1 ms before each retry and then onto it: 5 s, 30 s and 120 s, each counted from the
  // attempt before. The hour at the end shows that no fifth attempt follows.
  for (const waitMs of [0, 4999, 1, 29_999, 1, 119_999, 1, 3_600_000]) {
    await clock.advance(waitMs);
    await ends.settled();
    tries.push(sent().length);
  }
  expect(tries).toEqual([1, 1, 2, 2, 3, 3, 4, 4]);

  // The new keeper knows of the end only from the file.
  expect(await restart().resolve(token, ownerId)).toEqual(SETTLED);
  expect(sent().slice(4)).toEqual([{ nativeDurationSeconds: 60 }]);
});

const refusal =
  (status: number) =>
  ({ server }: Bound) =>
    server.steer.next(END).refuse(status);
/**
 * Unchanged, this answer confirms the end: right id, right owner, and a status other than
 * `IN_PROGRESS`. Each case changes one field. The two long records show that the limit counts
 * characters: 60,000 Chinese ones pass although they take 180,000 bytes, while 65,536 Latin ones
 * are too many.
 */
const record =
  (change: object) =>
  ({ server, id, ownerId }: Bound) =>
    server.steer.next(END).answer({ id, userId: ownerId, status: 'COMPLETED', ...change });
const text = (status: number, content: string) => raw('text/plain', content, { status });
/**
 * The end and the record are both refused with 404. The message alone decides whether the
 * interview counts as deleted.
 */
const missing = (message: string) => (bound: Bound) => {
  refusal(404)(bound);
  bound.server.steer.next('GET /interviews/{id}').refuse(404, { message });
};

test.each<[string, string, (bound: Bound) => void]>([
  ['a takeover', 'forgotten', ({ server }) => server.areas.liveInterviews.takeOver('web')],
  ['a deleted interview', 'forgotten', missing('面试记录不存在')],
  ['a long record in Chinese', 'forgotten', record({ jdContent: '岗'.repeat(60_000) })],
  ['a 404 of somebody else', 'kept', missing('Not Found')],
  ['an expired login', 'kept', refusal(401)],
  ['another conflict', 'retried', refusal(409)],
  [
    'a router that finds no server',
    'retried',
    ({ server }) => server.steer.always('*').answer(text(404, 'default backend - 404')),
  ],
  ['a record that still runs', 'retried', record({ status: 'IN_PROGRESS' })],
  ["another user's record", 'retried', record({ userId: OTHER })],
  ['an oversized record', 'retried', record({ jdContent: 'x'.repeat(65_536) })],
])('an end that meets %s is %s', async (_what, expected, arrange) => {
  const bound = await boundInterview();
  const { ends, whose, files, clock } = bound;
  arrange(bound);
  ends.commit(whose, 60);
  await ends.settled();
  // A transient failure leaves a timer on the clock for the next try. A rejected end leaves just
  // its file, until another login.
  const open = clock.waiting > 0 ? 'retried' : 'kept';
  expect(files().length > 0 ? open : 'forgotten').toBe(expected);
});

test('a resolution that meets a send joins it', async () => {
  const { server, ends, whose, token, ownerId, sent } = await boundInterview();
  // The delay keeps the first send under way while `resolve` is still asking whose token it has. A
  // second request would show up in `sent`.
  server.steer.next(END).after(200).work();
  ends.commit(whose, -3);
  expect(await ends.resolve(token, ownerId)).toEqual(SETTLED);
  // A negative duration becomes 0.
  expect(sent()).toEqual([{ nativeDurationSeconds: 0 }]);
});

test('an end that has to wait is on disk meanwhile, and a resolution waits with it', async () => {
  const { restart, whose, token, ownerId, files, sent } = await boundInterview();
  const seenMeanwhile: number[] = [];
  const ends = restart(async () => {
    // On the real clock, since nobody advances the fake one here.
    await sleep(systemClock, 200);
    seenMeanwhile.push(files().length, sent().length);
  });
  // This keeper hasn't bound the interview itself, so it has to be told the token. A send that
  // finds none ends as `rejected`.
  ends.noteLogin(ownerId, token);
  ends.commit(whose, 60);
  expect(await ends.resolve(token, ownerId)).toEqual(SETTLED);
  // During the wait there was one file and no request. That the pair appears once shows that
  // `resolve` joined the waiting send and didn't start its own.
  expect([seenMeanwhile, sent()]).toEqual([[1, 0], [{ nativeDurationSeconds: 60 }]]);
});

test('memory holds an end that a damaged journal cannot take', async () => {
  const { server, ends, whose, token, ownerId, folder } = await boundInterview();
  await ends.resolve(token, ownerId);
  writeFileSync(join(folder, 'stray'), '');
  // `record` puts the end into memory before it tries the journal, so `false` means only that the
  // disk lacks it.
  expect(ends.record(whose, 60)).toBe(false);

  server.steer.next(END).cut();
  // An unreadable journal gives no list, so `pending` stays 0 and the end that the cut line left
  // behind counts as `volatile`. The next resolution delivers it from memory, but the journal
  // stays invalid until the stray file is put aside.
  expect(await ends.resolve(token, ownerId)).toEqual({ ...SETTLED, invalid: true, volatile: 1 });
  expect(await ends.resolve(token, ownerId)).toEqual({ ...SETTLED, invalid: true });
  expect(ends.quarantineInvalid(ownerId)).toEqual(['stray']);
  expect(await ends.resolve(token, ownerId)).toEqual(SETTLED);
});

test("nothing is sent with another user's token, and the notice waits for its owner", async () => {
  const { server, restart, whose, token, id, ownerId, sent } = await boundInterview();
  const ends = restart();
  // This keeper has no token yet, so nothing goes out, and no retry is planned either.
  ends.commit(whose, 60, { notify: true });
  const stranger = server.steer.signIn('13900000000', 'b'.repeat(64));
  // Thrown as soon as the profile names another user, before the notice is taken out of memory.
  // That is why the owner still gets it below.
  await expect(ends.resolve(stranger.token, ownerId)).rejects.toThrow('NATIVE_END_SCOPE_INVALID');
  expect(sent()).toEqual([]);
  expect(await ends.resolve(token, ownerId)).toEqual({ ...SETTLED, notice: id });
});

test('an interview is bound only to the owner that the server names for it', async () => {
  const { server, ends, token, id, ownerId } = await boundInterview();
  const invalid = (binding: Promise<unknown>) =>
    expect(binding).rejects.toThrow('NATIVE_END_SCOPE_INVALID');
  // An empty token is refused before the server is asked.
  await invalid(ends.bindOwner('', id));
  await invalid(ends.bindOwner(token, OTHER));
  await invalid(ends.bindOwner(token, id, OTHER));
  // The owner is right, but the scope is about another interview, so its owner isn't used.
  server.steer.next(SCOPE).answer({ protocolVersion: 1, interviewId: OTHER, ownerId });
  await invalid(ends.bindOwner(token, id));
  server.steer.next(SCOPE).cut();
  await expect(ends.bindOwner(token, id)).rejects.toThrow('NATIVE_END_SCOPE_UNAVAILABLE');
});

const INVALID = 'NATIVE_END_SCOPE_INVALID';
const bind = ({ ends, token, id }: Bound) => ends.bindOwner(token, id);

// Each name completes the title below. `asked` counts the requests of the binding: 1 if the answer
// about the scope settles it, 2 if the interview's record is asked for as well.
test.each<[string, string, asked: number, (bound: Bound) => Promise<unknown>]>([
  ['a plain interview is bound by its record', 'bound', 2, bind],
  [
    'or isn’t there at all, so is one',
    'bound',
    2,
    (bound) => {
      // 501 is among the statuses from 500 up, which lead on to the record, and its plain text
      // does no harm.
      bound.server.steer.next(SCOPE).answer(text(501, 'Not Implemented'));
      return bind(bound);
    },
  ],
  [
    'one with knowledge isn’t',
    INVALID,
    1,
    ({ ends, token, id, ownerId }) => ends.bindOwner(token, id, ownerId),
  ],
  [
    'a stranger’s login isn’t',
    INVALID,
    2,
    (bound) =>
      bind({ ...bound, token: bound.server.steer.signIn('13900000000', 'b'.repeat(64)).token }),
  ],
  [
    'the record of another interview counts for nothing',
    INVALID,
    2,
    (bound) => {
      // The user is the right one, but the id isn't, so no owner is taken from it.
      bound.server.steer.next('GET /interviews/{id}').answer({ id: OTHER, userId: bound.ownerId });
      return bind(bound);
    },
  ],
  [
    'a refusal stays one',
    INVALID,
    1,
    (bound) => {
      // Below 500 the service has given its verdict, and the record isn't asked for.
      bound.server.steer.next(SCOPE).refuse(403);
      return bind(bound);
    },
  ],
  [
    'a dead line isn’t asked again',
    'NATIVE_END_SCOPE_UNAVAILABLE',
    1,
    (bound) => {
      // Without any reply `bindOwner` throws at once, so the record isn't reached.
      bound.server.steer.next(SCOPE).cut();
      return bind(bound);
    },
  ],
])('while the service for knowledge is down, %s', async (_what, expected, asked, binding) => {
  const bound = await boundInterview();
  const { server } = bound;
  // Holds for the whole test, but an answer that a case sets with `next` goes first.
  server.steer.always(SCOPE).refuse(500);
  // Taken after the setup, whose own requests would otherwise count.
  const before = server.log.length;
  const outcome = await binding(bound).then(
    () => 'bound',
    (error: Error) => error.message,
  );
  expect([outcome, server.log.length - before]).toEqual([expected, asked]);
});
