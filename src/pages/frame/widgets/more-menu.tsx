import { EllipsisOutlined } from '@ant-design/icons';
import { Button, type MenuProps } from 'antd';
import { DropMenu } from './drop-menu';

interface MoreMenuProps {
  /** The button's name for screen readers. */
  label: string;
  items: NonNullable<MenuProps['items']>;
  disabled?: boolean;
}

/** The "…" behind which the rare actions of a row or a card wait. */
export function MoreMenu({ label, items, disabled = false }: MoreMenuProps) {
  return (
    <DropMenu items={items} placement="bottomRight" disabled={disabled}>
      <Button
        type="text"
        size="small"
        icon={<EllipsisOutlined aria-hidden />}
        aria-label={label}
        aria-haspopup="menu"
      />
    </DropMenu>
  );
}
