import type { Session } from './connection';

/** A page that was opened for the core. */
export interface Target {
  id: string;
  session: Session;
  close(): void;
}

export interface TargetOptions {
  /** Names a storage area of its own; empty for the one that survives restarts. */
  partition: string;
  /** Runs before the page may load anything. */
  prepare(session: Session, id: string): void;
  /** The page ended by itself. */
  closed(): void;
}

/** Opens pages in Chromium, and closes those that pages open by themselves. */
export class Targets {
  readonly #browser: Session;
  readonly #attached = new Map<string, Session>();
  readonly #awaited = new Map<string, (session: Session) => void>();
  readonly #closed = new Map<string, () => void>();
  readonly #storageAreas = new Map<string, Promise<string>>();

  constructor(browser: Session) {
    this.#browser = browser;
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const session = browser.connection.session(sessionId);
      if (targetInfo.openerId) {
        refuse(browser, session, targetInfo.targetId);
        return;
      }
      const awaited = this.#awaited.get(targetInfo.targetId);
      if (awaited) awaited(session);
      else this.#attached.set(targetInfo.targetId, session);
    });
    browser.on('Target.targetDestroyed', ({ targetId }) => {
      this.#closed.get(targetId)?.();
      this.#closed.delete(targetId);
    });
    browser.tell('Target.setDiscoverTargets', { discover: true, filter: [{ type: 'page' }] });
    browser.tell('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    });
  }

  async open(options: TargetOptions): Promise<Target> {
    const { targetId } = await this.#browser.send('Target.createTarget', {
      url: 'about:blank',
      newWindow: true,
      ...(options.partition
        ? { browserContextId: await this.#storageArea(options.partition) }
        : {}),
    });
    const session = await this.#attachedSession(targetId);
    options.prepare(session, targetId);
    this.#closed.set(targetId, options.closed);
    await session.send('Runtime.runIfWaitingForDebugger');
    return {
      id: targetId,
      session,
      close: () => {
        this.#closed.delete(targetId);
        this.#browser.tell('Target.closeTarget', { targetId });
      },
    };
  }

  #storageArea(partition: string): Promise<string> {
    const area =
      this.#storageAreas.get(partition) ??
      this.#browser
        .send('Target.createBrowserContext')
        .then(({ browserContextId }) => browserContextId);
    this.#storageAreas.set(partition, area);
    return area;
  }

  #attachedSession(targetId: string): Promise<Session> {
    const attached = this.#attached.get(targetId);
    this.#attached.delete(targetId);
    if (attached) return Promise.resolve(attached);
    return new Promise((resolve) => {
      this.#awaited.set(targetId, (session) => {
        this.#awaited.delete(targetId);
        resolve(session);
      });
    });
  }
}

/** The page that asked waits until its window goes on, so it must, but without loading anything. */
function refuse(browser: Session, session: Session, targetId: string): void {
  session.tell('Fetch.enable');
  session.tell('Runtime.runIfWaitingForDebugger');
  browser.tell('Target.closeTarget', { targetId });
}
