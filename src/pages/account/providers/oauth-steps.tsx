/*
 * Turns a step of signing in with or binding a provider into what the dialog shows: title, content
 * and footer. The step's kind picks the view, the mode picks the wording, and the scene's
 * callbacks restart or close. Nothing is fetched or decided here; while the person is in the
 * browser, a small component counts down to the deadline and can open the page again.
 */
import { ExclamationCircleFilled } from '@ant-design/icons';
import { Button, Spin } from 'antd';
import type { OAuthProvider } from '#shared/api/session';
import { formatCountdown } from '#shared/session/ticket-poll';
import { t } from '#shared/text/i18n';
import { tryCore } from '../../frame/bridge';
import { useNow } from '../../frame/hooks/use-now';
import { ConsentLine } from '../consent-line';
import { ProviderIcon } from './provider-icon';
import { providerLabel } from './provider-ways';
import type { Scene, StepView } from './step-view';

/** The provider's page is in the system's browser; the dialog says what is being waited for. */
export function oauthView(provider: OAuthProvider, scene: Scene): StepView {
  const { step, mode, onRestart, onClose } = scene;
  const label = providerLabel(provider);
  const heading = t(`auth.oauth.${mode}Title`, { label });
  // The part that all views share. Each view spreads it first and then adds to it or replaces its
  // title.
  const frame = {
    width: 400,
    title: (
      <span className="qv-provider-title">
        <ProviderIcon provider={provider} />
        {heading}
      </span>
    ),
  };
  // One shape for all that went wrong: the red title replaces the provider's, the text is
  // announced as an alert, and a single button leads on.
  const trouble = (title: string, text: string, button: string, onClick: () => void): StepView => ({
    ...frame,
    title: (
      <span className="qv-provider-title" data-danger>
        <ExclamationCircleFilled aria-hidden />
        {title}
      </span>
    ),
    content: (
      <div className="qv-provider-trouble" role="alert">
        {text}
      </div>
    ),
    footer: (
      <Button type="primary" onClick={onClick}>
        {button}
      </Button>
    ),
  });

  switch (step.kind) {
    case 'loading':
      return { ...frame, content: <div role="status">{t('auth.oauth.opening', { label })}</div> };
    // Passes the step's address and deadline on by spreading it, so their names must stay those of
    // the component's props.
    case 'waiting':
      return {
        ...frame,
        content: <Waiting {...step} label={label} mode={mode} onClose={onClose} />,
      };
    case 'conflict':
      // The kind of conflict is read off its text. With the short wording in it, the dialog
      // explains that the account is bound elsewhere; otherwise it shows the text itself under the
      // usual heading. Either way the button only closes, as a new try isn't offered.
      return step.text.includes(t('auth.oauth.conflictShort'))
        ? trouble(
            t('auth.oauth.boundElsewhere', { label }),
            t('auth.oauth.conflictDetail', { label }),
            t('auth.gotIt'),
            onClose,
          )
        : trouble(heading, step.text, t('auth.gotIt'), onClose);
    case 'failed': {
      // Only the button's label depends on whether the time ran out; both labels start the step
      // anew.
      const hasExpired = step.text.includes(t('auth.oauth.statusExpired'));
      const again = t(hasExpired ? 'auth.oauth.restart' : 'common.retry');
      return trouble(heading, step.text, again, onRestart);
    }
    // Any other kind of step shows the title alone, without content or footer.
    default:
      return frame;
  }
}

interface WaitingProps extends Pick<Scene, 'mode' | 'onClose'> {
  label: string;
  /**
   * The reopen button hands this same address to the core again; it doesn't start another attempt
   * or extend the deadline.
   */
  address: string;
  deadlineMs: number;
}

function Waiting({ label, mode, address, deadlineMs, onClose }: WaitingProps) {
  // The deadline is a point in time in milliseconds, on the clock that useNow reads. With a
  // deadline of 500000 and a now of 440000, 60000 are left to be formatted.
  const time = formatCountdown(deadlineMs - useNow(1000));
  return (
    <div className="qv-account-form">
      <p>{t(mode === 'bind' ? 'auth.oauth.openedBind' : 'auth.oauth.openedLogin', { label })}</p>
      <div className="qv-provider-waiting">
        <Spin size="small" />
        <span role="status">{t('auth.oauth.waiting', { label })}</span>
        <span role="timer">{t('auth.oauth.expiresIn', { time })}</span>
      </div>
      <Button block onClick={() => tryCore('app:open-link', address)}>
        {t('auth.oauth.reopen')}
      </Button>
      <Button type="text" block onClick={onClose}>
        {t('common.cancel')}
      </Button>
      {mode === 'login' && <ConsentLine prefix={t('auth.consent.prefixAuthorize')} />}
    </div>
  );
}
