import { RightOutlined } from '@ant-design/icons';
import type { ComponentProps } from 'react';
import type { UserProfile } from '#shared/api/session';
import { t } from '#shared/text/i18n';
import { UserAvatar } from '../widgets/user-avatar';

interface SidebarUserItemProps extends ComponentProps<'button'> {
  /** None while nobody is signed in. */
  user?: UserProfile;
  active?: boolean;
}

/** The row at the foot of the sidebar. What opens a popover from it adds its own properties. */
export function SidebarUserItem({ user, active = false, ...button }: SidebarUserItemProps) {
  return (
    <button {...button} type="button" className="qv-app-user" data-active={active}>
      <UserAvatar user={user} size={36} />
      <span className="qv-app-user-name">
        {user ? user.nickname || t('layout.user.nicknameUnset') : t('layout.nav.notLoggedIn')}
      </span>
      {user && <RightOutlined aria-hidden />}
    </button>
  );
}
