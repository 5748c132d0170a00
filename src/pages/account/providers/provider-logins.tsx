/*
 * Lists the available providers as buttons and opens a `ProviderDialog` for the one that is
 * pressed. `chosen` steers the dialog: a provider opens it, null closes it. A finished login
 * closes the dialog, goes into the auth store and leads to the home page.
 */
import { App, Button } from 'antd';
import { useId, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import type { LoginProvider, LoginResult } from '#shared/api/session';
import { t } from '#shared/text/i18n';
import { useAuthStore } from '../../frame/session/auth-store';
import { useLoginProviders } from './login-providers';
import { ProviderDialog } from './provider-dialog';
import { ProviderIcon } from './provider-icon';
import { providerLabel } from './provider-ways';
import './providers.css';

/** The other ways to sign in, under the login form. */
export function ProviderLogins() {
  const { message } = App.useApp();
  const navigate = useNavigate();
  const providers = useLoginProviders();
  const titleId = useId();
  const [chosen, setChosen] = useState<LoginProvider | null>(null);
  // Comes after the hooks, since React needs the same ones on every render. Without providers the
  // whole group stays away, its heading included.
  if (providers.length === 0) return null;

  function onLoggedIn({ token, user, refreshToken }: LoginResult): void {
    setChosen(null);
    useAuthStore.getState().adoptLogin(token, user, refreshToken);
    message.success(t('auth.login.welcome'));
    // Replaces the login page's entry in the history, so going back doesn't lead to the form
    // again.
    navigate('/', { replace: true });
  }

  return (
    <fieldset className="qv-providers" aria-labelledby={titleId}>
      <p id={titleId}>{t('auth.login.otherMethods')}</p>
      <div>
        {providers.map((provider) => (
          <Button
            key={provider}
            icon={<ProviderIcon provider={provider} />}
            aria-label={t('auth.oauth.loginTitle', { label: providerLabel(provider) })}
            onClick={() => setChosen(provider)}
          >
            {providerLabel(provider)}
          </Button>
        ))}
      </div>
      <ProviderDialog
        provider={chosen}
        purpose={{ mode: 'login', onLoggedIn }}
        onClose={() => setChosen(null)}
      />
    </fieldset>
  );
}
