import type { Deed, Desk, DeskWindow, WindowInput } from './desk';
import { keyInput, MOUSE_EVENTS, mouseInput, shortcutOf } from './page-input';

/** Quick enough to follow a streamed answer, and the application keeps most of its machine. */
const LOOK_PAUSE_MS = 60;

const RETRY_PAUSE_MS = 1000;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** A window that closes while its picture is taken never sends it. */
const PICTURE_LIMIT_MS = 3000;

const screen = document.querySelector('main') as HTMLElement;
const task = screen.querySelector('img') as HTMLImageElement;
const sidebar = document.querySelector('aside') as HTMLElement;
const keyboard = document.querySelector('textarea') as HTMLTextAreaElement;
const box = document.querySelector('dialog') as HTMLDialogElement;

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

let waiting: Deed[] = [];
let isSending = false;

const isMove = (deed: Deed | undefined): boolean =>
  deed?.kind === 'move' ||
  (deed?.kind === 'input' && deed.input.kind === 'mouse' && deed.input.event.type === 'mouseMoved');

/**
 * In the order in which they were done. What comes while others are on their way goes together, or a
 * distant machine would fall behind. Of moves that pile up only the last matters.
 */
async function perform(deed: Deed): Promise<void> {
  const last = waiting.at(-1);
  if (isMove(deed) && isMove(last) && deed.kind === last?.kind) waiting.pop();
  waiting.push(deed);
  if (isSending) return;
  isSending = true;
  while (waiting.length > 0) {
    const body = JSON.stringify(waiting);
    waiting = [];
    // The next key may be the one that pastes.
    await fetch(`deeds/${knownCopy}`, { method: 'POST', body })
      .then(async (reply) => handOver(await reply.json()))
      .catch(() => {});
  }
  isSending = false;
}

const button = (text: string, deed: () => Deed, disabled = false): HTMLButtonElement =>
  make('button', { textContent: text, disabled, onclick: () => perform(deed()) });

// Windows

class WindowView {
  readonly element = make('div', { className: 'window' });
  readonly #picture = make('img', { draggable: false });
  readonly #id: number;
  #place = { x: 0, y: 0 };

  constructor(id: number) {
    this.#id = id;
    this.#picture.alt = `Window ${id}`;
    this.element.append(this.#picture, this.#grip());
    this.#picture.oncontextmenu = () => false;
    for (const name of MOUSE_EVENTS) {
      this.#picture.addEventListener(name, (event) => this.#point(event), { passive: false });
    }
  }

  async show({ bounds, opacity }: DeskWindow, zIndex: number): Promise<void> {
    this.#place = bounds;
    const [left, top, width, height] = [
      bounds.x - view.x,
      bounds.y - view.y,
      bounds.width,
      bounds.height,
    ].map((length) => `${length * view.scale}px`);
    Object.assign(this.element.style, { left, top, width, height, opacity, zIndex });
    const reply = await fetch(`picture/${this.#id}`, {
      signal: AbortSignal.timeout(PICTURE_LIMIT_MS),
    });
    if (!reply.ok) return;
    const before = this.#picture.src;
    this.#picture.src = URL.createObjectURL(await reply.blob());
    await this.#picture.decode().finally(() => URL.revokeObjectURL(before));
  }

  #point(event: MouseEvent): void {
    event.preventDefault();
    if (event.type === 'mousedown') {
      typingIn = this.#id;
      // An input method shows its choices where the field is.
      Object.assign(keyboard.style, { left: `${event.clientX}px`, top: `${event.clientY}px` });
      keyboard.focus();
    }
    const input = mouseInput(event, this.#picture.getBoundingClientRect(), view.scale);
    void perform({ kind: 'input', windowId: this.#id, input });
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

async function showWindows(windows: DeskWindow[]): Promise<void> {
  const ids = windows.map(({ id }) => id);
  if (ids.length !== views.size || ids.some((id) => !views.has(id))) typingIn = ids.at(-1);
  if (windows.length > 0 && sizesOf(windows) !== fittedSizes) {
    fittedSizes = sizesOf(windows);
    fitView(windows);
  }
  for (const [id, picture] of views) {
    if (ids.includes(id)) continue;
    picture.element.remove();
    views.delete(id);
  }
  await Promise.allSettled(
    windows.map((window, height) => {
      const picture = views.get(window.id) ?? new WindowView(window.id);
      if (!views.has(window.id)) screen.append(picture.element);
      views.set(window.id, picture);
      return picture.show(window, height);
    }),
  );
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
    const pastes = (event.ctrlKey || event.metaKey) && event.key === 'v';
    if (event.isComposing || event.key === 'Process' || pastes) return;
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
  keyboard.focus();
}

// What has no picture

type Sidebar = Omit<Desk, 'windows' | 'dialog' | 'exports' | 'copied'>;

function showSidebar({ tray, notifications, shortcuts, links }: Sidebar): void {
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
  if (!dialog) return;
  const { id, kind, title, message, detail, defaultPath } = dialog;
  const answering = (label: string, answer: string | number[] = label) =>
    button(label, () => ({ kind: 'dialog', id, answer }));
  const show = (text: string, ...choices: HTMLElement[]): void =>
    box.replaceChildren(make('p', { textContent: text }), ...choices);
  if (kind === 'open') {
    show('Choose a file on your computer', filePicker(dialog), answering('Cancel', 'cancel'));
  } else if (kind === 'save') {
    show(`Save “${defaultPath}”?`, answering('Save', []), answering('Cancel', 'cancel'));
  } else {
    const text = [title, message, detail].filter(Boolean).join('\n');
    show(text, ...dialog.buttons.map((label) => answering(label)));
  }
  box.oncancel = () => perform({ kind: 'dialog', id, answer: 'cancel' });
  box.showModal();
  // While the press that asked for a file is fresh, the browser's own box opens at once.
  box.querySelector('input')?.click();
}

function filePicker({ id, accept, multiple }: NonNullable<Desk['dialog']>): HTMLInputElement {
  const picker = make('input', { type: 'file', accept, multiple, ariaLabel: 'File' });
  picker.onchange = async () => {
    picker.disabled = true;
    const files = Array.from(picker.files ?? [], sendFile);
    const answer = await Promise.all(files).catch(() => undefined);
    picker.disabled = false;
    if (answer) void perform({ kind: 'dialog', id, answer });
    else picker.value = '';
  };
  return picker;
}

async function sendFile(file: File): Promise<number> {
  const path = `file/${encodeURIComponent(file.name)}`;
  const reply = await fetch(path, { method: 'POST', body: file });
  if (!reply.ok) throw new Error(`The file got lost: ${reply.status}`);
  return Number(await reply.text());
}

function download(exports: Desk['exports']): void {
  for (const { id, name } of exports) make('a', { href: `file/${id}`, download: name }).click();
}

/** What was copied before this page opened is nobody's wish any more. */
let knownCopy: number | undefined;

async function handOver(copied: Desk['copied']): Promise<void> {
  const known = knownCopy;
  knownCopy = copied?.id ?? known ?? 0;
  if (!copied || known === undefined || known === copied.id) return;
  // The browser refuses it to a page that has lost the focus.
  await navigator.clipboard.writeText(copied.text).catch(() => {});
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

async function watch(): Promise<void> {
  const [sidebarShows, dialogShows] = [whenChanged(showSidebar), whenChanged(showDialog)];
  const downloadNew = whenChanged(download);
  for (;;) {
    const reply = await fetch(`desk/${knownCopy}`).catch(() => undefined);
    if (!reply || reply.status === 404) return sayThatItEnded();
    const desk: Desk | undefined = await reply.json().catch(() => undefined);
    if (desk) {
      const { windows: _, dialog, exports, copied, ...rest } = desk;
      shortcuts = rest.shortcuts;
      sidebarShows(rest);
      dialogShows(dialog);
      downloadNew(exports);
      void handOver(copied);
    }
    // Without a desk the application is starting again.
    await showWindows(desk?.windows ?? []);
    await pause(LOOK_PAUSE_MS);
  }
}

async function sayThatItEnded(): Promise<void> {
  document.body.replaceChildren(make('p', { textContent: 'The application has ended.' }));
  // Unless only the line was broken.
  while (!(await fetch('desk').catch(() => undefined))?.ok) await pause(RETRY_PAUSE_MS);
  location.reload();
}

followKeyboard();
void watch();
