import { parseUrl } from '#shared/base/parse-url';
import { type MeetingPlatform, ROUND_TEXT_MAX } from '../round';
import type { InviteFields } from './fields';
import { mailsIn } from './mail';

type PlatformRules = readonly (readonly [RegExp, MeetingPlatform])[];

/** Chinese words, commas and the invisible signs of web pages follow a link without a blank. */
export const LINK = /https?:\/\/[^\s"'<>,。、()【】\]”」\p{Script=Han}\p{Cf}]+/giu;

const MEETING_HOST_RULES: PlatformRules = [
  [/(?:^|\.)(?:meeting\.tencent\.com|voovmeeting\.com)$/, 'TENCENT_MEETING'],
  [/(?:^|\.)(?:feishu\.cn|larksuite\.com|t\.zijieimg\.com)$/, 'FEISHU'],
  [/(?:^|\.)dingtalk\.com$/, 'DINGTALK'],
  [/(?:^|\.)zoom\.(?:us|com|com\.cn)$/, 'ZOOM'],
  [/^teams\.(?:microsoft|live)\.com$/, 'TEAMS'],
];

/** The same hosts have forms, documents, jobs, downloads and tests of the sound. */
const MEETING_PAGES: readonly RegExp[] = [
  /\/\/(?:vc|meetings?)\.[^/]+\/(?!download|support|help|test|minutes)\w/i,
  /\/\/[^/]+\/(?:j|dm|my|w|wc|vc|meet|meeting|client\/videochat)\/|meetup-join/i,
];
/** Behind it stands the meeting, whatever page of a recruiting system leads there. */
const INTERVIEW_LINK = /面试链接(?:\(.{1,20}\))?[^,。;\n]{0,6}\s*$/;
/**
 * Where no known meeting is named, any page right behind "面试链接：" is one. A "公司介绍视频链接" leads to a film,
 * a "确认面试链接" to a form, and an "更新链接" to a program.
 */
const ROOM_LINK =
  /(?<!确认|取消|预约|改[约期]|模拟|[原更])(?:面试|会议|新(?=链接)|(?<=^|\P{L}|面试|线上|在线|远程)视频)(?:链接|地址|入口)(?:\(.{1,20}\))?(?:[^\p{L}\d,。;\n]|[已更新变换改调整为成了是如下请点击]){0,6}\s*$/u;

/** "飞书登记表", "钉钉签到", "我的飞书", "our teams" */
const OTHER_USES: readonly RegExp[] = [
  /(?:飞书|钉钉)[^会视请前后,。;\s]{0,6}?(?:登记|签到|打卡|表|文[档件]|问卷|群(?!面)|招聘|提交|上传|填)/g,
  /(?:飞书|钉钉)[上里发]?(?:扫码|账号|好友|联系|通知|消息|日[历程])|(?:我的|加我|上传)(?:飞书|钉钉)/g,
  /[Ll]ark (?:form|doc|base)|(?:our|the|and|other|several|product|engineering) teams/g,
];
const MEETING_KEYWORD_RULES: PlatformRules = [
  [/腾讯会议|voov/i, 'TENCENT_MEETING'],
  [/飞书|\blark\b/i, 'FEISHU'],
  [/钉钉/, 'DINGTALK'],
  [/zoom/i, 'ZOOM'],
  [/teams/i, 'TEAMS'],
  [/微信视频|微信语音|视频号/, 'WECHAT'],
];

const LABELLED_NUMBER =
  /(?:会议号|会议\s*ID|入会号|meeting\s*id|会议编号)[\s已也更新变换改为成了是]*[:#]?\s*(\d(?:[ \t-]?\d){8,12})/i;
const THREE_GROUPS = /(?:^|[^\d-])(\d{3}[ -]\d{3}[ -]\d{3})(?:[^\d-]|$)/m;
/** In "会议密码 Passcode: 1234" the second word is a label, too. */
const PASSCODE =
  /(?:口令|passcode|password|密码)\s*:?\s*(?!(?:meeting )?pass(?:code|word)\b)([a-z\d]{4,10})\b/i;

/** What may become necessary: another meeting, should this one fail. */
const IN_NEED = /(?:如果|[如若][无不需遇])[^。;\n]*[改换备][^。;\n]*|备用[^。;\n]*/g;
/** A meeting to try the sound in, or to wait in: "测试会议号：", "候考室：" */
const ANTEROOM =
  /(?:候[场考]|[测调]试:|(?:[测调]试|试音|等候室?)(?:腾讯)?(?:会议|链接))[^,。;\n]*/g;
/** "原会议号…已取消", and what only people from elsewhere are told */
const GONE =
  /[^,。;()\n]*(?:已(?:取消|失效|停用|作废)|[^期]作废|不用了)|(?:原|之前)[^,。;()\n]*(?:取消|忽略)|[外异]地[^,。;\n]{0,4}[学人者生][也可请][^。;\n]*/g;
/** Between an old meeting and the one that replaces it, whose number may follow a "会议号改为". */
const REPLACED =
  /(?<!会议号.?)(?=(?:会议号.?)?(?:改|换[成为了]|更换|(?:变更|调整|更新)(?!前))|推迟|延期|[最新现](?:[新的:在定]|会议|链接|时间|安排|日程|面试)|new (?:link|meeting|time)|changed|updated)/i;

/** Of several meetings in the newest mail the last one counts, where a change stands between them. */
export function parseMeetingInfo(invitation: string): InviteFields {
  const text = invitation.replace(GONE, ' ');
  const mails = mailsIn(text.replace(IN_NEED, ' '));
  for (const mail of mails.flatMap((one) => [one.replace(ANTEROOM, ' '), one])) {
    const named = mail
      .split(REPLACED)
      .map(meetingIn)
      .filter(({ meetingUrl, meetingCode }) => meetingUrl || meetingCode);
    const isReplaced = (['meetingUrl', 'meetingCode'] as const).some(
      (field) => new Set(named.flatMap((one) => one[field] ?? [])).size > 1,
    );
    const whole = meetingIn(mail);
    const last = isReplaced ? named.at(-1) : whole;
    const platform = last?.platform ?? whole.platform;
    const isKnown = last?.meetingUrl || (platform && last?.meetingCode);
    const room = isKnown ? undefined : roomIn(mail);
    if (room) return { ...last, platform: platform ?? room.platform, meetingUrl: room.url };
    if (named.length > 0) return { ...last, platform };
  }
  return meetingIn(text);
}

function meetingIn(text: string): InviteFields {
  const link = meetingLink(text);
  const otherLinks = text.replace(LINK, (url) => (platformOf(url) ? ' ' : url));
  const words = OTHER_USES.reduce((rest, use) => rest.replace(use, ' '), otherLinks);
  const platform = link?.platform ?? platformBy(MEETING_KEYWORD_RULES, words);
  const number =
    LABELLED_NUMBER.exec(text)?.[1] ??
    link?.url.match(/\/j\/(\d{9,11})/)?.[1] ??
    (platform === 'TENCENT_MEETING' ? THREE_GROUPS.exec(text)?.[1] : undefined);
  return {
    platform,
    meetingUrl: link?.url,
    meetingCode: number?.replace(/\D/g, ''),
    passcode: PASSCODE.exec(text)?.[1],
  };
}

/** The first link that leads to a known meeting: invitations also link to the company and the job. */
function meetingLink(text: string) {
  const links = linksIn(text).filter(({ platform }) => platform);
  return (
    links.find(({ url }) => MEETING_PAGES.some((page) => page.test(url))) ??
    links.find(({ before }) => INTERVIEW_LINK.test(before))
  );
}

/** A "会议链接更新为" names the last one. */
function roomIn(mail: string) {
  const rooms = linksIn(mail).filter(({ before }) => ROOM_LINK.test(before));
  return rooms.at(REPLACED.test(mail) ? -1 : 0);
}

function linksIn(text: string) {
  return [...text.matchAll(LINK)].map(({ 0: written, index }) => {
    const url = written.replace(/[.,;:!?]+$/, '').slice(0, ROUND_TEXT_MAX.meetingUrl);
    return { url, platform: platformOf(url), before: text.slice(0, index) };
  });
}

function platformOf(url: string): MeetingPlatform | undefined {
  return platformBy(MEETING_HOST_RULES, parseUrl(url)?.hostname ?? '');
}

function platformBy(rules: PlatformRules, text: string): MeetingPlatform | undefined {
  return rules.find(([pattern]) => pattern.test(text))?.[1];
}
