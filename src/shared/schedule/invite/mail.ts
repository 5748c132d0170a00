import { changeEndIn } from './change';

/** Above a mail that was answered or passed on. */
const MAIL_HEAD =
  /^(?:\W*(?:原始邮件|发件人|from:|original message)|.*写道:|on .{1,99}\n?.{0,99}wrote:)/gim;

/** A letter may hold those that it answers. The newest that speaks of a time is the one that counts. */
export function newestMail(text: string): string {
  const mails = text.replace(MAIL_HEAD, '\f$&').split('\f');
  return mails.find((mail) => /\d:\d\d/.test(mail) || changeEndIn(mail) > 0) ?? text;
}
