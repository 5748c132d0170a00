import { type MeetingPlatform, ROUND_TEXT_MAX } from '../round';
import type { InviteFields } from './fields';

type PlatformRules = readonly (readonly [RegExp, MeetingPlatform])[];

/** Chinese words and commas follow a link without a blank. */
export const LINK = /https?:\/\/[^\s"'<>,。、()【】\]\p{Script=Han}]+/giu;

const MEETING_HOST_RULES: PlatformRules = [
  [/(?:^|\.)(?:meeting\.tencent\.com|voovmeeting\.com)$/, 'TENCENT_MEETING'],
  [/(?:^|\.)(?:feishu\.cn|larksuite\.com)$/, 'FEISHU'],
  [/(?:^|\.)dingtalk\.com$/, 'DINGTALK'],
  [/(?:^|\.)zoom\.(?:us|com|com\.cn)$/, 'ZOOM'],
  [/^teams\.(?:microsoft|live)\.com$/, 'TEAMS'],
];

const MEETING_KEYWORD_RULES: PlatformRules = [
  [/腾讯会议|voov/i, 'TENCENT_MEETING'],
  [/飞书|lark/i, 'FEISHU'],
  [/钉钉/, 'DINGTALK'],
  [/zoom/i, 'ZOOM'],
  [/teams/i, 'TEAMS'],
  [/微信视频|微信语音|视频号/, 'WECHAT'],
];

const LABELLED_NUMBER =
  /(?:会议号|会议\s*ID|入会号|meeting\s*id|会议编号)\s*[:#]?\s*(\d(?:[ \t-]?\d){8,12})/i;
const THREE_GROUPS = /(?:^|[^\d-])(\d{3}[ -]\d{3}[ -]\d{3})(?:[^\d-]|$)/m;
const PASSCODE = /(?:口令|passcode|password|密码)\s*:?\s*([a-z\d]{4,10})\b/i;

export function parseMeetingInfo(text: string): InviteFields {
  const link = meetingLink(text);
  const platform = link?.platform ?? platformBy(MEETING_KEYWORD_RULES, text);
  const number =
    LABELLED_NUMBER.exec(text)?.[1] ??
    link?.url.match(/\/j\/(\d{9,11})/)?.[1] ??
    (platform === 'TENCENT_MEETING' ? THREE_GROUPS.exec(text)?.[1] : undefined);
  return {
    platform,
    meetingUrl: link?.url.slice(0, ROUND_TEXT_MAX.meetingUrl),
    meetingCode: number?.replace(/\D/g, ''),
    passcode: PASSCODE.exec(text)?.[1],
  };
}

/** The first link that leads to a meeting: invitations also link to the company and the job. */
function meetingLink(text: string): { url: string; platform: MeetingPlatform } | undefined {
  for (const [written] of text.matchAll(LINK)) {
    const url = written.replace(/[.,;:!?]+$/, '');
    const host = /\/\/([^/:?#]*)/.exec(url)?.[1] ?? '';
    const platform = platformBy(MEETING_HOST_RULES, host.toLowerCase());
    if (platform) return { url, platform };
  }
  return undefined;
}

function platformBy(rules: PlatformRules, text: string): MeetingPlatform | undefined {
  return rules.find(([pattern]) => pattern.test(text))?.[1];
}
