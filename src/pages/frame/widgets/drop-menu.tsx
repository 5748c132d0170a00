import { Dropdown, type DropdownProps, type MenuProps } from 'antd';
import { type KeyboardEvent, type MouseEvent, useRef } from 'react';

interface DropMenuProps extends Pick<DropdownProps, 'placement' | 'disabled' | 'children'> {
  items: NonNullable<MenuProps['items']>;
}

/** A menu under the button inside it, which has the focus again when the menu closes. */
export function DropMenu({ items, ...rest }: DropMenuProps) {
  const button = useRef<HTMLElement>(null);
  return (
    <Dropdown
      ref={button}
      menu={{
        items,
        onKeyDown: keepFromButton,
        onKeyDownCapture: moveFocus,
        onMouseOver: focusPointed,
      }}
      trigger={['click']}
      autoFocus
      onOpenChange={(isOpen) => isOpen || button.current?.focus({ preventScroll: true })}
      {...rest}
    />
  );
}

/** The Enter that chooses closes the menu, and would press its button, which has the focus by then. */
function keepFromButton(event: KeyboardEvent): void {
  if (event.key === 'Enter') event.preventDefault();
}

/**
 * The kit would move the focus a frame after the key. On a busy page the next Enter comes sooner, and
 * would choose the item that was left.
 */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const menu = event.currentTarget;
  const items = [...menu.querySelectorAll('[role=menuitem]:not([aria-disabled=true])')];
  const at = items.indexOf(event.target as Element);
  const next = { ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: -1 }[event.key];
  if (at < 0 || next === undefined) return;
  event.preventDefault();
  event.stopPropagation();
  (items.at(next % items.length) as HTMLElement).focus();
}

/** The kit would only mark the item under the pointer, and Enter choose another. */
function focusPointed({ target }: MouseEvent): void {
  (target as Element).closest<HTMLElement>('[role=menuitem]')?.focus({ preventScroll: true });
}
