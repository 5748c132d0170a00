import { anyPage, event, floatingWindow, ownRule, trustedPage } from '#shared/bridge/rows';
import type { QuitConfirmRequest, QuitConfirmResult } from '#shared/interview/live-state';
import type { ShortcutConflict } from '#shared/prefs/shortcut-conflict';
import type { InflightQa } from '#shared/questions/qa-save';

/** The floating window, the shortcuts, and the question before quitting. */
export const floating = {
  requests: {
    /** Dormant: the core shows the window by itself. */
    'floating:show': trustedPage<[], void>(),
    'floating:hide': trustedPage<[], void>(),
    /**
     * Whether there is a floating window, and screen capture leaves it out.
     * Dormant: no page asks.
     */
    'floating:is-protected': trustedPage<[], boolean>(),
    /** Dormant: no page asks. */
    'floating:position': trustedPage<[], { x: number; y: number }>(),
    'screenshot:shortcut-conflict': anyPage<[], ShortcutConflict | undefined>(),
  },
  messages: {
    /** The page waits for a new shortcut to be typed, or does so no longer. */
    'shortcut:listening': trustedPage<[isListening: boolean]>(),
    'quit:confirm-shown': ownRule<[request: QuitConfirmRequest]>(),
    /** What the server may not have yet, and what no wait can save any more. */
    'quit:unsaved-rounds': floatingWindow<[{ interviewId: string; inflight: InflightQa[] }]>(),
    'quit:answer': ownRule<[result: QuitConfirmResult]>(),
  },
  events: {
    'interview:confirm-end': event<[]>(),
    'quit:confirm': event<[QuitConfirmRequest]>(),
    'quit:withdraw': event<[QuitConfirmRequest]>(),
    /** When the application quits, an end that fails is asked for again, and nobody is told to. */
    'quit:end-interview': event<[quits?: boolean]>(),
    'quit:hand-over-rounds': event<[]>(),
    'shortcut:toggle-pause': event<[]>(),
    'shortcut:mark-question': event<[]>(),
    'shortcut:conflict': event<[ShortcutConflict]>(),
  },
};
