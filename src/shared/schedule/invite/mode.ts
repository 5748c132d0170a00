import { ROUND_TEXT_MAX, type ScheduleMode } from '../round';
import type { InviteFields } from './fields';
import { TEST_BEFORE } from './holds';
import { isVenue, placeIn } from './place';
import { wordFinder } from './words';

/** A company may make videos, teach online or hold events: alone such words tell nothing. */
const beside = (words: string) =>
  words.replace(
    /\S+/g,
    `$&面 $&技术面 $&业务面 $&HR面 $&AI面 $&初 $&复试 $&复面 $&终面 $&群面 $&沟通 $&了解 $&聊 $&交流 $&会议 $&连线 $&通话 $&见
    $&进行 $&完成 $&举行 $&参加 $&同步 $&形式 $&方式 $&和您 $&与您 $&跟您 是$&的 是$&, ,$&, :$&, 改为$& 改成$& 改到$& 改在$&`,
  );

const findModes = wordFinder({
  VIDEO: `
    ${beside('视频 线上 在线 远程 云 网上 网络 线上视频 在线视频 远程视频 网络视频')} 微信视频 微信语音
    面试间 面试链接 会议链接 会议号 会议ID 会议密码 入会
    video online zoom google_meet webex`,
  PHONE: `
    ${beside('电话 语音')}
    电面 电话访谈 电话里聊 通话 通电话 通个电话 通个话 打个电话 来电 面试官的电话 电话联系您 电话联系你 改为电话 改成电话
    打您…电话 打你…电话 打您手机 打你手机 打给你 打给您 给你…电话 给您…电话 拨打你 拨打您 拨您 拨你 致电您 致电给您 给您致电 给你致电 去电 打过去
    phone_call phone_interview phone_screen call_you`,
  ONSITE: `
    ${beside('现场 线下')}
    到场 当面 来访 到访 来面试 过来面试 前来面试 来公司 到公司 来我司 到我司 来我们公司 到我们公司 来本公司 到本公司 来司 到司 来店 到店 来办公室 到办公室 到厂
    on-site onsite in_person at_our…office to_our…office`,
  nothing: `
    普通话 面试间隔 前打个电话 前…打个电话 到了…打个电话 楼下…打个电话 视频会议系统 视频会议设备 online_assessment online_test online_form online_application 到场或 不用…公司 不必…公司 无需…公司 不用到现场 请假来 不能…到场 无法…到场
    随时…电话沟通 有问题…电话沟通 薪资…电话沟通 电话沟通薪 结果会…电话沟通 面试后…电话联系 后面…视频面 后面…电话面
    视频面试后 线上面试后 电话面试后 电话沟通过 电话沟通得 电话沟通后 电话与您确认 电话和您确认
    经电话沟通 经与…电话沟通 经前期电话沟通 经初步电话沟通 提前电话联系 前一天…电话联系 面试前…电话联系 电话联系您确认
    电话联系您未 根据…电话沟通 后续…电话沟通 后续…视频面 勿来电 来电咨询 来电确认`,
});

/** Online rooms may have a number, too: "扫码进入3号面试间", "线上面试间 3". A link has become a "*". */
const ONLINE = String.raw`(?:线上|在线|视频|牛客|链接|扫码|程序|App|\*)[^。\n]{0,20}`;
/** What stands before a room in a building: "1号面试间", "5楼面试间", "前台会带您到面试间" */
const TO_ROOM = String.raw`(?:(?<!:\d)\d|号|第.|(?:[楼层引]|[带领][您你到去])[^,。\n]{0,15})`;
/** Such a room, or "面试间 3", doesn't make an interview an online one, unless a link follows. */
const ROOM = new RegExp(
  String.raw`(?<!${ONLINE})(?:(?<=${TO_ROOM})面试间|面试间[ :为是]*\d{1,3}(?=[\s,。)号]))(?![^,。\n]{0,9}\n? *\*)`,
  'g',
);
/** Nor is there such a room in a letter that tells how to enter: "面试间：12号，请登录…" */
const ENTRY = /登录|打开 *\*|[口间]: *\*|\* *进入/;

/** "面试入口：" with a link, "用电脑端进入3号面试间" and "打开APP，进入面试", but not "用手机进入园区" */
const ENTERS = String.raw`(?:(?:用|通过|打开).{0,8}|[在从].{0,3})(?:电脑|手机|平板|PC|网页|客户端|浏览器|app)[端上内里\s]{0,3}(?:进入(?:.{0,5}[间室]|面试$)|参加(?:面试)?$)|(?:(?:面试|会议)入口|进入面试): *\*`;
/** "提前打开摄像头" and "保持摄像头开启", but not "打开摄像头扫码" */
const CAMERA_ON =
  '(?:[打请需要得]开|开启).{0,6}摄像头(?!.{0,9}[扫码拍录])|[保将把].{0,6}摄像头.{0,6}(?:打开|开启)';
/** A building may forbid it or have cameras of its own, and a test at home ask for it. */
const NOT_SO = String.raw`(?:[禁勿不带室]|考场).{0,15}|(?:测评|笔试)[\s\S]{0,20}`;
/** Whoever enters by a link or a device, or is to switch a camera on, comes to no building. */
const FROM_ELSEWHERE = new RegExp(`(?<!${NOT_SO})(?:${ENTERS}|${CAMERA_ON})`, 'im');
/** What follows is more than the company's address. */
const SITE = /(?:地点|面试地址).{0,3}$/;

/** "面试形式：", and "改为" before what the interview is now */
const STATED = /(?:(?:方式|形式|类型)\s*[:为是-]|(?:改|转|换|变更|调整)[为成到在])[^\n,。;]+/g;

/** "有问题随时电话沟通" and "后面还有一轮视频面试" tell nothing of this interview. */
const REMARK =
  /随时|问题|疑问|结果|电话.*(?:确认|通知|沟通|咨询|联系)|引导|[接带]您|到了|到达|楼下|后[面续期]|[之过束]后|会议室|再[安约有]|还有|下一?[轮次]|可[以选申改]|面试的同学|(?<!链接.*)面试间(?!.*\*)/;

/** A signature's last lines, but not those of a letter that has its time below a heading, too. */
const FOOTER = /\n公司地址\n.*\s*$(?<!时间\s[^:]*\d:\d[\s\S]*)/;

/** How the interview is held, and where. What leaves a doubt isn't said. */
export function modeFromInviteText(letter: string, meeting: InviteFields): InviteFields {
  const text = letter.replace(TEST_BEFORE, ' ');
  const stated = [...text.matchAll(STATED)].map(([words]) => onlyOne(modesIn(words)));
  const place = placeIn(text.replace(FOOTER, '')) ?? placeIn(letter.replace(FOOTER, ''));
  const modes = modesIn(place && isVenue(place, text) ? withoutRemarks(text) : text);
  // Any other page may be linked to in an older mail alone.
  if ((meeting.platform && meeting.meetingUrl) || meeting.meetingCode) modes.delete('PHONE');
  if (meeting.platform && meeting.platform !== 'WECHAT') modes.add('VIDEO');
  if (modes.size === 0 && isFromElsewhere(text, place)) modes.add('VIDEO');
  if (place && modes.size === 0) modes.add('ONSITE');
  const mode = stated.findLast(Boolean) ?? onlyOne(modes);
  if (mode !== 'ONSITE') return { mode };
  return { mode, address: (place ?? placeIn(text))?.slice(0, ROUND_TEXT_MAX.address) };
}

/** The company's address stands below. One above is where to come to, whatever is said of devices there. */
function isFromElsewhere(text: string, place = ''): boolean {
  const above = place ? text.slice(0, text.indexOf(place.replace(/,.*/, ''))) : text;
  const told = SITE.test(above) ? place : above;
  return FROM_ELSEWHERE.test(told.replace(/[,。;!?]/g, '\n'));
}

function withoutRemarks(text: string): string {
  const clauses = text.split(/ *(?:[,。;!?()|\n]|:(?!\d| +\*))+ */);
  return clauses.filter((clause) => !REMARK.test(clause)).join();
}

function modesIn(text: string): Set<ScheduleMode> {
  const letter = `,${text},`;
  const rest = ENTRY.test(letter) ? letter : letter.replace(ROOM, '');
  const clauses = rest.replace(/ *[,。;!?()|/\n]+ */g, ',');
  return new Set(findModes(clauses).map(({ meaning }) => meaning));
}

function onlyOne(modes: Set<ScheduleMode>): ScheduleMode | undefined {
  return modes.size === 1 ? [...modes][0] : undefined;
}
