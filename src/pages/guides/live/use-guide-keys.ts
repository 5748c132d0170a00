import type { RefObject } from 'react';
import { guideYieldsKey } from '#shared/guides/keys';
import { useWindowEvent } from '../../frame/dom-events';
import { isKitOverlayOpen, keyActionOf } from '../key-action';
import type { GuideRun } from '../use-guide';

/** The menu of the transcript, and what comes up over chosen words of an answer. */
const FLOATING_POPUP_SELECTOR = '.qv-transcript-menu, .qv-answer-popup';

/** The keys of a card or a strip, for as long as it is shown. It hears them before the window does. */
export function useGuideKeys(run: GuideRun, container: RefObject<HTMLElement | null>): void {
  function onKeyDown(event: KeyboardEvent): void {
    const action = keyActionOf(event);
    const card = container.current;
    if (!run.open || !action || !card || isKitOverlayOpen({ besides: card })) return;
    const inside = event.target instanceof Node && card.contains(event.target);
    const floatingPopupOpen = document.querySelector(FLOATING_POPUP_SELECTOR) !== null;
    if (guideYieldsKey({ surface: 'floating', inside, action, floatingPopupOpen })) return;

    event.preventDefault();
    event.stopImmediatePropagation();
    if (action === 'close') run.skip('esc');
    else run[action]();
  }
  useWindowEvent('keydown', onKeyDown, { first: true });
}
