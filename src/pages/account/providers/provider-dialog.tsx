/*
 * Shows the login or binding at one provider as a dialog whose content follows the step that a
 * `ProviderFlow` reports. The flow calls `show` with each new step, and the step picks the phone
 * form, the check of the own phone, or the view from `wechatView` or `oauthView`. What people do
 * goes back to the flow through `bindPhone`, `start` and `restart`. Closing only tells the parent;
 * once `open` has turned false, the effect closes the flow.
 */
import { MobileOutlined } from '@ant-design/icons';
import { App } from 'antd';
import { useEffect, useState } from 'react';
import type { LoginProvider } from '#shared/api/session';
import { t } from '#shared/text/i18n';
import { useLatest } from '../../frame/hooks/use-latest';
import { useOpening } from '../../frame/hooks/use-opening';
import { useAuthStore } from '../../frame/session/auth-store';
import { pageClock } from '../../frame/time/page-clock';
import { Dialog } from '../../frame/widgets/dialog';
import { shownPhone } from '../shown-phone';
import { useCodeRequest } from '../use-code-request';
import { oauthView } from './oauth-steps';
import { OwnPhoneCheck } from './own-phone-check';
import { PhoneBindingForm } from './phone-binding-form';
import { ProviderFlow, type ProviderPurpose, type ProviderStep } from './provider-flow';
import { providerLabel } from './provider-ways';
import { wechatView } from './wechat-steps';
import './providers.css';

interface ProviderDialogProps {
  /** It is open while it has one. */
  provider: LoginProvider | null;
  purpose: ProviderPurpose;
  onClose(): void;
}

/** Signs in with the account of another provider, or binds one to the account that is signed in. */
export function ProviderDialog({ provider, ...rest }: ProviderDialogProps) {
  // `provider` is null once the dialog closes, so `open` is passed apart from `subject`. A changed
  // `key` mounts `Opening` anew, and with it come a new flow, step and code request.
  const { subject, key } = useOpening(provider);
  return subject && <Opening key={key} open={provider !== null} provider={subject} {...rest} />;
}

function Opening(props: ProviderDialogProps & { provider: LoginProvider; open: boolean }) {
  const { open, provider, purpose, onClose } = props;
  const { flow, step } = useProviderFlow(provider, purpose, open);
  const ownPhone = useAuthStore(({ user }) => user?.phone);
  // Held here, so that a wrong code doesn't start the wait for the next one anew.
  const ownCode = useCodeRequest(ownPhone ?? '');
  const label = providerLabel(provider);

  // This dialog gets neither `closeOnVeil` nor `onClose`: the form's cancel link is the way out
  // that is handed on.
  if (step.kind === 'phone') {
    const title = (
      <span className="qv-provider-title">
        <MobileOutlined aria-hidden />
        {t('auth.phoneBind.title')}
      </span>
    );
    return (
      <Dialog open={open} title={title} width={provider === 'wechat' ? 400 : 440}>
        <PhoneBindingForm
          label={label}
          onSubmit={(phone, code) => flow.bindPhone(step.bindingToken, phone, code)}
          onCancel={onClose}
        />
      </Dialog>
    );
  }

  const scene = { step, mode: purpose.mode, onRestart: () => flow.restart(), onClose };
  // `content` is split off because the verify step puts the phone check in its place, while title,
  // width and footer still come from the view.
  const { content, ...frame } =
    provider === 'wechat' ? wechatView(scene) : oauthView(provider, scene);
  return (
    <Dialog open={open} closeOnVeil onClose={onClose} {...frame}>
      {step.kind === 'verify' ? (
        <OwnPhoneCheck request={ownCode} onNext={(code) => flow.start(code)}>
          {t(`auth.${provider === 'wechat' ? 'wechat' : 'oauth'}.verifyOwnPhone`, {
            phone: shownPhone(ownPhone),
            label,
          })}
        </OwnPhoneCheck>
      ) : (
        content
      )}
    </Dialog>
  );
}

function useProviderFlow(provider: LoginProvider, purpose: ProviderPurpose, open: boolean) {
  const { message } = App.useApp();
  // The flow is made once, but the parent may pass a new purpose with each render. Read through
  // `useLatest`, the flow gets the current callbacks.
  const latestPurpose = useLatest(purpose);
  const [step, show] = useState<ProviderStep>({ kind: 'loading' });
  const [flow] = useState(
    () =>
      new ProviderFlow({
        provider,
        clock: pageClock,
        purpose: latestPurpose,
        show,
        complain: (text) => void message.error(text),
      }),
  );
  useEffect(() => {
    if (!open) return;
    flow.open();
    // Runs when `open` turns false and also on unmount, so whatever a running poll still brings is
    // dropped.
    return () => flow.close();
  }, [flow, open]);
  return { flow, step };
}
