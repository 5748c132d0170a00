/*
 * Shows the signed-in user with a popover that holds the logout button, or a plain row that leads
 * to the login page when there is no user. Logging out takes two steps: the button closes the
 * popover and asks for confirmation, and only a yes ends the session and opens the login page.
 */
import { App, Button, Popover } from 'antd';
import { useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { t } from '#shared/i18n';
import { useAuthStore } from '../session/auth-store';
import { SidebarUserItem } from './sidebar-user-item';

/** The foot of the sidebar: who is signed in, and the way out. */
export function SidebarAccount() {
  const user = useAuthStore((session) => session.user);
  const navigate = useNavigate();
  // Held here rather than left to the Popover, so that the logout button inside can close it.
  const [open, setOpen] = useState(false);
  if (!user) return <SidebarUserItem onClick={() => navigate('/login')} />;
  return (
    <Popover
      open={open}
      onOpenChange={setOpen}
      trigger="click"
      placement="rightBottom"
      arrow={false}
      destroyOnHidden
      content={<LogoutButton onClick={() => setOpen(false)} />}
    >
      <SidebarUserItem user={user} active={open} aria-expanded={open} />
    </Popover>
  );
}

function LogoutButton({ onClick }: { onClick: () => void }) {
  const { modal } = App.useApp();
  const navigate = useNavigate();
  const ask = (): void => {
    // Closes the popover first, so it doesn't stay open behind the question. This button goes with
    // it, but the dialog belongs to the surrounding App and remains.
    onClick();
    modal.confirm({
      title: t('layout.user.logoutTitle'),
      content: t('layout.user.logoutContent'),
      okText: t('layout.user.logoutOk'),
      cancelText: t('common.cancel'),
      onOk() {
        useAuthStore.getState().logout();
        navigate('/login');
      },
    });
  };
  return (
    <Button type="text" autoFocus onClick={ask}>
      {t('layout.user.logout')}
    </Button>
  );
}
