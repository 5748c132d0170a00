import type { OnHeadersReceivedListenerDetails } from 'electron';
import type { Protocol, Session as Target } from './chromium/connection';
import { strict } from './strict';

type Headers = Record<string, string[]>;
type HeadersAnswer = { cancel?: boolean; responseHeaders?: Record<string, string | string[]> };
type HeadersListener = (
  details: OnHeadersReceivedListenerDetails,
  callback: (answer: HeadersAnswer) => void,
) => void;

/** What the pages of one storage area share. */
export class ShellSession {
  /** Chromium's id of a storage area of its own; the default one has none. */
  readonly browserContextId: string | undefined;
  readonly #pages = new Set<Target>();
  #headersListener: HeadersListener | undefined;

  readonly webRequest = strict('session.webRequest', {
    onHeadersReceived: (
      first: { urls: string[] } | HeadersListener | null,
      second?: HeadersListener | null,
    ): void => {
      this.#headersListener = (typeof first === 'function' ? first : second) ?? undefined;
      for (const page of this.#pages) this.interceptRequests(page);
    },
  });

  addPage(page: Target): void {
    this.#pages.add(page);
    this.interceptRequests(page);
  }

  removePage(page: Target): void {
    this.#pages.delete(page);
  }

  /** Documents are asked about before they load; answers only while somebody rewrites them. */
  interceptRequests(page: Target): void {
    const patterns: Protocol.Fetch.RequestPattern[] = [
      { urlPattern: '*', resourceType: 'Document', requestStage: 'Request' },
      { urlPattern: '*/stand-in-shell/*', requestStage: 'Request' },
    ];
    if (this.#headersListener) patterns.push({ urlPattern: 'http*', requestStage: 'Response' });
    page.tell('Fetch.enable', { patterns });
  }

  rewriteHeaders(details: OnHeadersReceivedListenerDetails): Promise<HeadersAnswer> {
    const listener = this.#headersListener;
    if (!listener) return Promise.resolve({});
    return new Promise((resolve) => listener(details, resolve));
  }
}

export function headersToRecord(entries: Protocol.Fetch.HeaderEntry[]): Headers {
  const headers: Headers = {};
  for (const { name, value } of entries) {
    headers[name] ??= [];
    headers[name].push(value);
  }
  return headers;
}

export function headersFromRecord(
  headers: Record<string, string | string[]>,
): Protocol.Fetch.HeaderEntry[] {
  return Object.entries(headers).flatMap(([name, values]) =>
    [values].flat().map((value) => ({ name, value })),
  );
}

export const defaultSession = new ShellSession();
