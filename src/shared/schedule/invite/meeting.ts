import { type MeetingPlatform, ROUND_TEXT_MAX } from '../round';
import type { InviteFields } from './fields';
import { invitedTo } from './round';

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
const THREE_GROUPS = /(?<![\d-])\d{3}[ -]\d{3}[ -]\d{3}(?![\d-])/;
const PASSCODE = /(?:口令|passcode|password|密码)\s*:?\s*([a-z\d]{4,10})(?![a-z\d])/i;

export const ADDRESS = /(?:地址|地点)\s*:\s*([^\r\n。;]{2,200})/;
/** But not "第一会议室". */
const ONLINE_PLACE = /线上|(?:会议|视频)(?!室|中心|厅)|https?:/i;
/** But not "如有疑问可电话沟通", "昨天电话沟通过", "恭喜您通过电话面试" or "电话面试已通过". */
const BY_PHONE = new RegExp(
  String.raw`(?<!(?:恭喜|已经?|顺利|成功|(?<![与和跟对])[您你])通过[^,。;!?\s]{0,3}|(?:感谢|谢谢)[^,。;!?\n]{0,3}参加[^,。;!?\n]{0,6})` +
    String.raw`(?:电话面(?!试?(?:中?的?表现|已经?[通完结过]|通过了?[,。;!?\n]))|(?<![可请时天问])电话沟通(?![过后]))`,
);
const ON_SITE = /现场面|线下面试|到场面试|来访|来公司面试/;
const BY_VIDEO = /(?:视频|线上|远程|在线)面试(?![之完]?后)|[方形]式\s*:\s*(?:视频|线上|远程|在线)/g;
/**
 * "由原来的线下面试改为" and "现场面试因天气原因改成" before "线上"; but not "现场面试，外地同学改为线上" or
 * "电话面试通过后转现场".
 */
const FORMER_MODE = new RegExp(
  String.raw`(?:原[定来本先计线现电][^。;!?\n如若可否]*|面试[^,。;!?\n(如若可否不后者过]{0,4}` +
    String.raw`|面试,?(?:因(?!个人)|由于)[^,。;!?\n如若可否]{1,20}(?:,[^,。;!?\n如若可否]{0,4})?(?<!同学|[的者人生]))` +
    String.raw`(?:[改转]|[改转整更换][为成到至用])了?\s*` +
    '(?=现场|线下|到场|电话|视频|线上|远程|在线|腾讯会议|飞书|钉钉|zoom|teams)',
  'gi',
);
/** "也可申请视频面试" leaves the address what it is. */
const OR_BY_VIDEO = /[可不][^,。;:!?\n]{0,4}(?:视频|线上|远程|在线)面试/;

export function parseMeetingInfo(text: string): InviteFields {
  const link = meetingLink(text);
  const platform = link?.platform ?? platformBy(MEETING_KEYWORD_RULES, text);
  const number =
    LABELLED_NUMBER.exec(text)?.[1] ??
    link?.url.match(/\/j\/(\d{9,11})/)?.[1] ??
    (platform === 'TENCENT_MEETING' ? THREE_GROUPS.exec(text)?.[0] : undefined);
  return {
    platform,
    meetingUrl: link?.url.slice(0, ROUND_TEXT_MAX.meetingUrl),
    meetingCode: number?.replace(/\D/g, ''),
    passcode: PASSCODE.exec(text)?.[1],
  };
}

export function modeFromInviteText(invitation: string, platform?: MeetingPlatform): InviteFields {
  const text = invitation.replace(FORMER_MODE, '');
  const place = ADDRESS.exec(text)?.[1]?.trim();
  const isOnline = place !== undefined && ONLINE_PLACE.test(place);
  const address = isOnline ? undefined : place;
  if (!platform && BY_PHONE.test(text)) return { mode: 'PHONE' };
  const isByVideo = platform || isOnline || invitedTo(BY_VIDEO, text);
  // Beside a video interview, an address is just the company's.
  const isMeetingPlace = address && !platform && (!isByVideo || OR_BY_VIDEO.test(text));
  if (ON_SITE.test(text) || isMeetingPlace) return { mode: 'ONSITE', address };
  return isByVideo ? { mode: 'VIDEO' } : {};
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
