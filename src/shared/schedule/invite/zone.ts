import { HOME_TIME_ZONE, isValidTimeZone } from '#shared/time/zones';

export const ZONE_OFFSET = /(?:GMT|UTC)\s*([+-])\s*(\d{1,2})(?::?(\d{2}))?/gi;
/** "14:00+08:00" */
export const HOME_OFFSET = /\+08:?00/g;
/** Where the interviewers of such letters sit. */
const PLACES =
  '美[东西国]|英国(?!际)|德国|法国|欧洲|日本|韩国|澳洲|澳大利亚|加拿大|印度|纽约|波士顿|芝加哥|硅谷|旧金山|洛杉矶|西雅图|' +
  '多伦多|温哥华|伦敦|巴黎|柏林|慕尼黑|苏黎世|迪拜|东京|大阪|首尔|悉尼|墨尔本|(?:[东西]部|太平洋)时间|当地|' +
  String.raw`\b(?:pacific|mountain|central|eastern|europe(?:an)?|uk|india|japan|korea|local|new york|boston|chicago|` +
  'san francisco|los angeles|seattle|austin|toronto|vancouver|london|paris|berlin|m(?:unich|ünchen)|amsterdam|' +
  String.raw`zurich|dubai|tokyo|osaka|seoul|sydney|melbourne)\b`;
const HOUR = String.raw`\d\s*(?:[:点時时]|[ap]m\b)`;
/** Right beside the hour: "14:00参加美国站运营面试" names no clock. */
const BEHIND_HOUR = String.raw`(?:[\s\d(半整钟分刻]|[ap]\.?m\b\.?|(?:here|in|us)\b)*`;
const BEFORE_HOUR = String.raw`[\s(]*(?:[上中下]午|[早晚]上?|at\b)?\s*\d?`;
const FOREIGN_ZONE = new RegExp(
  // "4:00 PM in San Francisco", "上午10点（悉尼）", "日本的时间", "美国那边上午9点"
  `${HOUR}${BEHIND_HOUR}(?:${PLACES})|(?:${PLACES})(?:[这那][边里])?的?(?:${BEFORE_HOUR}${HOUR}|` +
    String.raw`\s*(?:标准|夏令|(?:standard|daylight|summer)\s)?(?:时间|時間|time\b))|` +
    String.raw`\b(?:America|Europe|Australia)/\w|` +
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
