import { parseUrl } from '#shared/base/parse-url';
import { type MeetingPlatform, ROUND_TEXT_MAX } from '../round';
import type { InviteFields } from './fields';
import { TEST_BEFORE } from './holds';
import { mailsIn } from './mail';

type PlatformRules = readonly (readonly [RegExp, MeetingPlatform])[];

/** Chinese words, commas and the invisible signs of web pages follow a link without a blank. */
export const LINK = /https?:\/\/[^\s"'<>,。、()【】\]”」\p{Script=Han}\p{Cf}]+/giu;

const MEETING_HOST_RULES: PlatformRules = [
  [/(?:^|\.)(?:meeting\.tencent\.com|voovmeeting\.com)$/, 'TENCENT_MEETING'],
  [/(?:^|\.)(?:feishu\.cn|larksuite\.com|t\.zijieimg\.com)$/, 'FEISHU'],
  [/(?:^|\.)dingtalk\.com$/, 'DINGTALK'],
  [/(?:^|\.)zoom\.(?:us|com|com\.cn)$/, 'ZOOM'],
  [/^teams\.(?:microsoft\.com|live\.com|cloud\.microsoft)$/, 'TEAMS'],
];

/** The same hosts have forms, documents, jobs, downloads and tests of the sound. */
const MEETING_PAGES: readonly RegExp[] = [
  /\/\/(?:vc|meetings?)\.[^/]+\/(?!download|support|help|test|minutes)\w/i,
  /\/\/[^/]+\/(?:j|dm|my|w|wc|vc|meet|meeting|client\/videochat)\/|meetup-join/i,
];
/** A map, or a host that merely looks like a meeting program's */
const OTHER_HOST =
  /\/\/[^/]*\b(?:a?map|meeting.?tencent|tencent.?meeting|voovmeeting|feishu|dingtalk|lark(?:suite)?|zoom|teams)\b/i;
/** What leads elsewhere than to the room: "确认面试链接：", "请填登记表，链接：", but not "您预约的面试链接：" */
const OTHER_PAGE =
  /(?:确认|取消|改[约期]|预约|选择|报名|登记|填写|[测考]评|[笔考测调]试|模拟|评价|宣讲|下载|查[看询]|介绍|接受|拒绝|放弃|[原旧](?!因).{0,3}链接)(?!的|工程|\p{L}*岗)[^,.。;!?()】\n]*(?:[,(](?:视频|最新)?链接:?)?\s*<|> *(?:确认|查看)/iu;
/** What stands around the "<link>" of a recruiting site's room, the surest sign first. */
const ROOM_SIGNS: readonly RegExp[] = [
  /(?:(?<!更)新链接|(?:面试|会议|(?<!\p{L}))链接已?[更变改换调]\p{L}*)[^\p{L}\d]*</u,
  /(?:面试|会议|[入参]会|复试|interview |meeting )(?:链接|地址|入口|(?:平台|系统)(?!\p{L})|房?间|室|link|:)(?:\(.{1,20}\))?[^,。;\d<]{0,6}</iu,
  /(?:进入|加入|join)(?:面试|会议| the interview| here)?[^\p{L}\d,。;!]*</iu,
  /\/(?:interview|room)(?:\/[\w-]*\d[\w-]*|\?[^>]+)>/i,
  /(?:面试|会议|线上|\d:\d\d|[点半])\p{L}?[^\p{L}\d]+(?:视频)?链接[^\p{L}\d]*</u,
  />[.;:!?]* *(?:进入|参加)(?:(?!\p{L})|.{0,4}(?:面试|会议))/u,
];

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
  const mails = mailsIn(text.replace(IN_NEED, ' ').replace(TEST_BEFORE, ' '));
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
  // Invitations also link to the company and the job.
  const link = linksIn(text).find(
    ({ url, platform }) => platform && MEETING_PAGES.some((page) => page.test(url)),
  );
  const words = OTHER_USES.reduce((rest, use) => rest.replace(use, ' '), text.replace(LINK, ' '));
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

function roomIn(mail: string) {
  const rooms = linksIn(mail).filter(
    ({ url, platform, words }) => !OTHER_PAGE.test(words) && (platform || !OTHER_HOST.test(url)),
  );
  return ROOM_SIGNS.map((sign) => rooms.find(({ words }) => sign.test(words))).find(Boolean);
}

/** With the words around each: "面试链接:<https://a.cn/1>;请准时" */
function linksIn(text: string) {
  const words = text.split(LINK);
  return (text.match(LINK) ?? []).map((written, at) => {
    const url = written.replace(/[.,;:!?]+$/, '').slice(0, ROUND_TEXT_MAX.meetingUrl);
    const behind = written.slice(url.length) + words[at + 1];
    return { url, platform: platformOf(url), words: `${words[at]}<${url}>${behind}` };
  });
}

function platformOf(url: string): MeetingPlatform | undefined {
  return platformBy(MEETING_HOST_RULES, parseUrl(url)?.hostname ?? '');
}

function platformBy(rules: PlatformRules, text: string): MeetingPlatform | undefined {
  return rules.find(([pattern]) => pattern.test(text))?.[1];
}
