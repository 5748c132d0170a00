/** What the page's side of the bridge and the core say to each other. Payloads are wire texts. */

type OnPort = { kind: 'port'; port: number; data: string };

export type FromPage =
  | OnPort
  | { kind: 'send'; channel: string; args: string }
  | { kind: 'invoke'; id: number; channel: string; args: string }
  | { kind: 'context-menu'; params: string }
  | { kind: 'preload-error'; error: string };

export type ToPage =
  | OnPort
  | { kind: 'event'; channel: string; args: string; ports: number[] }
  | { kind: 'reply'; id: number; value: string }
  | { kind: 'refusal'; id: number; message: string };

/** A key that the core may swallow before the page sees it. */
export interface KeyQuestion {
  type: 'keyDown' | 'keyUp';
  key: string;
  code: string;
  isAutoRepeat: boolean;
  isComposing: boolean;
  shift: boolean;
  control: boolean;
  alt: boolean;
  meta: boolean;
  location: number;
  modifiers: string[];
}

/** The world of its own in which the bridge script runs, out of reach of the page's code. */
export const BRIDGE_WORLD = 'stand-in-shell-bridge';
/** What the bridge's world calls to reach the core. */
export const POST_BINDING = 'standInShellPost';
/** What the core calls in the bridge's world. */
export const RECEIVE_FUNCTION = 'standInShellReceive';
/** A request for this file is never made: the core answers it, while the page waits. */
export const KEY_QUESTION_PATH = '/stand-in-shell/before-input';
