import { onTestFinished } from 'vitest';
import { post } from '#shared/api/call';
import { bearer, Connection } from '#shared/api/connection';
import type { InterviewRecord } from '#shared/api/interview';
import { LOGIN } from '../../../../stand-ins/server/seed';
import { startServer } from '../../../../stand-ins/server/server';
import { backgroundClock } from '../../time/system-clock';

/** A server on which the seeded user has just created an interview. */
export async function interviewOnServer() {
  const server = await startServer();
  onTestFinished(() => server.close());
  const connect = (token: string) =>
    new Connection({ base: server.url, fetch, clock: backgroundClock, headers: bearer(token) });
  const { token } = server.steer.signIn(LOGIN.phone, 'a'.repeat(64));
  const [resume] = await connect(token).send<{ id: string }[]>({ method: 'GET', path: '/resumes' });
  const { id, userId } = await connect(token).send(
    post<InterviewRecord>('/interviews', {
      resumeId: resume?.id,
      position: '后端开发',
      positionCategory: 'tech',
      round: '一面',
      answerDepth: 'standard',
      answerTone: 'natural',
    }),
  );
  return { server, connect, token, id, ownerId: userId };
}
