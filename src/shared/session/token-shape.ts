/** Whether a page's token can go into a header as it is. */
export function isWellFormedToken(token: unknown): token is string {
  return typeof token === 'string' && /^[\w.-]{1,8192}$/.test(token);
}

/** Whether a header takes it at all. With any other every request fails, a new login too. */
export function isSendableToken(token: unknown): token is string {
  return typeof token === 'string' && /^[!-~]+$/.test(token);
}
