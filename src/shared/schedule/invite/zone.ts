import { HOME_TIME_ZONE, isValidTimeZone } from '#shared/time/zones';

export const ZONE_OFFSET = /(?:GMT|UTC)\s*([+-])\s*(\d{1,2})(?::?(\d{2}))?/gi;
/** "14:00+08:00" */
export const HOME_OFFSET = /\+08:?00/g;
const PLACES =
  'pacific|mountain|central|eastern|europe(?:an)?|london|uk|paris|berlin|amsterdam|dubai|india|' +
  'tokyo|osaka|japan|seoul|korea|sydney|new york|toronto|local';
const FOREIGN_ZONE = new RegExp(
  '(?:美[东西国]|东部|西部|太平洋|纽约|硅谷|旧金山|洛杉矶|西雅图|多伦多|温哥华|巴黎|柏林|迪拜|东京|日本|韩国|' +
    '伦敦|英国|欧洲|德国|法国|悉尼|澳洲|当地)时间|' +
    // "10:00 AM Pacific Time", "10:00 AM London"
    String.raw`\b(?:${PLACES})\s+(?:\w+\s+)?time\b|[ap]m\s+\(?(?:${PLACES})\b|\b(?:America|Europe|Australia)/\w|` +
    String.raw`\b(?:[EMP][DS]T|CDT|CES?T|BST|JST|KST|IST|AE[DS]T)\b|(?:[ap]m|:\d\d)\s*\(?[ECMP]T\b`,
  'i',
);

export function zoneFromInviteText(text: string): string | undefined {
  if (/北京时间|中国标准时间|china standard time/i.test(text)) return HOME_TIME_ZONE;
  const [offset] = text.matchAll(ZONE_OFFSET);
  if (!offset) return undefined;
  const [, sign, written, minutes = '00'] = offset;
  const hours = Number(written);
  if (hours > 14 || minutes !== '00') return undefined;
  if (hours === 0) return 'UTC';
  if (sign === '+' && hours === 8) return HOME_TIME_ZONE;
  // The names of these zones count westwards.
  const zone = `Etc/GMT${sign === '+' ? '-' : '+'}${hours}`;
  return isValidTimeZone(zone) ? zone : undefined;
}

/** "06:00Z", "06:00 UTC", "06:00+01:00" */
const BARE_OFFSET = /\d:\d\dZ\b|\b(?:UTC|GMT)\b(?!\s*[+-])|:\d\d\s*\+(?!08)\d\d:?\d\d/;

/** Its times are those of a place that we can't tell, or of two places. */
export function hasUnreadZone(text: string): boolean {
  const hasOffset = [...text.matchAll(ZONE_OFFSET)].length > 0;
  return (
    FOREIGN_ZONE.test(text) || BARE_OFFSET.test(text) || (hasOffset && !zoneFromInviteText(text))
  );
}
