import type { Session } from './connection';

/** A page that was opened for the core. */
export interface Target {
  id: string;
  session: Session;
  close(): void;
}

interface TargetOptions {
  /** Names a storage area of its own; empty for the one that survives restarts. */
  partition: string;
  /** Runs before the page may load anything. */
  prepare(session: Session, id: string): void;
  /** The page ended by itself. */
  closed(): void;
}

interface Arrival {
  id: string;
  session: Session;
}

/** Opens pages in Chromium, and closes those that nobody here has asked for. */
export class Targets {
  readonly #browser: Session;
  readonly #openAppWindow: (() => Promise<void>) | undefined;
  readonly #opened = new Map<string, TargetOptions>();
  readonly #storageAreas = new Map<string, Promise<string>>();
  /** Takes the page that is being opened now. */
  #take: ((arrival: Arrival) => void) | undefined;
  #lastOpening: Promise<unknown> = Promise.resolve();

  /** With a way to open real windows, every page gets one. */
  constructor(browser: Session, openAppWindow: (() => Promise<void>) | undefined) {
    this.#browser = browser;
    this.#openAppWindow = openAppWindow;
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const session = browser.connection.session(sessionId);
      const id = targetInfo.targetId;
      const take = this.#take;
      // A person's hand opens some, too, such as by Ctrl+N.
      if (targetInfo.openerId || !take) {
        refuse(browser, session, id);
        return;
      }
      this.#take = undefined;
      take({ id, session });
    });
    browser.on('Target.targetDestroyed', ({ targetId }) => {
      const options = this.#opened.get(targetId);
      this.#opened.delete(targetId);
      options?.closed();
    });
    browser.tell('Target.setDiscoverTargets', { discover: true, filter: [{ type: 'page' }] });
    browser.tell('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    });
  }

  /** One after another, since a window from the command line doesn't say who asked for it. */
  open(options: TargetOptions): Promise<Target> {
    const opening = this.#lastOpening.then(() => this.#open(options));
    this.#lastOpening = opening.catch(() => {});
    return opening;
  }

  async #open(options: TargetOptions): Promise<Target> {
    const { id, session } = await this.#arrivalAfter(() =>
      this.#openAppWindow && !options.partition
        ? this.#openAppWindow()
        : this.#create(options.partition),
    );
    options.prepare(session, id);
    this.#opened.set(id, options);
    await session.send('Runtime.runIfWaitingForDebugger');
    return {
      id,
      session,
      close: () => {
        this.#opened.delete(id);
        this.#browser.tell('Target.closeTarget', { targetId: id });
      },
    };
  }

  async #create(partition: string): Promise<void> {
    await this.#browser.send('Target.createTarget', {
      url: 'about:blank',
      newWindow: true,
      // On a display it would take the keyboard from whoever is typing.
      ...(this.#openAppWindow && { background: true }),
      ...(partition ? { browserContextId: await this.#storageArea(partition) } : {}),
    });
  }

  #arrivalAfter(open: () => Promise<void>): Promise<Arrival> {
    return new Promise((resolve, reject) => {
      this.#take = resolve;
      open().catch(reject);
    });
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
}

/** The page that asked waits until its window goes on, so it must, but without loading anything. */
function refuse(browser: Session, session: Session, targetId: string): void {
  session.tell('Fetch.enable');
  session.tell('Runtime.runIfWaitingForDebugger');
  browser.tell('Target.closeTarget', { targetId });
}
