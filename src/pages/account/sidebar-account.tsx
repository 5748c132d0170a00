import { Popover } from 'antd';
import { useRef, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { SidebarUserItem } from '../frame/layout/sidebar-user-item';
import { useAuthStore } from '../frame/session/auth-store';
import { AccountPanel } from './account-panel';

/** Into the page, clear of the sidebar's edge. */
const BESIDE_SIDEBAR = { offset: [20, 0] };

/** The foot of the sidebar: who is signed in, and the way to their account. */
export function SidebarAccount() {
  const user = useAuthStore((session) => session.user);
  const navigate = useNavigate();
  const row = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  if (!user) return <SidebarUserItem onClick={() => navigate('/login')} />;

  const changeOpen = (isOpen: boolean): void => {
    setOpen(isOpen);
    // What had the focus goes with the panel; whoever works by keyboard is back where they were.
    if (!isOpen) row.current?.focus();
  };
  return (
    <Popover
      open={open}
      onOpenChange={changeOpen}
      trigger="click"
      placement="rightBottom"
      align={BESIDE_SIDEBAR}
      arrow={false}
      destroyOnHidden
      content={<AccountPanel user={user} onClose={() => changeOpen(false)} />}
    >
      <SidebarUserItem ref={row} user={user} active={open} aria-expanded={open} />
    </Popover>
  );
}
