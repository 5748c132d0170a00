import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

/** In a smaller window a card would cover what it speaks of. */
const FLOATING_STRIP_MAX = { width: 680, height: 480 };
/** Dormant, like `shouldAutoStartLive`: the floating window starts no guide by itself. */
export const LIVE_GUIDE_DELAY_MS = 1500;
const MASK_GAP = 6;
const ANCHOR_POLL_MS = 100;
const ANCHOR_WAIT_MS = 3000;

const INTERRUPT_CAUSES = {
  question: 'question',
  countdown: 'countdown',
  screenshot: 'countdown',
  typing: 'typing',
  shortcut: 'shortcut',
  'end-confirm': 'end_confirm',
  expired: 'expired',
  'stt-error': 'stt_error',
} as const;

export type InterruptCause = (typeof INTERRUPT_CAUSES)[keyof typeof INTERRUPT_CAUSES];
export type InterviewHappening =
  | { type: keyof typeof INTERRUPT_CAUSES }
  | { type: 'stt-final'; speaker: 'interviewer' | 'me' }
  | { type: 'stt-partial' };
export type GuideDirection = 1 | -1;
type FloatingGuideMode = 'strip' | 'full';

type Rect = Readonly<Record<'left' | 'top' | 'width' | 'height', number>>;

/** Why the guide has to go, when what has happened needs the candidate. */
export function interruptCause(happening: InterviewHappening): InterruptCause | undefined {
  if (happening.type === 'stt-partial') return undefined;
  if (happening.type !== 'stt-final') return INTERRUPT_CAUSES[happening.type];
  return happening.speaker === 'interviewer' ? 'question' : undefined;
}

export function floatingGuideMode(width: number, height: number): FloatingGuideMode {
  return width < FLOATING_STRIP_MAX.width || height < FLOATING_STRIP_MAX.height ? 'strip' : 'full';
}

/** Dormant: the floating window shows its guide only when asked. */
export function shouldAutoStartLive(window: {
  phase: string;
  questionCount: number;
  interviewId: string | undefined;
  visible: boolean;
  settingsOpen: boolean;
  helpOpen: boolean;
}): boolean {
  const isQuiet = window.phase === 'idle' && window.questionCount === 0;
  const isInSight = window.visible && !window.settingsOpen && !window.helpOpen;
  return isQuiet && isInSight && Boolean(window.interviewId);
}

export function anchorVisible(
  rect: Rect | undefined,
  viewportW: number,
  viewportH: number,
): boolean {
  if (!rect || rect.width <= 0 || rect.height <= 0) return false;
  const { left, top, width, height } = rect;
  return top + height > 0 && left + width > 0 && top < viewportH && left < viewportW;
}

/** Where a run goes on from a step whose anchor hasn't come. */
export function missingStepTarget(current: number, direction: GuideDirection) {
  const way: GuideDirection = direction === -1 && current > 0 ? -1 : 1;
  return { index: current + way, direction: way };
}

/** Above or below a tall pane there is no room for the card. */
export function tallPlacement(rect: Rect | undefined, viewportW: number, viewportH: number) {
  if (!rect || rect.height <= viewportH / 2) return undefined;
  return rect.left + rect.width / 2 < viewportW / 2 ? 'right' : 'left';
}

/** The spotlight's margin, across and down. It never reaches past the window's edge. */
export function maskGapOffset(rect: Rect | undefined, gap = MASK_GAP): [number, number] {
  const within = (room = gap): number => Math.max(0, Math.min(gap, Math.floor(room)));
  return [within(rect?.left), within(rect?.top)];
}

interface AnchorWait {
  clock: Clock;
  probe(): boolean;
  onReady(): void;
  onMissing(): void;
  intervalMs?: number;
  timeoutMs?: number;
}

/** Looks at once, and then until the time is up. Gives the way to call it off. */
export function waitForAnchor(wait: AnchorWait): () => void {
  const { intervalMs = ANCHOR_POLL_MS, timeoutMs = ANCHOR_WAIT_MS } = wait;
  const timer = new Timer(wait.clock);
  function look(leftMs: number): void {
    const delayMs = Math.min(intervalMs, leftMs);
    if (wait.probe()) wait.onReady();
    else if (leftMs <= 0) wait.onMissing();
    else timer.set(delayMs, () => look(leftMs - delayMs));
  }
  look(timeoutMs);
  return () => timer.clear();
}
