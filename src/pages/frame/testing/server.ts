import { afterAll, beforeEach } from 'vitest';
import {
  type RunningServer,
  type ServerOptions,
  startServer,
} from '../../../../stand-ins/server/server';
import { api } from '../api/api';

/** The server that the pages of a test file talk to. Every test finds it as it is on its first day. */
export async function playServer(options?: ServerOptions): Promise<RunningServer> {
  const server = await startServer(options);
  api.updateBaseURL(server.url);
  beforeEach(() => server.steer.reset());
  afterAll(() => server.close());
  return server;
}
