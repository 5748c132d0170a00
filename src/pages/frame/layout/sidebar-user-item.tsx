import { RightOutlined } from '@ant-design/icons';
import type { ComponentProps } from 'react';
import type { UserProfile } from '#shared/api/session';
import { t } from '#shared/i18n';

interface SidebarUserItemProps extends ComponentProps<'button'> {
  /** None while nobody is signed in. */
  user?: UserProfile;
  active?: boolean;
}

/** The row at the foot of the sidebar. What opens a popover from it adds its own properties. */
export function SidebarUserItem({ user, active = false, ...button }: SidebarUserItemProps) {
  return (
    <button {...button} type="button" className="qv-app-user" data-active={active}>
      {user?.avatarUrl ? (
        <img className="qv-app-user-picture" src={user.avatarUrl} alt="" />
      ) : (
        <span className="qv-app-user-picture">{user?.nickname?.slice(0, 1)}</span>
      )}
      <span className="qv-app-user-name">{user ? user.nickname : t('layout.nav.notLoggedIn')}</span>
      {user && <RightOutlined />}
    </button>
  );
}
