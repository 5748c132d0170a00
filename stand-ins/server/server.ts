import { createServer, type RequestListener } from 'node:http';
import { createServer as createTlsServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import type { Clock } from '#shared/time/clock';
import { API_PATH, Api, type LoggedRequest } from './api';
import { openAuthority } from './authority';
import { ServerClock } from './clock';
import { admitPages } from './origins';
import type { Steering } from './steering';

export interface ServerOptions {
  /** A free one when not given. */
  port?: number;
  tls?: boolean;
  clock?: Clock;
}

export interface RunningServer {
  /** The API base, for example "http://127.0.0.1:3000/api/v1". */
  readonly url: string;
  /** Whom to trust, with `tls` only; see `Authority`. */
  readonly caCertificate?: { readonly path: string; readonly spkiHash: string };
  /** All requests to the API in the order in which they came. */
  readonly log: readonly LoggedRequest[];
  /** What the newest captcha picture says. */
  readonly captchaText: string | null;
  readonly steer: Steering;
  /** Cuts every connection and gives the port back. */
  close(): Promise<void>;
}

export async function startServer(options: ServerOptions = {}): Promise<RunningServer> {
  const authority = await openAuthority();
  const api = new Api(new ServerClock(options.clock), authority.tokenKey);

  const listener: RequestListener = (request, response) => {
    const url = new URL(`http://stand-in${request.url}`);
    admitPages(request, response);
    if (request.method === 'OPTIONS') response.writeHead(204).end();
    else if (url.pathname.startsWith(`${API_PATH}/`)) void api.answer(request, response, url);
    else response.writeHead(404).end();
  };

  const server = options.tls
    ? createTlsServer(await authority.issue(), listener)
    : createServer(listener);
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(options.port ?? 0, '127.0.0.1', resolve);
  });
  const { port } = server.address() as AddressInfo;

  return {
    url: `${options.tls ? 'https' : 'http'}://127.0.0.1:${port}${API_PATH}`,
    ...(options.tls && {
      caCertificate: { path: authority.certificatePath, spkiHash: authority.spkiHash },
    }),
    log: api.log,
    get captchaText() {
      return api.captchaText;
    },
    steer: api.steer,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}
