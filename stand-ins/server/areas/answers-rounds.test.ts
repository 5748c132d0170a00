import { afterAll, expect, test } from 'vitest';
import { bearer, Connection } from '#shared/api/connection';
import type { InterviewRecord } from '#shared/api/interview';
import { screenshotEndpoints } from '#shared/endpoints/screenshots';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { SCREEN_QUESTION } from '../../screen-task';
import { LOGIN } from '../seed';
import { startServer } from '../server';
import { TestClient } from '../test-client';
import { SEED_RESUMES } from './resumes-seed';

const server = await startServer({ clock: new FakeClock(Date.now()) });
afterAll(() => server.close());

test('pictures stay between the questions that they were taken between, also when one is saved late', async () => {
  server.steer.always('*').stream({ everyMs: 0 });
  const client = new TestClient(server.url);
  client.token = server.steer.signIn(LOGIN.phone, 'a'.repeat(64)).token;
  const form = { resumeId: SEED_RESUMES[0]?.id, position: '前端', positionCategory: 'other' };
  const style = { round: '一面', answerDepth: 'standard', answerTone: 'natural' };
  const { id } = await client.ask<{ id: string }>('POST /interviews', { ...form, ...style });

  const headers = bearer(client.token);
  const core = new Connection({ base: server.url, fetch, clock: new FakeClock(), headers });
  const jpeg = Buffer.from('ffd8ffe0', 'hex');
  async function takePicture(): Promise<void> {
    const picture = { image: jpeg, thumbnail: jpeg, interviewId: id };
    const reply = await core.open(
      screenshotEndpoints.analyze(picture, new AbortController().signal),
    );
    expect(await reply.text()).toContain('"done"');
  }
  // The application numbers its questions, and leaves out the pictures.
  const save = (roundNumber: number, questionText: string) =>
    client.ask(`POST /interviews/${id}/qa`, {
      roundNumber,
      questionText,
      aiAnswer: '答',
      sourceType: 'voice',
    });

  await takePicture();
  await save(1, '一');
  for (let taken = 0; taken < 3; taken++) await takePicture();
  await save(2, '二');
  await save(4, '四');
  await takePicture();
  await save(1, '一，改过');
  await client.ask(`PUT /interviews/${id}/end`, {});
  await save(3, '三');

  const { qaRecords } = await client.ask<InterviewRecord>(`GET /interviews/${id}`);
  const shown = qaRecords?.map(({ questionText }) => questionText.replace(SCREEN_QUESTION, '图'));
  expect(shown?.join(' ')).toBe('图 一，改过 图 图 图 二 三 四 图');
});
