import type { Clock } from '#shared/time/clock';
import { Refusal } from '../routes';
import { SMS_CODE } from '../seed';
import type { Captchas } from './captchas';

const MINUTE_MS = 60_000;
const BETWEEN_CODES_MS = MINUTE_MS;
const CODE_LIFE_MS = 5 * MINUTE_MS;
const WRONG_CODES_ALLOWED = 5;
/** How many codes a phone gets within an hour before a picture has to be read. */
const CODES_WITHOUT_CAPTCHA = 2;

interface Sent {
  /** When codes went out within the last hour, the newest last. */
  readonly atMs: readonly number[];
  /** How often the newest was answered wrongly; null once it has been used. */
  wrong: number | null;
}

/** The codes sent to phones, and the guards against sending and guessing too many. */
export class SmsCodes {
  readonly #sent = new Map<string, Sent>();

  constructor(
    private readonly clock: Clock,
    private readonly captchas: Captchas,
  ) {}

  send(phone: string, captcha: { token: string; text: string } | null): void {
    const now = this.clock.now();
    const before = this.#sent.get(phone)?.atMs ?? [];
    const lastHour = before.filter((atMs) => now - atMs < 60 * MINUTE_MS);
    if (lastHour.some((atMs) => now - atMs < BETWEEN_CODES_MS)) {
      throw new Refusal(429, 'one code a minute');
    }
    if (!captcha && lastHour.length >= CODES_WITHOUT_CAPTCHA) {
      throw new Refusal(400, '请先完成图形验证', { errorCode: 'CAPTCHA_REQUIRED' });
    }
    if (captcha && !this.captchas.isSolved(captcha.token, captcha.text)) {
      throw new Refusal(400, '图形验证码不正确', { errorCode: 'CAPTCHA_INVALID' });
    }
    this.#sent.set(phone, { atMs: [...lastHour, now], wrong: 0 });
  }

  /** Accepts a code once. */
  spend(phone: string, code: string): void {
    const sent = this.#sent.get(phone);
    const sentAtMs = sent?.atMs.at(-1);
    if (!sent || sentAtMs === undefined || sent.wrong === null) {
      throw new Refusal(400, '请先获取验证码');
    }
    if (this.clock.now() - sentAtMs >= CODE_LIFE_MS) {
      throw new Refusal(400, '验证码已过期，请重新获取');
    }
    if (sent.wrong >= WRONG_CODES_ALLOWED) {
      throw new Refusal(429, '错误次数过多，请重新获取验证码');
    }
    if (code !== SMS_CODE) {
      sent.wrong += 1;
      throw new Refusal(400, '验证码不正确');
    }
    sent.wrong = null;
  }
}
