import { lazy, Suspense } from 'react';
import { useCaptchaSlotStore } from './captcha-slots';
import { useCaptchaPending } from './sms-captcha';

/** Hardly anybody meets it, so no window carries it from the start. */
const CaptchaDialog = lazy(async () => ({
  default: (await import('./captcha-dialog')).CaptchaDialog,
}));

/** Shows the picture that a request for an SMS code waits for when the form that asked has gone. */
export function CaptchaModalHost() {
  const isPending = useCaptchaPending();
  const hasSlot = useCaptchaSlotStore(({ slots }) => slots.length > 0);
  return <Suspense fallback={null}>{isPending && !hasSlot && <CaptchaDialog />}</Suspense>;
}
