import { Dropdown, type DropdownProps, type MenuProps } from 'antd';
import { useRef } from 'react';

interface DropMenuProps extends Pick<DropdownProps, 'placement' | 'disabled' | 'children'> {
  items: NonNullable<MenuProps['items']>;
}

/** A menu under the button inside it, which has the focus again when the menu closes. */
export function DropMenu({ items, ...rest }: DropMenuProps) {
  const button = useRef<HTMLElement>(null);
  return (
    <Dropdown
      ref={button}
      menu={{ items }}
      trigger={['click']}
      autoFocus
      onOpenChange={(isOpen) => isOpen || button.current?.focus({ preventScroll: true })}
      {...rest}
    />
  );
}
