import { useId, useLayoutEffect } from 'react';
import { useCaptchaSlotStore } from './captcha-slots';
import { InlineCaptchaPanel } from './inline-captcha-panel';
import { useCaptchaPending } from './sms-captcha';

/** Every form that sends an SMS code has one, right under the field for the code. */
export function CaptchaSlot() {
  const id = useId();
  const isPending = useCaptchaPending();
  const isNewest = useCaptchaSlotStore(({ slots }) => slots.at(-1) === id);

  useLayoutEffect(() => {
    useCaptchaSlotStore.setState(({ slots }) => ({ slots: [...slots, id] }));
    return () =>
      useCaptchaSlotStore.setState(({ slots }) => ({ slots: slots.filter((slot) => slot !== id) }));
  }, [id]);

  return isPending && isNewest && <InlineCaptchaPanel />;
}
