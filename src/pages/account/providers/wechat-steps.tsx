/*
 * Builds the look of the WeChat dialog for each step and watches over the embedded page with the
 * QR code. `wechatView` turns the step into title, width, content and footer; while the flow
 * waits, the content is `QrStep`, which puts the address into a `QrFrame`. The frame goes from
 * loading to ready, perhaps by way of slow, where people can reload it or open the address in the
 * browser.
 */
import { Button, Spin } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { WECHAT_FRAME_SANDBOX, wechatFrameAddress } from '#shared/session/wechat-frame';
import { t } from '#shared/text/i18n';
import { every } from '#shared/time/clock';
import { tryCore } from '../../frame/bridge';
import { pageClock } from '../../frame/time/page-clock';
import { Note } from '../../frame/widgets/note';
import { ConsentLine } from '../consent-line';
import type { Scene, StepView } from './step-view';

/**
 * After this long in loading, the hint with the ways out appears. The frame isn't stopped and can
 * still become ready.
 */
const EMBEDDED_FRAME_SLOW_AFTER_MS = 8000;
/** Nobody notices that the code was there so much earlier. */
const LOOK_AGAIN_MS = 100;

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
    // The dialog puts in the forms for `verify` and `phone` itself, and the flow shows a
    // `conflict` only for the other providers.
    default:
      return frame;
  }
}

function QrStep({ address, mode }: { address: string; mode: Scene['mode'] }) {
  // Part of the frame's `key`: raising it makes React drop the iframe and mount a new one that
  // starts in loading. The ticket, its address and its deadline stay the same.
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
  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(() => {
    // Ready is final: the cleanup has stopped the interval, and no new one starts. In slow the
    // looking goes on, so a late page still takes the hint away.
    if (state === 'ready') return;
    // The page goes on asking how far the scan is, so it may count as loaded only half a minute later.
    // But as soon as it has come, its document is closed to us.
    return every(pageClock, LOOK_AGAIN_MS, () => {
      // `contentDocument` is null once the frame holds a document of another origin. Without an
      // element, `?.` gives undefined, which isn't null and so doesn't pass for a loaded page.
      if (frame.current?.contentDocument === null) setState('ready');
    });
  }, [state]);
  useEffect(() => {
    if (state !== 'loading') return;
    // Runs only in loading. If the page comes after 3 seconds, the change to ready clears the
    // timer, and the hint never shows.
    const timer = pageClock.setTimeout(() => setState('slow'), EMBEDDED_FRAME_SLOW_AFTER_MS);
    return () => pageClock.clearTimeout(timer);
  }, [state]);

  return (
    <div className="qv-qr" aria-busy={state !== 'ready'}>
      <iframe
        ref={frame}
        title={t('auth.wechat.qrLabel')}
        src={wechatFrameAddress(address)}
        sandbox={WECHAT_FRAME_SANDBOX}
        referrerPolicy="no-referrer"
        scrolling="no"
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
