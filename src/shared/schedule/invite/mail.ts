import { changeEndIn } from './change';

/** Above a mail that was answered or passed on. */
const MAIL_HEAD =
  /^(?:\W*(?:原始邮件|发件人|from:|original message)|.*写道:|on .{1,99}\n?.{0,99}wrote:)/gim;

/** A letter may hold those that it answers. The newest comes first. */
export function mailsIn(text: string): string[] {
  return text.replace(MAIL_HEAD, '\f$&').split('\f');
}

/** The newest that speaks of a time is the one that counts. */
export function newestMail(text: string): string {
  return mailsIn(text).find((mail) => /\d:\d\d/.test(mail) || changeEndIn(mail) > 0) ?? text;
}
