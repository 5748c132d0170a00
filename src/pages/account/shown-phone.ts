import { maskPhone } from '#shared/session/mask-phone';

/** An account's phone as its pages show it. */
export const shownPhone = (phone: string | null | undefined): string =>
  phone ? maskPhone(phone) : '-';
