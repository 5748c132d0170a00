import type { Rectangle } from 'electron';
import type { Protocol } from '../chromium/connection';
import type { DialogState } from '../system/dialog';
import type { NotificationState } from '../system/notification';
import type { TrayState } from '../system/tray';

/** What passes between the viewer's page and its server. */

export interface DeskWindow {
  id: number;
  bounds: Rectangle;
  opacity: number;
  focused: boolean;
}

/** What a screen would show now. */
export interface Desk {
  /** The lowest first. */
  windows: DeskWindow[];
  tray?: TrayState | undefined;
  /** The box that has waited longest. */
  dialog?: (DialogState & { id: number }) | undefined;
  notifications: NotificationState[];
  shortcuts: string[];
  /** What the application would have opened in the system's browser. */
  links: string[];
  /** What was copied since the last look. */
  copied: string;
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
  | { kind: 'dialog'; id: number; answer: string }
  | { kind: 'notification'; title: string }
  | { kind: 'shortcut'; keys: string };
