import { HOME_TIME_ZONE, isValidTimeZone } from '#shared/time/zones';
import { TIME } from './clock';
import { wordFinder } from './words';

export const ZONE_OFFSET = /(?:GMT|UTC)\s*([+-])\s*(\d{1,2})(?::?(\d{2}))?/gi;

export function zoneFromInviteText(text: string): string | undefined {
  if (/北京时间|中国标准时间|(?:beijing|china)(?: standard)? time/i.test(text))
    return HOME_TIME_ZONE;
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

/** Where the interviewers of such letters sit, and what their clocks are called. */
const PLACES = `
  美国 美东 美西 北美 纽约 波士顿 芝加哥 硅谷 旧金山 洛杉矶 西雅图 加拿大 多伦多 温哥华
  欧洲 英国 伦敦 法国 巴黎 德国 柏林 慕尼黑 苏黎世 迪拜 印度
  日本 东京 大阪 韩国 首尔 澳洲 澳大利亚 悉尼 墨尔本 东部 西部 太平洋 当地
  us america eastern central mountain pacific new_york boston chicago san_francisco los_angeles seattle
  europe uk london paris berlin amsterdam zurich dubai india japan tokyo korea seoul australia sydney local
  pst pdt pt est edt et mst mdt cdt ct bst cet cest jst kst ist aest aedt utc gmt z`;

/** "美国那边@" and "@ (in London" */
const BESIDE = /(?:[那这][边里])?\s*@[\s(]*(?:here |our time )?[(]?(?:in )?/g;

/** "@" stands for a time. */
const findForeignClocks = wordFinder({
  foreign: PLACES.replace(/\S+/g, '@$& $&@ $&时间 $&的时间 $&那边的时间 $&_time'),
});

/** "GMT+05:30", which no zone of ours has. */
export function hasUnreadOffset(text: string): boolean {
  return text.search(ZONE_OFFSET) >= 0 && !zoneFromInviteText(text);
}

/** Its times, in the one spelling, are those of a place that we can't tell. */
export function hasForeignClock(text: string): boolean {
  const marked = text.replace(TIME, '@');
  return findForeignClocks(marked.replace(BESIDE, '@')).length > 0;
}
