/** A phone number as it may stand on a screen that others see: 138****1234. */
export function maskPhone(phone: string): string {
  return phone.replace(/(\d{3})\d{4}(\d{4})/, '$1****$2');
}
