import { Button, Spin } from 'antd';
import { useEffect, useState } from 'react';
import { WECHAT_FRAME_SANDBOX } from '#shared/session/wechat-frame';
import { t } from '#shared/text/i18n';
import { tryCore } from '../../frame/bridge';
import { pageClock } from '../../frame/time/page-clock';
import { Note } from '../../frame/widgets/note';
import { ConsentLine } from '../consent-line';
import type { Scene, StepView } from './step-view';

const EMBEDDED_FRAME_SLOW_AFTER_MS = 8000;

/** WeChat's own page with the QR code shows inside the dialog. */
export function wechatView({ step, mode, onRestart }: Scene): StepView {
  const frame = {
    title: t(`auth.wechat.${mode}Title`),
    width: step.kind === 'verify' ? 400 : 348,
  };
  switch (step.kind) {
    case 'loading':
      return {
        ...frame,
        content: (
          <div className="qv-qr" aria-busy>
            <Loading />
          </div>
        ),
      };
    case 'waiting':
      return { ...frame, content: <QrStep address={step.address} mode={mode} /> };
    case 'failed':
      return {
        ...frame,
        content: <div role="alert">{step.text}</div>,
        footer: (
          <Button type="primary" onClick={onRestart}>
            {t(mode === 'bind' ? 'auth.wechat.reverify' : 'auth.wechat.refresh')}
          </Button>
        ),
      };
    default:
      return frame;
  }
}

function QrStep({ address, mode }: { address: string; mode: Scene['mode'] }) {
  const [reloads, setReloads] = useState(0);
  const openInBrowser = (): void => void tryCore('app:open-link', address);
  return (
    <div className="qv-qr-step">
      <QrFrame
        key={reloads}
        address={address}
        onReload={() => setReloads(reloads + 1)}
        onOpenInBrowser={openInBrowser}
      />
      <strong>{t(mode === 'bind' ? 'auth.wechat.scanToBind' : 'auth.wechat.scanToLogin')}</strong>
      <Button type="link" size="small" onClick={openInBrowser}>
        {t('auth.wechat.openInBrowser')}
      </Button>
      <ConsentLine prefix={t('auth.consent.prefixScan')} />
    </div>
  );
}

interface QrFrameProps {
  address: string;
  onReload(): void;
  onOpenInBrowser(): void;
}

function QrFrame({ address, onReload, onOpenInBrowser }: QrFrameProps) {
  const [state, setState] = useState<'loading' | 'slow' | 'ready'>('loading');
  useEffect(() => {
    if (state !== 'loading') return;
    const timer = pageClock.setTimeout(() => setState('slow'), EMBEDDED_FRAME_SLOW_AFTER_MS);
    return () => pageClock.clearTimeout(timer);
  }, [state]);

  return (
    <div className="qv-qr" aria-busy={state !== 'ready'}>
      <iframe
        title={t('auth.wechat.qrLabel')}
        src={address}
        sandbox={WECHAT_FRAME_SANDBOX}
        referrerPolicy="no-referrer"
        scrolling="no"
        onLoad={() => setState('ready')}
      />
      {state === 'loading' && <Loading />}
      {state === 'slow' && (
        <div role="status">
          {t('auth.wechat.qrSlow')}
          <Note>{t('common.qrFrame.slowHint')}</Note>
          <Button size="small" onClick={onReload}>
            {t('common.qrFrame.reload')}
          </Button>
          <Button type="link" size="small" onClick={onOpenInBrowser}>
            {t('common.qrFrame.openInBrowser')}
          </Button>
        </div>
      )}
    </div>
  );
}

function Loading() {
  return (
    <div role="status">
      <Spin />
      {t('auth.wechat.qrLoading')}
    </div>
  );
}
