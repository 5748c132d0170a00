/*
 * Plays the system's notification centre with a set at module level: show() puts the object in,
 * close() or a click takes it out, and the controls read what is left.
 */
import type { NotificationConstructorOptions } from 'electron';
import { needReady } from '../ready';
import { ShellEvent, strictEmitter } from '../strict';

export interface NotificationState {
  title: string;
  body: string;
  silent: boolean;
}

/** What lies in the system's notification centre, the oldest first. */
const shown = new Set<Notification>();

export class Notification extends strictEmitter('Notification', [
  'show',
  'click',
  'close',
  'failed',
]) {
  static isSupported(): boolean {
    return true;
  }

  readonly title: string;
  readonly body: string;
  readonly silent: boolean;

  constructor({ title = '', body = '', silent = false }: NotificationConstructorOptions = {}) {
    super();
    needReady('Notification');
    this.title = title;
    this.body = body;
    this.silent = silent;
  }

  show(): void {
    shown.add(this);
    // Emitted in a later turn, so a listener added right after show() still hears it.
    setImmediate(() => this.emit('show', new ShellEvent()));
  }

  close(): void {
    // delete() tells whether it was there, so closing one that was never shown, or was clicked
    // away, emits nothing.
    if (shown.delete(this)) setImmediate(() => this.emit('close', new ShellEvent()));
  }
}

export const notificationControls = {
  listNotifications: (): NotificationState[] =>
    [...shown].map(({ title, body, silent }) => ({ title, body, silent })),
  /** A click takes it out of the notification centre. */
  clickNotification(title: string): void {
    // Titles may repeat; the one that entered the set last is taken.
    const notification = [...shown].findLast((one) => one.title === title);
    if (!notification) throw new Error(`No notification "${title}" is shown`);
    shown.delete(notification);
    notification.emit('click', new ShellEvent());
  },
};
