import { useId, useLayoutEffect } from 'react';
import { create } from 'zustand';
import { InlineCaptchaPanel } from './inline-captcha-panel';
import { useCaptchaPending } from './sms-captcha';

/** The places in open forms where a picture can be shown, the newest last. */
export const useCaptchaSlotStore = create<{ slots: readonly string[] }>(() => ({ slots: [] }));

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
