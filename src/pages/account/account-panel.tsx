/*
 * Draws the account panel from the user's profile: the person, phone, nickname, login providers,
 * and the ways out. Nearly every button just reports a task through `onTask`, and the owner has to
 * open what follows. The nickname is the exception: it is edited and saved within its own row. A
 * second, smaller panel stands in when nobody is signed in.
 */
import { LogoutOutlined } from '@ant-design/icons';
import { Button, type ButtonProps, Input } from 'antd';
import { type ReactNode, useId, useState } from 'react';
import { LOGIN_PROVIDERS, type UserProfile } from '#shared/api/session';
import { t } from '#shared/text/i18n';
import { isComposing } from '../frame/dom-events';
import { Note } from '../frame/widgets/note';
import { Tag } from '../frame/widgets/tag';
import { UserAvatar } from '../frame/widgets/user-avatar';
import type { AccountTask } from './account-dialogs';
import { useLoginProviders } from './providers/login-providers';
import { providerLabel } from './providers/provider-ways';
import { shownPhone } from './shown-phone';
import { useAccountChanges } from './use-account-changes';
import './account-panel.css';

interface AccountPanelProps {
  user: UserProfile;
  /**
   * Starts nothing by itself; the panel keeps no record of the task it has reported.
   */
  onTask(task: AccountTask): void;
}

/** Who is signed in, and what they can do with their account. */
export function AccountPanel({ user, onTask }: AccountPanelProps) {
  // Filtering `LOGIN_PROVIDERS`, not `offered`, keeps the rows in one fixed order. A provider's
  // flag in the profile is found by name, as its own name followed by `Bound`, so a new provider
  // needs such a field too.
  const offered = useLoginProviders();
  // What is bound can be unbound, also when the server offers it no longer.
  const providers = LOGIN_PROVIDERS.filter((one) => offered.includes(one) || user[`${one}Bound`]);
  return (
    <div className="qv-account" role="dialog" aria-label={t('layout.user.accountInfo')}>
      <div className="qv-account-person">
        <UserAvatar user={user} size={56} />
        <div>
          <p className="qv-account-name">{user.nickname || t('layout.user.nicknameUnset')}</p>
          <p>{shownPhone(user.phone)}</p>
        </div>
      </div>
      <Block title={t('layout.user.accountInfo')}>
        <Row
          label={t('layout.user.phone')}
          action={t('layout.user.change')}
          autoFocus
          onClick={() => onTask({ kind: 'change phone' })}
        >
          {shownPhone(user.phone)}
        </Row>
        <NicknameRow nickname={user.nickname} />
      </Block>
      {providers.length > 0 && (
        <Block title={t('layout.user.thirdParty')}>
          {providers.map((provider) => {
            const isBound = user[`${provider}Bound`];
            // Serves both as the kind of task and as the end of the button's text key: a bound
            // provider gives `unbind` and `layout.user.unbind`.
            const kind = isBound ? 'unbind' : 'bind';
            return (
              <Row
                key={provider}
                label={providerLabel(provider)}
                action={t(`layout.user.${kind}`)}
                onClick={() => onTask({ kind, provider })}
              >
                <Tag tone={isBound ? 'success' : 'neutral'}>
                  {t(isBound ? 'layout.user.bound' : 'layout.user.notBound')}
                </Tag>
              </Row>
            );
          })}
          <Note>{t('layout.user.bindHint')}</Note>
        </Block>
      )}
      <div>
        <Button
          block
          icon={<LogoutOutlined aria-hidden />}
          onClick={() => onTask({ kind: 'sign out' })}
        >
          {t('layout.user.logout')}
        </Button>
      </div>
      <div className="qv-account-danger">
        {t('layout.user.dangerZone')}
        <Button type="link" size="small" danger onClick={() => onTask({ kind: 'delete' })}>
          {t('layout.user.deleteAccount')}
        </Button>
      </div>
    </div>
  );
}

/** What the panel turns into when the session ends while it is open. */
export function SignedOutPanel({ onSignIn }: { onSignIn(): void }) {
  // Has the same class, role and label as `AccountPanel`, so it can take that panel's place
  // without seeming to be another dialog.
  return (
    <div className="qv-account" role="dialog" aria-label={t('layout.user.accountInfo')}>
      <div className="qv-account-signed-out">
        {t('layout.nav.notLoggedIn')}
        <Button type="primary" onClick={onSignIn}>
          {t('layout.user.goLogin')}
        </Button>
      </div>
    </div>
  );
}

function Block({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div>
      <h2>{title}</h2>
      {children}
    </div>
  );
}

/**
 * The picked props go to the row's button unchanged; `children` is the value shown between label
 * and button.
 */
interface RowProps extends Pick<ButtonProps, 'onClick' | 'autoFocus' | 'loading'> {
  label: string;
  action: string;
  children: ReactNode;
}

function Row({ label, action, children, ...button }: RowProps) {
  // Several rows may have buttons with the same words. Pointing each button at its row's label
  // lets a screen reader tell them apart, and that needs an id that is unique on the page.
  const labelId = useId();
  return (
    <div className="qv-account-row">
      <span id={labelId}>{label}</span>
      <div>{children}</div>
      <Button type="link" size="small" aria-describedby={labelId} {...button}>
        {action}
      </Button>
    </div>
  );
}

function NicknameRow({ nickname }: Pick<UserProfile, 'nickname'>) {
  const { rename } = useAccountChanges();
  // Undefined while the name is merely shown, an object while it is edited. Typing sets a new
  // object without `isSaving`, so the field is read-only during a save; otherwise a keystroke
  // would drop the mark.
  const [edit, setEdit] = useState<{ typed: string; isSaving?: true }>();
  const label = t('layout.user.nickname');

  async function act(): Promise<void> {
    // One button does two things: the first press opens the field with the present name, or empty
    // when there is none, and the next one saves.
    if (!edit) return setEdit({ typed: nickname ?? '' });
    // Enter still reaches a read-only field, so a second save has to be stopped here.
    if (edit.isSaving) return;
    setEdit({ ...edit, isSaving: true });
    // `edit` is still the object from before `isSaving` was set. When `rename` answers with
    // something falsy, putting it back ends the loading state and keeps the typed text for another
    // try; otherwise the field closes.
    setEdit((await rename(edit.typed)) ? undefined : edit);
  }

  // Enter saves like the button, except while `isComposing` says yes: that Enter belongs to the
  // input method, which is still putting characters together.
  return (
    <Row
      label={label}
      action={t(edit ? 'common.save' : 'layout.user.edit')}
      loading={edit?.isSaving ?? false}
      onClick={act}
    >
      {edit ? (
        <Input
          size="small"
          aria-label={label}
          autoFocus
          readOnly={edit.isSaving}
          value={edit.typed}
          onChange={({ target }) => setEdit({ typed: target.value })}
          onPressEnter={({ nativeEvent }) => isComposing(nativeEvent) || act()}
        />
      ) : (
        nickname || '-'
      )}
    </Row>
  );
}
