import type * as Fs from 'node:fs';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { InflightQa } from '#shared/questions/qa-save';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { raw } from '../../../stand-ins/server/replies';
import { EndKeeper } from './end-keeper';
import { INTERVIEWS } from './interview-ends';
import { interviewOnServer } from './testing/on-the-server';

/** So many reads of waiting answers fail, as they do on Windows while a backup has the file open. */
const backup = vi.hoisted(() => ({ readsToRefuse: 0 }));
vi.mock('node:fs', async (load) => {
  const fs = await load<typeof Fs>();
  const readFileSync = ((path, options) => {
    const isHeld = String(path).includes('unsent-rounds') && backup.readsToRefuse-- > 0;
    if (isHeld) throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' });
    return fs.readFileSync(path, options);
  }) as typeof Fs.readFileSync;
  return { ...fs, readFileSync };
});

const SAVE = 'POST /interviews/{id}/qa';
const ROUNDS = [2, 1].map(
  (roundNum): InflightQa => ({ roundNum, question: '问', answer: '答', sourceType: 'voice' }),
);

/** An interview that ends with two answers that only the disk has. */
async function endedUnsaved(kind = INTERVIEWS) {
  vi.spyOn(console, 'error').mockReturnValue();
  const { server, connect, token, id, ownerId } = await interviewOnServer();
  const root = mkdtempSync(join(tmpdir(), 'quorvel-rounds-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const clock = new FakeClock();
  const start = () => new EndKeeper({ kind, root, apiBase: server.url, server: connect, clock });
  const whose = { interviewId: id, ownerId };
  start().keepAnswers(whose, ROUNDS);
  const ends = start();
  const keepAgain = () => ends.keepAnswers(whose, ROUNDS);
  ends.noteLogin(ownerId, token);
  const files = () =>
    readdirSync(join(root, 'unsent-rounds'), { recursive: true, encoding: 'utf8' }).filter((path) =>
      path.endsWith('.json'),
    );
  return {
    ends,
    clock,
    server,
    files,
    keepAgain,
    rewrite: (text: string) => writeFileSync(join(root, 'unsent-rounds', files()[0] ?? ''), text),
    loseDisk() {
      rmSync(root, { recursive: true });
      writeFileSync(root, '');
      keepAgain();
    },
    end: () => ends.commit(whose, 60),
    nextTry: async () => {
      await ends.settled();
      await clock.advance(5000);
      await ends.settled();
    },
    /** Answers go out together, in any order. */
    sent: () =>
      server.log
        .filter(({ request }) => /(qa|end|profile)$/.test(request))
        .map(({ request, status }) => `${request.split('/').at(-1)} ${status}`),
  };
}

test.each([null, 500, 504, 405, 501, 404])(
  'an answer that doesn’t get through (%s) holds up neither another nor the end, and goes out again',
  async (status) => {
    const { ends, server, files, end, nextTry, sent } = await endedUnsaved();
    const failure = server.steer.next(SAVE);
    if (status === 405 || status === 501) failure.answer(raw('text/html', '<html>', { status }));
    else if (status === 404) failure.answer(raw('text/plain', '404 page not found', { status }));
    else if (status) failure.refuse(status);
    else failure.cut();
    end();
    await ends.settled();
    expect(sent().sort()).toEqual(['end 200', 'qa 200', `qa ${status}`]);
    await nextTry();
    expect([sent().slice(3), files()]).toEqual([['qa 200'], []]);
  },
);

test('what several ends have left goes out once at a time', async () => {
  const { ends, server, end, nextTry, sent } = await endedUnsaved();
  server.steer.always(SAVE).refuse(500);
  for (let times = 0; times < 3; times++) {
    end();
    await ends.settled();
  }
  const before = sent().length;
  await nextTry();
  expect(sent().slice(before)).toEqual(['qa 500', 'qa 500']);
});

test('an end waits three seconds at most for answers that get no reply', async () => {
  const { server, end, clock, sent } = await endedUnsaved();
  server.steer.always(SAVE).staySilent();
  end();
  await vi.waitFor(() => expect(sent()).toEqual(['qa null', 'qa null']));
  await clock.advance(3000);
  await vi.waitFor(() => expect(sent()).toContain('end 200'));
});

test('what the server will never take, and a damaged file, hold up no end', async () => {
  const refused = await endedUnsaved();
  refused.server.steer.next(SAVE).refuse(400);
  refused.end();
  await refused.ends.settled();
  expect([refused.sent().sort(), refused.files()]).toEqual([['end 200', 'qa 200', 'qa 400'], []]);

  const damaged = await endedUnsaved();
  damaged.rewrite('{"v":1');
  damaged.end();
  await damaged.ends.settled();
  expect([damaged.sent(), damaged.files()]).toEqual([['end 200'], []]);
});

test('an answer that an older release has left without a newer member is sent like any other', async () => {
  const { ends, files, rewrite, end, sent } = await endedUnsaved();
  rewrite('{"v":1,"rounds":[{"roundNum":1,"question":"问","answer":"答"}]}');
  end();
  await ends.settled();
  expect([sent(), files()]).toEqual([['qa 200', 'end 200'], []]);
});

test('without a disk, an answer that doesn’t get through goes out again', async () => {
  const { ends, server, loseDisk, end, nextTry, sent } = await endedUnsaved();
  loseDisk();
  server.steer.next(SAVE).refuse(500);
  end();
  await ends.settled();
  await nextTry();
  expect(sent().sort()).toEqual(['end 200', 'qa 200', 'qa 200', 'qa 500']);
});

test.each([
  ['a moment', 3, INTERVIEWS, ['qa 200', 'qa 200', 'end 200']],
  ['longer', 4, INTERVIEWS, ['end 200']],
  [
    'longer, where none is taken after the end,',
    4,
    { ...INTERVIEWS, waitWhileStuckMs: 45_000, keepTryingMs: 8000 },
    ['qa 200', 'qa 200', 'end 200'],
  ],
])('answers whose file is held for %s reach the server', async (_, reads, kind, atOnce) => {
  const onWindows = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  onTestFinished(() => onWindows.mockRestore());
  const { ends, clock, files, end, nextTry, sent } = await endedUnsaved(kind);
  backup.readsToRefuse = reads;
  end();
  await clock.advance(1000);
  await ends.settled();
  expect(sent()).toEqual(atOnce);
  await nextTry();
  expect([sent().sort(), files()]).toEqual([['end 200', 'qa 200', 'qa 200'], []]);
});

test('answers that this run has written reach the server however long their file is held', async () => {
  const { ends, keepAgain, end, sent } = await endedUnsaved();
  keepAgain();
  backup.readsToRefuse = 99;
  end();
  await ends.settled();
  backup.readsToRefuse = 0;
  expect(sent().sort()).toEqual(['end 200', 'qa 200', 'qa 200']);
});
