import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { QaSavePayload } from '#shared/questions/qa-save';
import { INTERVIEW } from '../stand-ins/capture/interview';
import { INTERVIEW_FILES } from '../stand-ins/capture/recording';
import { answerTo } from '../stand-ins/server/areas/answers-model';
import { NOTES_BASE } from '../stand-ins/server/areas/knowledge/seed';
import { eventStream, frame } from '../stand-ins/server/replies';
import { LOGIN } from '../stand-ins/server/seed';
import { askCore } from './ask-core';
import { endInterview, startInterview } from './in-interview';
import { startQuorvel } from './quorvel';

const SAVE = 'POST /interviews/{id}/qa';
const ANSWER = 'POST /ai/generate-answer';
const GENERATE = 'POST /knowledge/interviews/{id}/generations';

const shows = (floating: Page, text: string) => floating.getByText(text).first().waitFor();

test('each question of the recorded interview is answered, and saved once and in order despite a failing server', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const { server } = quorvel;
  // Replies are used up in this order, one for each save: round 1 is stored, round 2 is refused
  // twice, and its third try gets the server's ordinary reply.
  server.steer.next(SAVE).work();
  server.steer.next(SAVE).refuse(503);
  server.steer.next(SAVE).refuse(503);
  // A question that is taken from a partial is rightly asked again when the provider lags behind.
  server.areas.recognition.tune({ turn: { earlySilenceMs: 5000 } });
  const { id, floating } = await startInterview(quorvel, { sound: 'the recorded interview' });
  // Saves and the end share one list, so that it also shows their order: a save of round 2 that
  // was refused reads '2: 503'.
  const saving = () =>
    server.log
      .filter(({ request }) => /\/(qa|end)$/.test(request))
      .map(({ request, body, status }) =>
        request.endsWith('/qa') ? `${(body as QaSavePayload).roundNumber}: ${status}` : 'end',
      );

  const asked = () => server.log.filter(({ request }) => request === ANSWER);
  await quorvel.until('the second question', async () => asked().length > 1);
  await shows(floating, '这两点都和这个岗位很契合。');
  // Compared as a list, not as a set, so a question that was asked twice would fail here.
  expect(asked().map(({ headers }) => headers['x-qv-round'])).toEqual(['1', '2', '3', '4']);
  const saves = ['1: 200', '2: 503', '2: 503', '2: 200', '3: 200', '4: 200'];
  await expect.poll(saving).toEqual(saves);

  await endInterview(quorvel, floating);
  await quorvel.until('the end', async () => saving().includes('end'));
  expect(saving()).toEqual([...saves, 'end']);

  const spoken = INTERVIEW.filter(({ speaker }) => speaker === 'interviewer');
  // The last nine characters of what was said are enough for the question, whose earlier words may
  // be heard differently. The answer has to match in full.
  expect(server.areas.answers.rounds(id)).toMatchObject(
    spoken.map(({ text }) => ({
      questionText: expect.stringContaining(text.slice(-9)),
      aiAnswer: answerTo(text),
    })),
  );
});

test('a question with two pauses, each taken for its end, is answered whole', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const { server, shell } = quorvel;
  const { floating } = await startInterview(quorvel);
  const questions = floating.getByRole('listbox', { name: '面试官问题' }).getByRole('option');
  const asked = () => server.log.filter(({ request }) => request === ANSWER);
  const say = (words: string) => {
    const only = INTERVIEW.find(({ text }) => text.includes(words));
    return shell.ask('steerSound', 'play', { ...INTERVIEW_FILES, ...(only && { only }) });
  };

  const unfinished = eventStream([frame({ errorCode: 'QUESTION_INCOMPLETE' })]);
  // `before` is the number of requests made so far, 0 and then 1, so the wait below ends only with
  // the request that these words cause.
  for (const [before, words] of ['想换工作', '重复扣款'].entries()) {
    server.steer.next(ANSWER).answer(unfinished);
    await say(words);
    await quorvel.until('the request', async () => asked().length > before);
    await shows(floating, '面试官好像还没说完');
    await expect.poll(() => questions.count()).toBe(0);
  }
  await say('怎么处理');
  await shows(floating, '先保命、再削峰、后扩容');

  // One option has to hold all three parts in the order they were spoken.
  const whole = expect.stringMatching(/想换工作.*重复扣款.*怎么处理/);
  expect(await questions.allInnerTexts()).toEqual([whole]);
  expect(asked().at(-1)?.body).toMatchObject({ questionText: whole });
  expect(new Set(asked().map(({ headers }) => headers['x-qv-round']))).toEqual(new Set(['1']));
});

test('a knowledge answer outlives a killed process, and is never generated a second time', async () => {
  const before = await startQuorvel();
  const { server, userData } = before;
  const baseIds = [NOTES_BASE];
  const { id: interviewId, floating } = await startInterview(before, { baseIds });
  server.steer.next(GENERATE).stream({ breakOff: { after: 4, by: 'silence' } });
  await askCore(floating, 'interview:ask', '怎么避免重复扣款？');
  await shows(floating, '关键是让扣款');
  // The stream has gone silent with the answer half shown. The next start takes over the same
  // user-data folder, so this process must be gone first.
  before.shell.kill();
  await before.shell.exited;

  // With the same server, its log and its stored rounds span both runs.
  const after = await startQuorvel({ server, userData });
  const page = await after.forgetEverybody();
  const { token } = server.steer.signIn(LOGIN.phone, await askCore(page, 'app:device-id'));
  const about = { token, interviewId, kind: 'answer' } as const;
  const pending = async () => {
    const state = await askCore(page, 'knowledge-history:recover', { ...about, action: 'state' });
    return state && 'pendingOperationIds' in state ? state.pendingOperationIds : [];
  };
  const [operationId = ''] = await pending();
  // `rounds` has no first entry until the server has stored the answer, and recovery is expected
  // to be complete at its first try.
  await after.until('the stored answer', async () => server.areas.answers.rounds(interviewId)[0]);

  const recovery = { ...about, action: 'recover', operationId } as const;
  expect(await askCore(page, 'knowledge-history:recover', recovery)).toMatchObject({
    phase: 'COMPLETED',
    status: { qa: { roundNumber: 1, aiAnswer: expect.stringContaining('每天与支付渠道对账') } },
  });
  expect(await pending()).toEqual([]);
  // The log still holds the request of the killed run, so a length of 1 means that recovery has
  // sent none.
  expect(server.log.filter(({ request }) => request.endsWith('/generations'))).toHaveLength(1);
});
