import type { NotificationConstructorOptions } from 'electron';
import { ShellEvent, strictEmitter } from '../strict';

export interface NotificationState {
  title: string;
  body: string;
  silent: boolean;
  actions: string[];
  open: boolean;
}

const shown: Notification[] = [];

export class Notification extends strictEmitter('Notification') {
  static isSupported(): boolean {
    return true;
  }

  title: string;
  body: string;
  silent: boolean;
  readonly actions: { type: string; text?: string }[];
  #open = false;

  constructor(options: NotificationConstructorOptions = {}) {
    super();
    this.title = options.title ?? '';
    this.body = options.body ?? '';
    this.silent = options.silent ?? false;
    this.actions = options.actions ?? [];
  }

  show(): void {
    if (!shown.includes(this)) shown.push(this);
    this.#open = true;
    setImmediate(() => this.emit('show', new ShellEvent()));
  }

  close(): void {
    if (!this.#open) return;
    this.#open = false;
    setImmediate(() => this.emit('close', new ShellEvent()));
  }

  describe(): NotificationState {
    const { title, body, silent, actions } = this;
    return { title, body, silent, actions: actions.map(({ text = '' }) => text), open: this.#open };
  }
}

function openWithTitle(title: string): Notification {
  const found = shown.findLast((entry) => entry.title === title && entry.describe().open);
  if (!found) throw new Error(`No notification "${title}" is open`);
  return found;
}

export const notificationControls = {
  listNotifications: (): NotificationState[] => shown.map((entry) => entry.describe()),
  clickNotification(title: string): void {
    const notification = openWithTitle(title);
    notification.emit('click', new ShellEvent());
    notification.close();
  },
  dismissNotification: (title: string): void => openWithTitle(title).close(),
};
