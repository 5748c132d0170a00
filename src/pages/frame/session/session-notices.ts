import { message } from 'antd';
import { t } from '#shared/text/i18n';

/** Several requests may learn of one sign-out: the last notice takes the place of the others. */
const NOTICE_KEY = 'auth-kicked';

export function showSignedOutNotice(errorCode: string | undefined): void {
  const [content, duration] =
    errorCode === 'SESSION_REPLACED'
      ? ['您的账号已在其他设备登录，本设备已下线', 4]
      : ['登录已过期，请重新登录', 3];
  void message.warning({ key: NOTICE_KEY, content, duration });
}

export function showNotKeptNotice(): void {
  void message.warning({ key: 'auth-not-kept', content: t('auth.sessionNotKept'), duration: 6 });
}
