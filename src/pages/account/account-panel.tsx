import { LogoutOutlined } from '@ant-design/icons';
import { App, Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import type { UserProfile } from '#shared/api/session';
import { t } from '#shared/text/i18n';
import { useAuthStore } from '../frame/session/auth-store';
import { UserAvatar } from '../frame/widgets/user-avatar';
import './account-panel.css';
import { maskPhone } from '#shared/session/mask-phone';

interface AccountPanelProps {
  user: UserProfile;
  onClose: () => void;
}

/** Who is signed in, and what they can do with their account. */
export function AccountPanel({ user, onClose }: AccountPanelProps) {
  const { modal } = App.useApp();
  const navigate = useNavigate();

  const confirmLogout = (): void => {
    onClose();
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
    <div className="qv-account" role="dialog" aria-label={t('layout.user.accountInfo')}>
      <div className="qv-account-person">
        <UserAvatar user={user} size={56} />
        <div>
          <p className="qv-account-name">{user.nickname || t('layout.user.nicknameUnset')}</p>
          <p>{user.phone ? maskPhone(user.phone) : '-'}</p>
        </div>
      </div>
      <Button
        type="text"
        block
        icon={<LogoutOutlined aria-hidden />}
        autoFocus
        onClick={confirmLogout}
      >
        {t('layout.user.logout')}
      </Button>
    </div>
  );
}
