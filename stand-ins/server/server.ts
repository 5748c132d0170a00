import { createServer, type Server, ServerResponse } from 'node:http';
import { createServer as createTlsServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import type { Clock } from '#shared/time/clock';
import { API_PATH, Api, type LoggedRequest } from './api';
import type { AreaSteering } from './areas';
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
  /** The API base, for example "http://127.0.0.1:5390/api/v1". */
  readonly url: string;
  /** Whom to trust for all that it speaks over TLS; see `Authority`. */
  readonly caCertificate: { readonly path: string; readonly spkiHash: string };
  /** All requests in the order in which they came. */
  readonly log: readonly LoggedRequest[];
  /** What the newest captcha picture says. */
  readonly captchaText: string | null;
  readonly steer: Steering;
  /** What single areas let a test do. A reset makes them anew. */
  readonly areas: AreaSteering;
  /** Cuts every connection and gives the port back. */
  close(): Promise<void>;
}

export async function startServer(options: ServerOptions = {}): Promise<RunningServer> {
  const authority = await openAuthority();
  const listeners: Server[] = [];
  let secureOrigin: Promise<string> | undefined;
  const api = new Api(new ServerClock(options.clock), authority.tokenKey, {
    origin: () => origin,
    secureOrigin() {
      // A certificate takes longer than all the rest of a start, and most tests need none.
      secureOrigin ??= options.tls ? Promise.resolve(origin) : listen(true, 0);
      return secureOrigin;
    },
  });

  async function listen(tls: boolean, port: number): Promise<string> {
    const server = tls ? createTlsServer(await authority.issue()) : createServer();
    // After a machine stood still, every connection looks idle, also one that brings a request.
    server.keepAliveTimeout = 0;
    listeners.push(server);
    serve(server, api);
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject);
      server.listen(port, '127.0.0.1', resolve);
    });
    return `${tls ? 'https' : 'http'}://127.0.0.1:${(server.address() as AddressInfo).port}`;
  }

  const origin: string = await listen(options.tls ?? false, options.port ?? 0);
  return {
    url: origin + API_PATH,
    caCertificate: { path: authority.certificatePath, spkiHash: authority.spkiHash },
    log: api.log,
    get captchaText() {
      return api.captchaText;
    },
    steer: api.steer,
    get areas() {
      return api.areas;
    },
    async close() {
      await secureOrigin;
      api.stop();
      await Promise.all(listeners.map(close));
    },
  };
}

function serve(server: Server, api: Api): void {
  server.on('request', (request, response) => {
    admitPages(request, response);
    if (request.method === 'OPTIONS') response.writeHead(204).end();
    else void api.answer(request, response);
  });
  // A wish for a socket is a request like any other, until an endpoint accepts it.
  server.on('upgrade', (request) => {
    const { socket } = request;
    const response = new ServerResponse(request);
    response.shouldKeepAlive = false;
    response.assignSocket(socket);
    response.once('finish', () => socket.destroySoon());
    socket.on('error', () => socket.destroy());
    void api.answer(request, response);
  });
}

function close(server: Server): Promise<void> {
  return new Promise((resolve) => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
}
