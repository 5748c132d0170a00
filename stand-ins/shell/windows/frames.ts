import { strictEmitter } from '../strict';

/** One frame of a page. The frame keeps its identity while it navigates. */
export class WebFrameMain extends strictEmitter('WebFrameMain') {
  static #lastRoutingId = 0;

  readonly routingId = ++WebFrameMain.#lastRoutingId;
  readonly frameTreeNodeId = this.routingId;
  readonly processId = 1;
  readonly frames: WebFrameMain[] = [];
  url = '';
  detached = false;

  constructor(readonly parent: WebFrameMain | null) {
    super();
  }

  get top(): WebFrameMain {
    return this.parent?.top ?? this;
  }

  get origin(): string {
    if (this.url.startsWith('file:')) return 'file://';
    return URL.canParse(this.url) ? new URL(this.url).origin : 'null';
  }

  get framesInSubtree(): WebFrameMain[] {
    return [this, ...this.frames.flatMap((frame) => frame.framesInSubtree)];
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
    const frame = new WebFrameMain(parent);
    parent.frames.push(frame);
    this.#frames.set(id, frame);
  }

  detach(id: string): void {
    const frame = this.#frames.get(id);
    if (!frame?.parent) return;
    const gone = new Set(frame.framesInSubtree);
    for (const [key, value] of this.#frames) {
      if (gone.has(value)) this.#frames.delete(key);
    }
    for (const child of gone) child.detached = true;
    frame.parent.frames.splice(frame.parent.frames.indexOf(frame), 1);
  }
}
