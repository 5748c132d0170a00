import type { Rectangle } from 'electron';
import type { Protocol } from '../chromium/connection';
import type { DialogState } from '../system/dialog';
import type { NotificationState } from '../system/notification';
import type { TrayState } from '../system/tray';
import type { Copy } from './copied-text';

/** What passes between the viewer's page and its server. */

export interface DeskWindow {
  id: number;
  bounds: Rectangle;
  opacity: number;
}

/** What a screen would show now. */
export interface Desk {
  /** The lowest first. */
  windows: DeskWindow[];
  tray: TrayState | undefined;
  /** The box that has waited longest. */
  dialog: (DialogState & { id: number }) | undefined;
  /** What the application has saved for the person. */
  exports: { id: number; name: string }[];
  /** Only for a page that doesn't know it yet. */
  copied: Copy | null;
  notifications: NotificationState[];
  shortcuts: string[];
  /** What the application would have opened in the system's browser. */
  links: string[];
}

export type WindowInput =
  | { kind: 'mouse'; event: Protocol.Input.dispatchMouseEventParameters }
  | { kind: 'key'; event: Protocol.Input.dispatchKeyEventParameters }
  | { kind: 'text'; text: string };

/** What a person does at the desk. */
export type Deed =
  | { kind: 'input'; windowId: number; input: WindowInput }
  | { kind: 'move'; windowId: number; x: number; y: number }
  | { kind: 'tray'; label: string }
  /** A button, or the numbers of the files that were sent; none where one is to be saved. */
  | { kind: 'dialog'; id: number; answer: string | number[] }
  | { kind: 'notification'; title: string }
  | { kind: 'shortcut'; keys: string };
