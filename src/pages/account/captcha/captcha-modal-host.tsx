import { CaptchaDialog } from './captcha-dialog';
import { useCaptchaSlotStore } from './captcha-slot';
import { useCaptchaPending } from './sms-captcha';

/** Shows the picture that a request for an SMS code waits for when the form that asked has gone. */
export function CaptchaModalHost() {
  const isPending = useCaptchaPending();
  const hasSlot = useCaptchaSlotStore(({ slots }) => slots.length > 0);
  return isPending && !hasSlot && <CaptchaDialog />;
}
