import type { DeviceClass } from '#shared/api/interview';
import { isRecord } from '#shared/base/is-record';

/** One account runs one session: the server refuses the device that another one took over from. */
export const INTERVIEW_TAKEN_OVER = 'INTERVIEW_TAKEN_OVER';

export interface TakeoverInfo {
  byDeviceClass: DeviceClass;
}

export function takenOverFromBody(status: number, body: unknown): TakeoverInfo | undefined {
  if (status !== 409 || !isRecord(body) || body.errorCode !== INTERVIEW_TAKEN_OVER)
    return undefined;
  const by = isRecord(body.data) ? body.data.byDeviceClass : undefined;
  return { byDeviceClass: by === 'desktop' || by === 'mobile' || by === 'web' ? by : 'unknown' };
}

/** The end of the text key that names the other device, in whichever namespace the page has it. */
export function takenOverCopySuffix(byDeviceClass: DeviceClass) {
  switch (byDeviceClass) {
    case 'web':
      return 'takenOverWeb';
    case 'mobile':
      return 'takenOverMobile';
    case 'desktop':
      return 'takenOverDesktop';
    default:
      return 'takenOverOther';
  }
}
