import { changeEndIn } from './change';
import { movedPlaceIn } from './place';

/** Above a mail that was answered or passed on. */
const MAIL_HEAD =
  /^(?:\W*(?:原始邮件|发件人|from:|original message)|.*写道:|on .{1,99}\n?.{0,99}wrote:)/gim;

/** A letter may hold those that it answers. The newest comes first. */
export function mailsIn(text: string): string[] {
  return text.replace(MAIL_HEAD, '\f$&').split('\f');
}

/** The newest that speaks of a time counts, and with it a newer one that only moves the place. */
export function newestMail(text: string): string {
  const mails = mailsIn(text);
  const at = mails.findIndex((mail) => /\d:\d\d/.test(mail) || changeEndIn(mail) > 0);
  const move = mails.slice(0, Math.max(0, at)).find(movedPlaceIn) ?? '';
  return move + (mails[at] ?? text);
}
