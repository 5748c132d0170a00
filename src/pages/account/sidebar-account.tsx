import { Popover } from 'antd';
import { useRef, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { SidebarUserItem } from '../frame/layout/sidebar-user-item';
import { useAuthStore } from '../frame/session/auth-store';
import { AccountDialogs, type AccountTask } from './account-dialogs';
import { AccountPanel, SignedOutPanel } from './account-panel';

/** Into the page, clear of the sidebar's edge. */
const BESIDE_SIDEBAR = { offset: [20, 0] };
/** The panel's lines reach from edge to edge. */
const UNPADDED = { container: { padding: 0 } };

/** The foot of the sidebar: who is signed in, and the way to their account. */
export function SidebarAccount() {
  const user = useAuthStore((session) => session.user);
  const navigate = useNavigate();
  const row = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const [task, setTask] = useState<AccountTask | null>(null);

  const changeOpen = (isOpen: boolean): void => {
    setOpen(isOpen);
    // What had the focus goes with the panel; whoever works by keyboard is back where they were.
    if (!isOpen) row.current?.focus();
  };
  const begin = (next: AccountTask): void => {
    changeOpen(false);
    setTask(next);
  };
  const goToLogin = (): void => {
    setOpen(false);
    navigate('/login');
  };

  if (!user && !open) return <SidebarUserItem onClick={goToLogin} />;
  return (
    <>
      <Popover
        open={open}
        onOpenChange={changeOpen}
        trigger="click"
        placement="rightBottom"
        align={BESIDE_SIDEBAR}
        styles={UNPADDED}
        arrow={false}
        destroyOnHidden
        content={
          user ? (
            <AccountPanel user={user} onTask={begin} />
          ) : (
            <SignedOutPanel onSignIn={goToLogin} />
          )
        }
      >
        <SidebarUserItem ref={row} {...(user && { user })} active={open} aria-expanded={open} />
      </Popover>
      {user && <AccountDialogs user={user} task={task} onDone={() => setTask(null)} />}
    </>
  );
}
