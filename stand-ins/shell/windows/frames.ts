import { strictEmitter } from '../strict';

/** One frame of a page. The frame keeps its identity while it navigates. */
export class WebFrameMain extends strictEmitter('WebFrameMain', []) {
  static #lastRoutingId = 0;

  readonly routingId = ++WebFrameMain.#lastRoutingId;
  url = '';
  detached = false;

  constructor(readonly parent: WebFrameMain | null) {
    super();
  }

  get top(): WebFrameMain {
    return this.parent?.top ?? this;
  }

  isWithin(frame: WebFrameMain): boolean {
    return this === frame || (this.parent?.isWithin(frame) ?? false);
  }

  isDestroyed(): boolean {
    return this.detached;
  }
}

/** The frames of one page, found by the browser's own ids. */
export class FrameTree {
  readonly main = new WebFrameMain(null);
  readonly #frames = new Map<string, WebFrameMain>();

  /** The page's window is there before the browser has made its main frame. */
  nameMain(id: string): void {
    this.#frames.set(id, this.main);
  }

  find(id: string | undefined): WebFrameMain | undefined {
    return id === undefined ? undefined : this.#frames.get(id);
  }

  attach(id: string, parentId: string): void {
    const parent = this.#frames.get(parentId);
    if (!parent || this.#frames.has(id)) return;
    this.#frames.set(id, new WebFrameMain(parent));
  }

  detach(id: string): void {
    const frame = this.#frames.get(id);
    if (!frame?.parent) return;
    for (const [key, value] of this.#frames) {
      if (!value.isWithin(frame)) continue;
      this.#frames.delete(key);
      value.detached = true;
    }
  }
}
