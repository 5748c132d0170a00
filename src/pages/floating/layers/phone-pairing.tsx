/*
 * Draws the pairing of a phone with the current interview: the QR code, the notice that no code
 * could be made, the question whether to let a device in, and the line shown while a phone is
 * linked. Everything comes from the state and callbacks of `usePhonePairing`; the dialogs keep no
 * state and report clicks through their props. `code`, `createFailed`, `confirm` and `linked` are
 * tested independently of one another.
 */
import { Button, QRCode } from 'antd';
import type { PendingPair } from '#shared/interview/phone-pair';
import { t } from '#shared/text/i18n';
import { useLiveState } from '../live/live-context';
import { QuietButton } from '../screen/quiet-button';
import { usePhonePairing } from './use-phone-pairing';
import { VeilDialog } from './veil-dialog';

/**
 * The last part of each system's text key. `as const` keeps the values as literals, so the key
 * built in `pairDeviceText` stays a union of exact strings.
 */
const SYSTEM_TEXTS = {
  iOS: 'osIos',
  Android: 'osAndroid',
  HarmonyOS: 'osHarmony',
  Windows: 'osWindows',
  macOS: 'osMac',
} as const;

/** Another interview begins unpaired. */
export function PhonePairing() {
  const interviewId = useLiveState((state) => state.interviewId);
  // The key remounts `Pairing` when the id changes, which throws away the reducer state and timers
  // of the interview before. Without an id nothing is mounted.
  return interviewId && <Pairing key={interviewId} interviewId={interviewId} />;
}

function Pairing({ interviewId }: { interviewId: string }) {
  const { state, dispatch, answer, disconnect, ...offer } = usePhonePairing(interviewId);
  const { code, confirm, linked } = state;
  return (
    <>
      {code && (
        <PairQrDialog pairUrl={code.pairUrl} onClose={() => dispatch({ type: 'qr-closed' })} />
      )}
      {offer.createFailed && (
        <PairCreateFailedDialog onRetry={offer.openQr} onClose={offer.dismissCreateFailed} />
      )}
      {confirm && (
        <PairConfirmDialog pending={confirm} onAnswer={(allow) => answer(allow, confirm.pairId)} />
      )}
      {linked && (
        <div className="qv-floating-paired">
          {t('floating.pair.linked')}
          <QuietButton onClick={disconnect}>{t('floating.pair.disconnect')}</QuietButton>
        </div>
      )}
    </>
  );
}

/**
 * The QR code holds `pairUrl`, while `copyLink` in the hook copies `linkUrl` of the same code.
 * Closing only dispatches an event; the dialog goes when the state no longer has a `code`.
 */
function PairQrDialog({ pairUrl, onClose }: { pairUrl: string; onClose: () => void }) {
  return (
    <VeilDialog
      layer="pairing"
      title={t('floating.pair.title')}
      buttons={<Button onClick={onClose}>{t('floating.pair.close')}</Button>}
    >
      <QRCode value={pairUrl} size={136} color="black" bgColor="white" />
      <ol>
        <li>{t('floating.pair.step1')}</li>
        <li>{t('floating.pair.step2')}</li>
        <li>{t('floating.pair.step3')}</li>
      </ol>
      <div>{t('floating.pair.validity')}</div>
      <div>{t('floating.pair.ownPhoneOnly')}</div>
      <div>{t('floating.pair.rules')}</div>
    </VeilDialog>
  );
}

/**
 * The fragment around the buttons adds no element of its own, so the retry button is the last
 * child of the dialog's foot, which `VeilDialog` focuses on opening.
 */
function PairCreateFailedDialog(props: { onRetry: () => void; onClose: () => void }) {
  return (
    <VeilDialog
      layer="pairing"
      title={t('floating.pair.title')}
      buttons={
        <>
          <Button onClick={props.onClose}>{t('floating.pair.close')}</Button>
          <Button type="primary" onClick={props.onRetry}>
            {t('floating.pair.retry')}
          </Button>
        </>
      }
    >
      {t('floating.pair.createFailed')}
    </VeilDialog>
  );
}

/**
 * It has no close button: it stays for as long as the state holds `confirm`. The parent adds the
 * `pairId` of this very request to the answer.
 */
function PairConfirmDialog(props: { pending: PendingPair; onAnswer: (allow: boolean) => void }) {
  return (
    <VeilDialog
      layer="pairing"
      title={t('floating.pair.confirmTitle')}
      buttons={
        <>
          <Button onClick={() => props.onAnswer(false)}>{t('floating.pair.deny')}</Button>
          <Button type="primary" onClick={() => props.onAnswer(true)}>
            {t('floating.pair.allow')}
          </Button>
        </>
      }
    >
      <div>{pairDeviceText(props.pending.device)}</div>
      <div>{t('floating.pair.confirmFoot')}</div>
    </VeilDialog>
  );
}

/**
 * For `iOS` with the browser `other`, the device is the text of `floating.pair.osIos` alone; a
 * known browser is added after a dot.
 */
function pairDeviceText({ os, browser }: PendingPair['device']): string {
  // Has to come first, since `SYSTEM_TEXTS` has no entry for `other`. The browser isn't mentioned
  // then, even if it is known.
  if (os === 'other') return t('floating.pair.confirmUnknown');
  const system = t(`floating.pair.${SYSTEM_TEXTS[os]}`);
  const device =
    browser === 'other' ? system : `${system} · ${t(`floating.pair.browser${browser}`)}`;
  return t('floating.pair.confirmBody', { device });
}
