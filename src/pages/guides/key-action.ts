import { type GuideKeyAction, guideKeyAction } from '#shared/guides/keys';
import { isComposing, isWithin } from '../frame/dom-events';

const BUTTONS = 'button, [role=button], a[href], input[type=checkbox], input[type=radio]';
const FIELDS = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';
const KIT_OVERLAYS = `.ant-modal-wrap, .ant-drawer-open, .ant-dropdown, .ant-popover, .ant-select-dropdown,
  .ant-picker-dropdown, .ant-cascader-dropdown, .ant-image-preview, .qv-lightbox`;

/** What a key asks of a guide, given where it was pressed. */
export function keyActionOf(event: KeyboardEvent): GuideKeyAction | undefined {
  const targetButton = isWithin(event.target, BUTTONS);
  const targetEditable = !targetButton && isWithin(event.target, FIELDS);
  return guideKeyAction({
    key: event.key,
    isComposing: isComposing(event),
    targetEditable,
    targetButton,
  });
}

/** Whether a dialog, a menu or the like is open. Escape is then meant for that. */
export function isKitOverlayOpen({ besides }: { besides?: Element } = {}): boolean {
  return [...document.querySelectorAll(KIT_OVERLAYS)].some((overlay) => {
    const isOwn = besides && (overlay.contains(besides) || besides.contains(overlay));
    const isHidden = [...overlay.classList].some((name) => name.endsWith('-hidden'));
    return !isOwn && !isHidden && overlay.getClientRects().length > 0;
  });
}
