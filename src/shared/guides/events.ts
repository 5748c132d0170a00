/*
 * Keeps the latest guide events of a page, each with its name, a timestamp from the injected clock
 * and its props. The event map ties a name to its own props, and `push` uses it to refuse a
 * mismatched pair at compile time. Once stored, an entry's props are a plain union, no longer tied
 * to its name.
 */
import type { HelpVia } from './keys';
import type { GuideDefinition, GuideId, GuideSurface } from './registry';
import type { InterruptCause } from './tour';

const DEFAULT_CAPACITY = 200;

export type GuideSwitchPlace = 'bubble' | 'settings' | 'help_panel';
export type GuideDismissal = 'close' | 'button' | 'esc';

interface GuideEvents {
  guide_shown: {
    guideId: GuideId;
    version: number;
    occasionType: GuideDefinition['occasion'];
    mode: 'manual' | 'delta' | 'full';
    surface: GuideSurface;
  };
  guide_step_viewed: { guideId: GuideId; stepId: string; index: number; total: number };
  guide_completed: { guideId: GuideId; version: number; durationMs: number };
  guide_dont_remind: { guideId: GuideId; from: GuideSwitchPlace };
  guide_reenabled: { guideId: GuideId; from: GuideSwitchPlace };
  guide_dismissed: { guideId: GuideId; stepId: string; via: GuideDismissal };
  guide_step_skipped: { guideId: GuideId; stepId: string; reason: 'anchor_missing' };
  guide_interrupted: { guideId: GuideId; stepId: string; cause: InterruptCause };
  guide_center_action: { action: 'view_now' | 'resume_all' | 'pause_all' | 'reset_all' };
  help_panel_opened: { via: HelpVia };
}

interface GuideEvent {
  name: keyof GuideEvents;
  ts: number;
  props: GuideEvents[keyof GuideEvents];
}

export type GuideEventBuffer = ReturnType<typeof createGuideEventBuffer>;

/** What last happened to the guides of a page. It stays in memory: nothing sends or stores it. */
export function createGuideEventBuffer(now: () => number, capacity = DEFAULT_CAPACITY) {
  let events: GuideEvent[] = [];
  return {
    push<Name extends keyof GuideEvents>(name: Name, props: GuideEvents[Name]): void {
      // Slicing from the end drops the oldest: at a capacity of 200, the 201st push leaves events
      // 2 to 201. The capacity must be at least 1, because `slice(-0)` cuts nothing.
      events = [...events, { name, ts: now(), props }].slice(-capacity);
    },
    // A new array, so a caller may sort or trim it without touching the buffer; the event objects
    // in it are shared.
    list: (): GuideEvent[] => [...events],
    clear(): void {
      events = [];
    },
  };
}
