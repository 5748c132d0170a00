import { Dropdown, type DropdownProps, type MenuProps } from 'antd';
import { type KeyboardEvent, useRef } from 'react';

interface DropMenuProps extends Pick<DropdownProps, 'placement' | 'disabled' | 'children'> {
  items: NonNullable<MenuProps['items']>;
}

/** A menu under the button inside it, which has the focus again when the menu closes. */
export function DropMenu({ items, ...rest }: DropMenuProps) {
  const button = useRef<HTMLElement>(null);
  return (
    <Dropdown
      ref={button}
      menu={{ items, onKeyDown: keepFromButton }}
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
