import type { OnHeadersReceivedListenerDetails, Streams } from 'electron';
import type { Protocol, Session as Target } from './chromium/connection';
import { Cookies } from './cookies';
import { writePageStorage } from './page-storage';
import { needReady } from './ready';
import { strict, strictEmitter } from './strict';
import type { WebFrameMain } from './windows/frames';
import type { WebContents } from './windows/web-contents';

type HeadersAnswer = { cancel?: boolean; responseHeaders?: Record<string, string | string[]> };
type HeadersListener = (
  details: OnHeadersReceivedListenerDetails,
  callback: (answer: HeadersAnswer) => void,
) => void;

interface PermissionDetails {
  requestingUrl: string;
  isMainFrame: boolean;
  mediaTypes?: string[];
}

type RequestHandler = (
  page: WebContents,
  permission: string,
  answer: (granted: boolean) => void,
  details: PermissionDetails,
) => void;
type CheckHandler = (
  page: WebContents | null,
  permission: string,
  requestingOrigin: string,
  details: PermissionDetails,
) => boolean;

type DisplayMediaHandler = (
  request: { frame: WebFrameMain },
  grant: (streams: Streams | null) => void,
) => void;

/** What a page may ask for: Chromium's name, and the shell's, which takes some of them together. */
const PERMISSIONS: { name: string; permission: string; mediaTypes?: string[] }[] = [
  { name: 'microphone', permission: 'media', mediaTypes: ['audio'] },
  { name: 'camera', permission: 'media', mediaTypes: ['video'] },
  { name: 'notifications', permission: 'notifications' },
  { name: 'geolocation', permission: 'geolocation' },
  { name: 'clipboard-read', permission: 'clipboard-read' },
  { name: 'clipboard-write', permission: 'clipboard-sanitized-write' },
  { name: 'screen-wake-lock', permission: 'screen-wake-lock' },
];

const STORAGE_TYPES: Record<string, string> = {
  cookies: 'cookies',
  filesystem: 'file_systems',
  indexdb: 'indexeddb',
  localstorage: 'local_storage',
  serviceworkers: 'service_workers',
  cachestorage: 'cache_storage',
};

/** What the pages of one storage area share. */
export class Session extends strictEmitter('session', []) {
  readonly cookies = new Cookies(this);
  readonly webRequest = strict('session.webRequest', {
    onHeadersReceived: (listener: HeadersListener): void => {
      this.#headersListener = listener;
      for (const page of this.#pages) this.interceptRequests(page);
    },
  });
  /** Holds for the windows that open after it was set. */
  displayMediaHandler: DisplayMediaHandler | undefined;
  readonly #pages = new Set<Target>();
  #headersListener: HeadersListener | undefined;
  #requestHandler: RequestHandler | undefined;
  #checkHandler: CheckHandler | undefined;

  /** A storage area with a name is gone after the run; the default one survives. */
  constructor(readonly partition: string) {
    super();
  }

  addPage(page: Target): void {
    this.#pages.add(page);
    this.interceptRequests(page);
  }

  removePage(page: Target): void {
    this.#pages.delete(page);
  }

  /** Any page will do for what concerns them all. */
  get anyPage(): Target | undefined {
    return [...this.#pages][0];
  }

  // Requests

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

  // Permissions

  setPermissionRequestHandler(handler: RequestHandler): void {
    this.#requestHandler = handler;
  }

  setDisplayMediaRequestHandler(handler: DisplayMediaHandler): void {
    this.displayMediaHandler = handler;
  }

  setPermissionCheckHandler(handler: CheckHandler): void {
    this.#checkHandler = handler;
  }

  /**
   * Chromium can't be made to ask us at the moment when a page wants something, so the handlers
   * are asked for every permission before a document loads.
   */
  settlePermissions(page: WebContents, frame: WebFrameMain, url: string): void {
    const origin = url.startsWith('file:') ? 'file://' : new URL(url).origin;
    // Nobody is there to ask in a passing area.
    if (origin === 'null' || this.partition) return;
    for (const { name, permission, mediaTypes } of PERMISSIONS) {
      const details = {
        requestingUrl: url,
        isMainFrame: !frame.parent,
        ...(mediaTypes ? { mediaTypes } : {}),
      };
      const settle = (granted: boolean) =>
        this.anyPage?.connection.browser.tell('Browser.setPermission', {
          origin,
          permission: { name },
          setting: granted ? 'granted' : 'denied',
        });
      if (this.#checkHandler?.(page, permission, `${origin}/`, details) === false) settle(false);
      else if (this.#requestHandler) this.#requestHandler(page, permission, settle, details);
      else settle(true);
    }
  }

  // Stored data

  /** A passing area has nothing to keep. */
  flushStorageData(): void {
    if (!this.partition) writePageStorage();
  }

  async clearCache(): Promise<void> {
    await this.anyPage?.send('Network.clearBrowserCache');
  }

  async clearStorageData(options: { origin?: string; storages?: string[] } = {}): Promise<void> {
    const storages = options.storages ?? Object.keys(STORAGE_TYPES);
    await this.anyPage?.send('Storage.clearDataForOrigin', {
      origin: options.origin ?? '*',
      storageTypes: storages.map((name) => STORAGE_TYPES[name] ?? name).join(','),
    });
  }
}

const sessions = new Map<string, Session>();

export function fromPartition(name: string): Session {
  const known = sessions.get(name) ?? new Session(name);
  sessions.set(name, known);
  return known;
}

export const session = strict('session', {
  get defaultSession(): Session {
    needReady('session');
    return fromPartition('');
  },
});
