import { event, floatingWindow, ownRule, trustedPage } from '#shared/bridge/rows';
import type {
  CaptureReply,
  ScreenshotAnalyzeChunk,
  ScreenshotAnalyzeDone,
  ScreenshotAnalyzeError,
  ScreenshotCaptureEvent,
  ScreenshotCountdownEvent,
  SelectionRect,
} from '#shared/screenshot/events';

/** Pictures of the screen, and the answers to them. */
export const screenshot = {
  requests: {
    'interview:cancel-auto-capture': trustedPage<
      [countdown?: { requestId?: string }],
      { ok: true }
    >(),
    'screenshot:select-region': floatingWindow<[], CaptureReply>(),
    'screenshot:capture-full': floatingWindow<[], CaptureReply>(),
    // Only the overlay's main frame may end a selection.
    'screenshot:region-selected': ownRule<[region: SelectionRect], CaptureReply>(),
    'screenshot:cancel-selection': ownRule<[], { ok: boolean }>(),
  },
  messages: {},
  events: {
    'screenshot:captured': event<[ScreenshotCaptureEvent]>(),
    'screenshot:chunk': event<[ScreenshotAnalyzeChunk]>(),
    'screenshot:done': event<[ScreenshotAnalyzeDone]>(),
    'screenshot:error': event<[ScreenshotAnalyzeError]>(),
    'screenshot:countdown': event<[ScreenshotCountdownEvent]>(),
    /** Also when it has run out, just before the capture. */
    'screenshot:countdown-cancelled': event<[{ requestId: string }]>(),
  },
};
