/*
 * Turns a route such as 'GET /user/profile' into a request with the headers of an installation.
 * `send` gives refusals back like successes, while `ask` builds on it and throws for them. The
 * caller puts the token of a login into `token`, and later requests carry it.
 */
import type { ApiEnvelope } from '#shared/api/envelope';

type Answer = ApiEnvelope & { status: number };

/** Speaks to a server as one installation of the application does. */
export class TestClient {
  token: string | null = null;

  constructor(
    private readonly url: string,
    private readonly device = 'a'.repeat(64),
  ) {}

  async send(route: string, body?: unknown, headers: Record<string, string> = {}): Promise<Answer> {
    const [method = '', path = ''] = route.split(' ');
    const reply = await fetch(this.url + path, {
      method,
      headers: {
        'Content-Type': 'application/json',
        'X-Device-Fingerprint': this.device,
        ...(this.token && { Authorization: `Bearer ${this.token}` }),
        ...headers,
      },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    // A reply without JSON rejects here, as a cut connection does above.
    return { status: reply.status, ...((await reply.json()) as ApiEnvelope) };
  }

  /** The data of a request that has to succeed. */
  async ask<Data>(route: string, body?: unknown): Promise<Data> {
    const { status, code, data, message } = await this.send(route, body);
    if (status !== 200 || code !== 0) throw new Error(`${route}: ${status} ${message}`);
    return data as Data;
  }
}
