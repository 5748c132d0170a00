import { expect, test } from 'vitest';
import { INTERVIEW, type SpokenLine } from '../stand-ins/capture/interview';
import { INTERVIEW_FILES } from '../stand-ins/capture/recording';
import { askCore } from './ask-core';
import { startInterview } from './in-interview';
import { startQuorvel } from './quorvel';
import { followTranscript, linesOf } from './transcript';

/** A cut is noticed by the socket's close, or by a frame that comes a moment before that. */
const areTwoCuts = ({ abnormal = 0, sendFailed = 0 }) => abnormal + sendFailed === 2;

test('both sides become text, whole through cut sockets, and are reported once', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const { main, floating, id } = await startInterview(quorvel);
  const heard = await followTranscript(floating);
  await quorvel.shell.ask('steerSound', 'play', INTERVIEW_FILES);

  for (const words of ['如果订单量', '那怎么保证']) {
    await quorvel.until(words, async () => heard.partial.startsWith(words));
    quorvel.server.areas.recognition.cut('interviewer');
  }
  await quorvel.until('the last words', async () => heard.me.at(-1)?.endsWith('小团队。'));
  expect(heard.interviewer).toEqual(linesOf('interviewer'));
  expect(heard.me).toEqual(linesOf('candidate'));

  await askCore(main, 'interview:end');
  const reports = () => quorvel.server.log.filter(({ request }) => request === 'POST /stt/report');
  await quorvel.until('the report', async () => reports()[0]?.status === 200);
  expect(reports().map((report) => report.body)).toMatchObject([
    {
      interviewId: id,
      usage: [
        {
          channel: 'interviewer',
          tasks: 3,
          reconnects: 2,
          closes: expect.toSatisfy(areTwoCuts),
          gapSeconds: 0,
        },
        { channel: 'me', tasks: 1, reconnects: 0 },
      ],
      latency: { reconnect: 2, provider: 'stream-a' },
    },
  ]);
});

test('no word is lost to a pause that a slow server takes for longer, nor to a line that dies', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const { floating } = await startInterview(quorvel);
  const heard = await followTranscript(floating);
  const { shortcuts } = await askCore(floating, 'prefs:read');
  const pressPause = () => quorvel.shell.ask('pressShortcut', shortcuts.togglePause);
  const [first, second] = [INTERVIEW[2], INTERVIEW[4]] as [SpokenLine, SpokenLine];
  const say = (only: SpokenLine) =>
    quorvel.shell.ask('steerSound', 'play', { ...INTERVIEW_FILES, only });

  await pressPause();
  await quorvel.until('the pause told', async () =>
    quorvel.server.log.some(({ body }) => Object(body).paused === true),
  );
  // One that is taken back sooner leaves the lines as they are.
  await floating.waitForTimeout(1100);
  quorvel.server.steer.always('PUT /interviews/{id}/heartbeat').after(4000).work();
  await pressPause();
  await floating.getByRole('button', { name: /^继续/ }).waitFor({ state: 'hidden' });
  await say(first);
  await quorvel.until('the first question', async () => heard.interviewer.length > 0);

  await say(second);
  await quorvel.until('the second one', async () => heard.partial.startsWith('那怎么'));
  quorvel.server.areas.recognition.killLine('interviewer');
  await quorvel.until('its end', async () => heard.interviewer.length > 1);
  expect(heard.interviewer).toEqual([first.text, second.text]);
});
