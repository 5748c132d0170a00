/** How a text sealed by the operating system's encryption begins, wherever it is kept. */
export const SEALED_PREFIX = 'sealed:v1:';

export function isSealed(value: unknown): value is string {
  return typeof value === 'string' && value.startsWith(SEALED_PREFIX);
}
