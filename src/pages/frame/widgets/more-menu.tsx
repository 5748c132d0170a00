import { EllipsisOutlined } from '@ant-design/icons';
import { Button, Dropdown, type MenuProps } from 'antd';

interface MoreMenuProps {
  /** The button's name for screen readers. */
  label: string;
  items: NonNullable<MenuProps['items']>;
  disabled?: boolean;
}

/** The "…" behind which the rare actions of a row or a card wait. */
export function MoreMenu({ label, items, disabled = false }: MoreMenuProps) {
  return (
    <Dropdown
      menu={{ items }}
      trigger={['click']}
      placement="bottomRight"
      disabled={disabled}
      autoFocus
    >
      <Button
        type="text"
        size="small"
        icon={<EllipsisOutlined aria-hidden />}
        aria-label={label}
        aria-haspopup="menu"
      />
    </Dropdown>
  );
}
