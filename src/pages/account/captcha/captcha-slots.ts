import { create } from 'zustand';

/** The places in open forms where a picture can be shown, by their ids, the newest last. */
export const useCaptchaSlotStore = create<{ slots: readonly string[] }>(() => ({ slots: [] }));
