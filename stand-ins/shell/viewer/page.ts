import type { Deed, Desk, DeskWindow, WindowInput } from './desk';
import { keyInput, MOUSE_EVENTS, mouseInput, pastes, shortcutOf } from './page-input';

const LOOK_PAUSE_MS = 50;
/** For so long after a press, what it sets in motion is followed closely. */
const HASTE_MS = 1000;

/** Whatever moves by itself leaves the application most of its machine. */
const CALM_LOOK_PAUSE_MS = 250;
/**
 * For each pixel of a window's width and height, since larger pictures cost more. It is short enough
 * for an answer that is being written in the floating window.
 */
const CALM_PICTURE_PAUSE_MS = 0.075;

const screen = document.querySelector('main') as HTMLElement;
const task = screen.querySelector('img') as HTMLImageElement;
const ended = screen.querySelector('p') as HTMLElement;
const sidebar = document.querySelector('aside') as HTMLElement;
const keyboard = document.querySelector('textarea') as HTMLTextAreaElement;
const box = document.querySelector('dialog') as HTMLDialogElement;

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

const views = new Map<number, WindowView>();
/** The window that gets the keys. */
let typingIn: number | undefined;

function make<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), properties);
}

// Deeds

const waiting: Deed[] = [];
/** So many of them are on their way. */
let sent = 0;
let pressedAt = Number.NEGATIVE_INFINITY;

const isCalm = (): boolean => performance.now() > pressedAt + HASTE_MS;

/** What a deed moves, if it is a move. */
function movedBy(deed: Deed | undefined): string | undefined {
  if (deed?.kind === 'move') return `window ${deed.windowId}`;
  if (deed?.kind !== 'input' || deed.input.kind !== 'mouse') return undefined;
  return deed.input.event.type === 'mouseMoved' ? `mouse in ${deed.windowId}` : undefined;
}

/**
 * As they were done, and together what has come meanwhile: a distant machine would fall behind. Of
 * moves that pile up only the last matters, unless something else has moved.
 */
async function perform(deed: Deed, isPress = true): Promise<void> {
  if (isPress) pressedAt = performance.now();
  const moved = movedBy(deed);
  if (waiting.length > sent && moved && moved === movedBy(waiting.at(-1))) waiting.pop();
  if (waiting.push(deed) > 1) return;
  for (; waiting.length > 0; waiting.splice(0, sent)) {
    sent = waiting.length;
    await fetch('deeds', { method: 'POST', body: JSON.stringify(waiting) }).catch(() => {});
  }
}

function button(text: string, deed: () => Deed, disabled = false): HTMLButtonElement {
  const onclick = (): void => {
    void perform(deed());
    // What is typed next is meant for the window, which still shows its caret.
    keyboard.focus();
  };
  return make('button', { textContent: text, disabled, onclick });
}

// Windows

class WindowView {
  readonly element = make('div', { className: 'window' });
  readonly #picture = make('img', { draggable: false });
  readonly #id: number;
  #place = { x: 0, y: 0, width: 0, height: 0 };
  #line: WebSocket;

  constructor(id: number) {
    this.#id = id;
    this.#picture.alt = `Window ${id}`;
    this.element.append(this.#picture, this.#grip());
    this.#picture.oncontextmenu = () => false;
    for (const name of MOUSE_EVENTS) {
      this.#picture.addEventListener(name, (event) => this.#point(event), { passive: false });
    }
    // A button that is let go beside the window is let go for the window, too.
    this.#picture.onpointerdown = ({ pointerId }) => this.#picture.setPointerCapture(pointerId);
    this.#picture.ondrop = (event) => this.#drop(event);
    this.#line = this.#watch();
  }

  show({ bounds, opacity }: DeskWindow, zIndex: number): void {
    this.#place = bounds;
    const [left, top, width, height] = [
      bounds.x - view.x,
      bounds.y - view.y,
      bounds.width,
      bounds.height,
    ].map((length) => `${length * view.scale}px`);
    Object.assign(this.element.style, { left, top, width, height, opacity, zIndex });
    if (this.#line.readyState > WebSocket.OPEN) this.#line = this.#watch();
  }

  close(): void {
    this.element.remove();
    this.#line.close();
  }

  #watch(): WebSocket {
    const line = new WebSocket(`${location.href.replace('http', 'ws')}pictures/${this.#id}`);
    line.onmessage = async ({ data }) => {
      await this.#draw(data);
      const { width, height } = this.#place;
      if (isCalm()) await wait(CALM_PICTURE_PAUSE_MS * (width + height));
      line.send('');
    };
    return line;
  }

  async #draw(picture: Blob): Promise<void> {
    const before = this.#picture.src;
    this.#picture.src = URL.createObjectURL(picture);
    await this.#picture.decode().catch(() => {});
    URL.revokeObjectURL(before);
  }

  #point(event: MouseEvent): void {
    event.preventDefault();
    if (event.type === 'mousedown') {
      typingIn = this.#id;
      // An input method shows its choices where the field is.
      Object.assign(keyboard.style, { left: `${event.clientX}px`, top: `${event.clientY}px` });
    }
    const input = mouseInput(event, this.#picture.getBoundingClientRect(), view.scale);
    const isPress = event.buttons > 0 || !/move|leave/.test(event.type);
    void perform({ kind: 'input', windowId: this.#id, input }, isPress);
  }

  /** Files go to the machine with the window, which then drops them there. */
  #drop({ dataTransfer, clientX, clientY }: DragEvent): void {
    const { x, y } = this.#picture.getBoundingClientRect();
    const place = [clientX - x, clientY - y].map((length) => length / view.scale);
    const body = new FormData();
    for (const file of dataTransfer?.files ?? []) body.append('file', file);
    void fetch(`drop/${this.#id}/${place}`, { method: 'POST', body }).catch(() => {});
  }

  /** Dragging a window by its title bar is the system's work, so here it has a handle. */
  #grip(): HTMLElement {
    const grip = make('div', { className: 'grip' });
    grip.onpointerdown = (down) => {
      const from = this.#place;
      grip.setPointerCapture(down.pointerId);
      grip.onpointermove = ({ clientX, clientY }) => {
        const x = Math.round(from.x + (clientX - down.clientX) / view.scale);
        const y = Math.round(from.y + (clientY - down.clientY) / view.scale);
        void perform({ kind: 'move', windowId: this.#id, x, y });
      };
    };
    grip.onpointerup = () => {
      grip.onpointermove = null;
    };
    return grip;
  }
}

/** Room above and beside a window, for its handle. */
const MARGIN = 20;

/**
 * The display is larger than most browsers' windows, so the view begins where the windows do, and
 * shows them smaller until they fit.
 */
let view = { x: 0, y: 0, scale: 1 };

function fitView(windows: readonly DeskWindow[]): void {
  const bounds = windows.map((window) => window.bounds);
  const x = Math.min(...bounds.map((one) => one.x)) - MARGIN;
  const y = Math.min(...bounds.map((one) => one.y)) - MARGIN;
  const width = Math.max(...bounds.map((one) => one.x + one.width)) + MARGIN - x;
  const height = Math.max(...bounds.map((one) => one.y + one.height)) + MARGIN - y;
  view = { x, y, scale: Math.min(1, screen.clientWidth / width, screen.clientHeight / height) };
  // The task lies in the display's corner, which is in view when a region is to be dragged.
  task.hidden = x > 0 || y > 0;
  const [left, top] = [-x, -y].map((length) => `${length * view.scale}px`);
  Object.assign(task.style, { left, top, scale: view.scale });
}

/** A window that only moves changes nothing: the view would slip away under the hand that drags it. */
let fittedSizes = '';

function sizesOf(windows: readonly DeskWindow[]): string {
  const sizes = windows.map(({ id, bounds }) => [id, bounds.width, bounds.height]);
  return [...sizes, screen.clientWidth, screen.clientHeight].join();
}

function showWindows(windows: DeskWindow[]): void {
  const ids = windows.map(({ id }) => id);
  if (ids.length !== views.size || ids.some((id) => !views.has(id))) {
    // One that comes up by itself, such as a reminder, takes no keys from whoever is typing.
    typingIn = (windows.find(({ focused }) => focused) ?? windows.at(-1))?.id;
  }
  if (windows.length > 0 && sizesOf(windows) !== fittedSizes) {
    fittedSizes = sizesOf(windows);
    fitView(windows);
  }
  for (const [id, picture] of views) {
    if (ids.includes(id)) continue;
    picture.close();
    views.delete(id);
  }
  for (const [height, window] of windows.entries()) {
    const picture = views.get(window.id) ?? new WindowView(window.id);
    if (!views.has(window.id)) screen.append(picture.element);
    views.set(window.id, picture);
    picture.show(window, height);
  }
}

function type(input: WindowInput): void {
  if (typingIn !== undefined) void perform({ kind: 'input', windowId: typingIn, input });
}

/** Those that the application listens for. */
let shortcuts: readonly string[] = [];

function followKeyboard(): void {
  // Wherever the focus is: they work without any window.
  document.addEventListener(
    'keydown',
    (event) => {
      const keys = shortcutOf(event);
      if (!shortcuts.includes(keys)) return;
      event.preventDefault();
      event.stopPropagation();
      if (!event.repeat) void perform({ kind: 'shortcut', keys });
    },
    true,
  );
  keyboard.onkeydown = keyboard.onkeyup = (event) => {
    // Without a window they are the browser's own.
    if (typingIn === undefined) return;
    if (event.isComposing || event.key === 'Process' || pastes(event)) return;
    event.preventDefault();
    type(keyInput(event));
  };
  // What was pasted or composed arrives as text.
  const handOver = (): void => {
    if (keyboard.value) type({ kind: 'text', text: keyboard.value });
    keyboard.value = '';
  };
  keyboard.addEventListener('compositionend', handOver);
  keyboard.addEventListener('input', (event) => (event as InputEvent).isComposing || handOver());
  // A press beside the windows leaves the keys where the caret still shows.
  document.onmousedown = ({ target }) => {
    if (box.contains(target as Node)) return true;
    keyboard.focus();
    return false;
  };
  keyboard.focus();
}

/** The browser would open in a tab what it finds dropped beside its own fields. */
function keepDropsHere(): void {
  for (const name of ['dragenter', 'dragover', 'drop']) {
    document.addEventListener(name, (event) => {
      if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
    });
  }
}

// What has no picture

function showSidebar({ tray, notifications, shortcuts, links }: Omit<Desk, 'windows'>): void {
  const section = (title: string, entries: HTMLElement[]): HTMLElement[] =>
    entries.length > 0 ? [make('h2', { textContent: title }), ...entries] : [];
  const entries = (tray?.menu ?? []).filter(({ label }) => label !== '');
  sidebar.replaceChildren(
    ...section(
      'Tray',
      entries.map(({ label, enabled }) => button(label, () => ({ kind: 'tray', label }), !enabled)),
    ),
    ...section(
      'Shortcuts',
      shortcuts.map((keys) => button(keys, () => ({ kind: 'shortcut', keys }))),
    ),
    ...section(
      'Notifications',
      notifications.map(({ title, body }) =>
        button(`${title} ${body}`, () => ({ kind: 'notification', title })),
      ),
    ),
    ...section(
      'Opened links',
      links.map((href) => make('a', { href, textContent: href, target: '_blank' })),
    ),
  );
}

function showDialog(dialog: Desk['dialog']): void {
  box.close();
  // It has the focus again, but the browser pastes only where it sees a caret.
  keyboard.select();
  if (!dialog) return;
  const { id, kind, title, message, detail, defaultPath } = dialog;
  if (kind === 'save') {
    const href = `save/${id}/${encodeURIComponent(defaultPath)}`;
    make('a', { href, download: defaultPath }).click();
    return;
  }
  const text = [title, message, detail].filter(Boolean).join('\n');
  const answering = (label: string, answer = label) =>
    button(label, () => ({ kind: 'dialog', id, answer }));
  const picker = make('input', { type: 'file', ariaLabel: 'File' });
  picker.onchange = () => {
    const [file] = picker.files ?? [];
    if (!file) return;
    const path = `open/${id}/${encodeURIComponent(file.name)}`;
    void fetch(path, { method: 'POST', body: file }).catch(() => {});
  };
  box.replaceChildren(
    make('p', { textContent: text || 'Choose a file on your computer' }),
    ...(kind === 'message'
      ? dialog.buttons.map((label) => answering(label))
      : [picker, answering('Cancel', 'cancel')]),
  );
  box.oncancel = () => perform({ kind: 'dialog', id, answer: 'cancel' });
  box.showModal();
  // While the press that asked for a file is fresh, the browser's own box opens at once.
  if (kind === 'open') picker.click();
}

/** Draws only what has changed: a button that is replaced under the mouse loses its click. */
function whenChanged<T>(show: (value: T) => void): (value: T) => void {
  let shown: string | undefined;
  return (value) => {
    const now = JSON.stringify(value);
    if (now !== shown) show(value);
    shown = now;
  };
}

/** While the application starts again, and once it has ended. */
const NOTHING: Desk = { windows: [], notifications: [], shortcuts: [], links: [], copied: '' };

async function look(): Promise<Desk> {
  try {
    // Only a page with the focus may write to the clipboard.
    const reply = await fetch(document.hasFocus() ? 'desk/focused' : 'desk');
    // Another run has another key.
    ended.hidden = reply.status !== 404;
    if (reply.ok) return (await reply.json()) as Desk;
  } catch {
    ended.hidden = false;
  }
  return NOTHING;
}

async function watch(): Promise<void> {
  const [sidebarShows, dialogShows] = [whenChanged(showSidebar), whenChanged(showDialog)];
  for (;;) {
    const { windows, ...rest } = await look();
    shortcuts = rest.shortcuts;
    sidebarShows(rest);
    dialogShows(rest.dialog);
    if (rest.copied) void navigator.clipboard?.writeText(rest.copied).catch(() => {});
    showWindows(windows);
    await wait(isCalm() ? CALM_LOOK_PAUSE_MS : LOOK_PAUSE_MS);
  }
}

followKeyboard();
keepDropsHere();
void watch();
