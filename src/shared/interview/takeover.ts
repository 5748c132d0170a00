import type { DeviceClass } from '#shared/api/interview';
import { isRecord } from '#shared/base/is-record';

/** One account runs one session: the server refuses the device that another one took over from. */
export const INTERVIEW_TAKEN_OVER = 'INTERVIEW_TAKEN_OVER';

/** The refusal is a few words; anything this long is something else. */
const MAX_BODY_CHARACTERS = 65_536;

export interface TakeoverInfo {
  byDeviceClass: DeviceClass;
}

/** As much of a reply as is needed to tell a takeover. */
interface TextReply {
  readonly status: number;
  text(): Promise<string>;
}

export function takenOverFromBody(status: number, body: unknown): TakeoverInfo | undefined {
  if (status !== 409 || !isRecord(body) || body.errorCode !== INTERVIEW_TAKEN_OVER)
    return undefined;
  const by = isRecord(body.data) ? body.data.byDeviceClass : undefined;
  return { byDeviceClass: by === 'desktop' || by === 'mobile' || by === 'web' ? by : 'unknown' };
}

export function takenOverFromText(status: number, text: string): TakeoverInfo | undefined {
  if (status !== 409 || text.length > MAX_BODY_CHARACTERS) return undefined;
  try {
    return takenOverFromBody(status, JSON.parse(text));
  } catch {
    return undefined;
  }
}

export async function takenOverFromResponse(reply: TextReply): Promise<TakeoverInfo | undefined> {
  if (reply.status !== 409) return undefined;
  return takenOverFromText(reply.status, await reply.text().catch(() => ''));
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
