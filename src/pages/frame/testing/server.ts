import { afterAll, beforeEach } from 'vitest';
import { type RunningServer, startServer } from '../../../../stand-ins/server/server';
import { api } from '../api/api';

/** The server that the pages of a test file talk to. Every test finds it as it is on its first day. */
export async function playServer(): Promise<RunningServer> {
  const server = await startServer();
  api.updateBaseURL(server.url);
  beforeEach(() => server.steer.reset());
  afterAll(() => server.close());
  return server;
}
