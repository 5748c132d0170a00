import { expect, test } from 'vitest';
import { jobsAt } from '../company-key';
import { type InviteFields, readInviteReply } from './fields';
import { parseInviteText } from './parse';

/** A Wednesday. */
const nowMs = Date.parse('2026-10-21T09:00+08:00');
const parse = (text: string, companies: string[] = []) =>
  parseInviteText(text, { nowMs, timeZone: 'Asia/Shanghai', companies });

test('a meeting invitation gives all that it says', () => {
  const invitation = `星河科技 邀请您参加腾讯会议
会议时间：2026/10/21 14:00-15:00 (GMT+08:00)
#腾讯会议：518-306-274`;
  expect(parse(invitation)).toStrictEqual({
    company: '星河科技',
    startAt: '2026-10-21T06:00:00.000Z',
    durationMin: 60,
    timeZone: 'Asia/Shanghai',
    mode: 'VIDEO',
    platform: 'TENCENT_MEETING',
    meetingCode: '518306274',
  });
});

test.each([
  ['10月23日（周五）下午3点半', '2026-10-23T15:30+08:00', undefined],
  ['十月二十三号 晚上八点一刻，时长1.5小时', '2026-10-23T20:15+08:00', 90],
  ['1月5日中午1点', '2027-01-05T13:00+08:00', undefined],
  ['面试时间：10月19日 10:00', '2026-10-19T10:00+08:00', undefined],
  ['明天下午2点-4点', '2026-10-22T14:00+08:00', 120],
  ['大后天上午11点到1点', '2026-10-24T11:00+08:00', 120],
  ['明天 23:30-00:15', '2026-10-22T23:30+08:00', 45],
  ['明天14:00面试，别迟到，请勿无故缺席，全程约45分钟', '2026-10-22T14:00+08:00', 45],
  ['明天 9:00-21:30 面试', '2026-10-22T09:00+08:00', undefined],
  ['今晚 方便的话 8点', '2026-10-21T20:00+08:00', undefined],
  ['周一 ９：３０', '2026-10-26T09:30+08:00', undefined],
  ['本周日10点', '2026-10-25T10:00+08:00', undefined],
  ['下下周二 10:00', '2026-11-03T10:00+08:00', undefined],
  ['您10月8日的申请已通过，请于明天 14:00 参加', '2026-10-22T14:00+08:00', undefined],
  ['2026-11-02 (UTC-05:00) 09:00', '2026-11-02T09:00-05:00', undefined],
  ['2026.11.02 09:00 GMT+9，约900分钟', '2026-11-02T09:00+09:00', undefined],
  ['2026/13/01 14:00', undefined, undefined],
  ['10月45日（周三）14:00', undefined, undefined],
  ['2026/02/30 14:00', undefined, undefined],
  ['明天25点', undefined, undefined],
  ['14:00，预计45分钟', undefined, 45],
  ['时长约1小时', undefined, 60],
  ['面试时长预计60分钟', undefined, 60],
  ['明天14:00面试，地铁站步行约5分钟', '2026-10-22T14:00+08:00', undefined],
  ['明天14:00——15:30面试', '2026-10-22T14:00+08:00', 90],
  ['会有一道编程题，时长约20分钟', undefined, undefined],
  ['时间可能有10分钟左右的浮动', undefined, undefined],
])('"%s" begins at %s', (text, start, minutes) => {
  const { startAt, durationMin } = parse(text);
  expect([startAt, durationMin]).toEqual([start && new Date(start).toISOString(), minutes]);
});

const AT_TEN_IN_SHENZHEN: InviteFields = {
  startAt: '2026-10-22T02:00:00.000Z',
  timeZone: 'Asia/Shanghai',
  mode: 'ONSITE',
  address: '科苑路15号',
};

test.each<[string, InviteFields]>([
  ['', {}],
  ['GMT+05:30', {}],
  ['UTC-0', { timeZone: 'UTC' }],
  ['二面已过，HR面', { roundLabel: 'HR 面' }],
  ['恭喜您通过一面，邀请您参加二面', { roundLabel: '二面', roundNo: 2 }],
  ['恭喜您进入第二面试环节', { roundLabel: '二面', roundNo: 2 }],
  [
    '一面将通过腾讯会议进行',
    { platform: 'TENCENT_MEETING', mode: 'VIDEO', roundLabel: '一面', roundNo: 1 },
  ],
  ['您的二面安排在明天，二面通过后进入HR面', { roundLabel: '二面', roundNo: 2 }],
  ['9:00一面，13:30二面', {}],
  ['周五面试', {}],
  ['最后一面', {}],
  ['网点主管面试', {}],
  ['很遗憾您未能进入二面', {}],
  // Brackets behind a round say who holds it.
  ['二面（主管面）', { roundLabel: '二面', roundNo: 2 }],
  ['复试（业务总监面）', { roundLabel: '二面', roundNo: 2 }],
  ['第三轮面试（HR面）', { roundLabel: '三面', roundNo: 3 }],
  ['二面【主管面】', { roundLabel: '二面', roundNo: 2 }],
  ['复试 【leader面，视频】', { mode: 'VIDEO', roundLabel: '二面', roundNo: 2 }],
  ['最后一面（HR面）', { roundLabel: 'HR 面' }],
  ['二面（14:00），主管面（15:00）', {}],
  ['二面（终面）', {}],
  ['通过者于10月24日14:00参加终面', {}],
  ['感谢参加第二轮面试', {}],
  ['面试前有30分钟笔试', {}],
  ['第十二轮', { roundLabel: '第 12 轮', roundNo: 12 }],
  ['第25轮', {}],
  ['地址：线上会议', { mode: 'VIDEO' }],
  ['面试地点：星河大厦 12 层。\n请带简历', { mode: 'ONSITE', address: '星河大厦 12 层' }],
  ['面试地点：星河大厦3楼第一会议室', { mode: 'ONSITE', address: '星河大厦3楼第一会议室' }],
  ['地点：邓城大道49号。联系人：王女士 1', { mode: 'ONSITE', address: '邓城大道49号' }],
  ['地点：华岭电力培训中心', { mode: 'ONSITE', address: '华岭电力培训中心' }],
  ['地址上海市浦东新区世纪大道35号', { mode: 'ONSITE', address: '上海市浦东新区世纪大道35号' }],
  ['请到科苑路15号办公楼二楼参加面试', { mode: 'ONSITE', address: '科苑路15号办公楼二楼' }],
  ['科苑路15号星河大厦3楼找王女士', { mode: 'ONSITE', address: '科苑路15号星河大厦3楼' }],
  ['时间地点：下午2点，科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['工作地点：科苑路15号', {}],
  ['王芳\n手机：13800000000\n地址：科苑路15号', {}],
  ['您导航科苑路15号就行', { mode: 'ONSITE', address: '科苑路15号' }],
  ['考场：华岭中学', { mode: 'ONSITE', address: '华岭中学' }],
  ['地点：星河科技（科技园北区A座）', { mode: 'ONSITE', address: '科技园北区A座' }],
  ['面试地点：科苑路15号\n我们是国内领先的在线教育平台', { mode: 'ONSITE', address: '科苑路15号' }],
  [
    '地点：人民路小学（人民路18号，近地铁站）',
    { mode: 'ONSITE', address: '人民路小学,人民路18号' },
  ],
  [
    '地点：星河中学（南校区），人民路18号',
    { mode: 'ONSITE', address: '星河中学,南校区,人民路18号' },
  ],
  ['公司地址：科苑路15号\n面试地点：人民路20号', { mode: 'ONSITE', address: '人民路20号' }],
  ['公司地址：科苑路15号\n面试地点：星河中学', { mode: 'ONSITE', address: '星河中学' }],
  ['公司地址：科苑路15号\n面试地点：杭州', { mode: 'ONSITE', address: '科苑路15号' }],
  ['公司地址：科苑路15号\n面试地点：总部大楼3楼', { mode: 'ONSITE', address: '科苑路15号' }],
  ['二、面试地点\n星河大厦\n三、其他', { mode: 'ONSITE', address: '星河大厦' }],
  ['请提前到达面试地点\n谢谢', {}],
  ['面试地点\n面试官\n王女士', {}],
  ['面试地点\n请到科苑路15号3楼', { mode: 'ONSITE', address: '科苑路15号3楼' }],
  ['原地点：科苑路15号，现地点：人民路20号', { mode: 'ONSITE', address: '人民路20号' }],
  ['请来我司面试', { mode: 'ONSITE' }],
  ['面试地点：星河大厦\n如有疑问可电话沟通', { mode: 'ONSITE', address: '星河大厦' }],
  ['面试方式：视频面试\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['面试形式：线上\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['面试地点：科苑路15号\n也可申请视频面试', { mode: 'ONSITE', address: '科苑路15号' }],
  [
    '恭喜您通过了视频面试！邀请您参加复试，地点：江南大道588号',
    { mode: 'ONSITE', address: '江南大道588号', roundLabel: '二面', roundNo: 2 },
  ],
  ['视频面试后请到公司面谈，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['线上面试，请提前调整视频设备。公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['将通过视频面试的方式进行。公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['电话面试', { mode: 'PHONE' }],
  ['到时候电话联系您', { mode: 'PHONE' }],
  ['刚刚给您打电话没有打通', {}],
  ['现场面试，到楼下给我打个电话', { mode: 'ONSITE' }],
  ['请带普通话证书，地点：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  // Where an interview was moved, the old place doesn't count, wherever it stands.
  ['地点改为人民路20号\n面试地点：科苑路15号', { mode: 'ONSITE', address: '人民路20号' }],
  ['面试地点：科苑路15号\n面试已换到人民路20号了哈', { mode: 'ONSITE', address: '人民路20号' }],
  [
    '面试地点由科苑路15号调整至人民路20号（原地点停电）\n面试地点：科苑路15号',
    { mode: 'ONSITE', address: '人民路20号' },
  ],
  [
    '地点：科苑路15号\n地点改为人民路20号\n地点再次变更为星河中学',
    { mode: 'ONSITE', address: '星河中学' },
  ],
  [
    '地点改到科苑路15号，其他不变\n原始邮件\n面试时间：明天上午10点\n面试地点：人民路20号',
    AT_TEN_IN_SHENZHEN,
  ],
  ['您明天上午10点的面试地点调整至科苑路15号', AT_TEN_IN_SHENZHEN],
  ['您明天上午10点的面试地点调整，时间另行通知', {}],
  ['面试地点：科苑路15号\n地点能否改为人民路20号？', { mode: 'ONSITE', address: '科苑路15号' }],
  ['面试地点：科苑路15号\n邮寄地址改为人民路20号', { mode: 'ONSITE', address: '科苑路15号' }],
  [
    '地点：科苑路15号 地铁1号线换到2号线人民广场站3号口出',
    { mode: 'ONSITE', address: '科苑路15号' },
  ],
  ['面试地点：科苑路15号\n笔试考点调整为华岭中学', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地点：科苑路15号，请在前台换成访客卡', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地点：科苑路15号\n面试改在人民路20号进行', { mode: 'ONSITE', address: '人民路20号' }],
  // What is said of a test isn't said of the interview behind it, unless both are in one place.
  [
    '笔试地点：科教楼201\n面试地点：行政楼五楼会议室',
    { mode: 'ONSITE', address: '行政楼五楼会议室' },
  ],
  ['笔试：14:00科教楼201\n视频面试：明天', { mode: 'VIDEO' }],
  ['笔试：线上进行\n面试：星河大厦3楼', { mode: 'ONSITE', address: '星河大厦3楼' }],
  ['流程：笔试、初试\n地点：科苑路15号\n请准时面试', { mode: 'ONSITE', address: '科苑路15号' }],
  ['笔试时间：14:00\n地点：科苑路15号\n面试随后进行', { mode: 'ONSITE', address: '科苑路15号' }],
  ['笔试地点改为华岭中学', { mode: 'ONSITE', address: '华岭中学', roundLabel: '笔试' }],
  ['面试地点（原科苑路15号）已改为人民路20号', { mode: 'ONSITE', address: '人民路20号' }],
  [
    '地点：科苑路15号\n现面试地点（因体检中心装修）变更为：\n人民路20号',
    { mode: 'ONSITE', address: '人民路20号' },
  ],
  // The company's address below a letter is the interview's only where the letter asks to come there.
  ['请准时参加面试\n公司地址\n科苑路15号', {}],
  ['请来我司面试\n公司地址\n科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['请到人民路20号面试\n公司地址\n科苑路15号', { mode: 'ONSITE', address: '人民路20号' }],
  ['面试时间\n明天上午10点\n公司地址\n科苑路15号', AT_TEN_IN_SHENZHEN],
  // An address ends where something else begins, and takes its room along.
  ['明天上午10点来科苑路15号面试', AT_TEN_IN_SHENZHEN],
  ['明天上午10点可以来科苑路15号面试吗', AT_TEN_IN_SHENZHEN],
  ['明天上午10点面试，公司地址科苑路15号，近地铁人民广场站3号口', AT_TEN_IN_SHENZHEN],
  ['地址：走马街12号 双休', { mode: 'ONSITE', address: '走马街12号' }],
  ['地址：科苑路15号 包吃住 月薪6000', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地址：科苑路15号 15 Keyuan Road', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地址：科苑路15号 星河大厦 3楼 王女士', { mode: 'ONSITE', address: '科苑路15号 星河大厦 3楼' }],
  ['地址：科苑路15号，3楼（302室），近地铁站', { mode: 'ONSITE', address: '科苑路15号,3楼,302室' }],
  ['地点：星河大厦3楼，1203', { mode: 'ONSITE', address: '星河大厦3楼,1203' }],
  ['请到科苑路15号，3楼参加市场部面试', { mode: 'ONSITE', address: '科苑路15号,3楼' }],
  // So it does with a gate or an area, but not with a sentence.
  ['地点：星河大厦 2103会议室 王女士', { mode: 'ONSITE', address: '星河大厦 2103会议室' }],
  ['地点：科苑路15号（北门进）205教室', { mode: 'ONSITE', address: '科苑路15号,北门进,205教室' }],
  ['地点：科苑路15号 D区，电话：1', { mode: 'ONSITE', address: '科苑路15号 D区' }],
  ['地点：科苑路15号（D区2栋，面试室5）', { mode: 'ONSITE', address: '科苑路15号,D区2栋,面试室5' }],
  ['地点：星河大学（东区）教学楼3楼', { mode: 'ONSITE', address: '星河大学,东区,教学楼3楼' }],
  ['地点：科苑路15号 3楼签到处', { mode: 'ONSITE', address: '科苑路15号 3楼签到处' }],
  ['请到时代广场 2305房面试', { mode: 'ONSITE', address: '时代广场,2305房' }],
  ['请到科苑路15号，面试室在二楼', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地点：科苑路15号，提前到会议室', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地址：科苑路15号 免费住宿 4人一室', { mode: 'ONSITE', address: '科苑路15号' }],
  // A "面试间" is online, unless it is a room in a building.
  ['面试地点：星河大厦 1号面试间', { mode: 'ONSITE', address: '星河大厦 1号面试间' }],
  ['面试地点：科苑路15号\n抽签后进入面试间', { mode: 'ONSITE', address: '科苑路15号' }],
  ['请到科苑路15号第二面试间面试', { mode: 'ONSITE', address: '科苑路15号第二面试间' }],
  ['地点：科苑路15号\n请到3楼的面试间等候', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地点：科苑路15号\n前台会带您到面试间', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地点：科苑路15号\n您的面试间：3号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['14:00面试间开放\n地址：科苑路15号', { mode: 'VIDEO' }],
  ['点击链接进入3号面试间\n地址：科苑路15号', { mode: 'VIDEO' }],
  [
    'HR带您进入面试间：https://a.cn\n地址：科苑路15号',
    { mode: 'VIDEO', meetingUrl: 'https://a.cn' },
  ],
  ['面试地点：科苑路15号\n面试间：https://a.cn', { mode: 'VIDEO', meetingUrl: 'https://a.cn' }],
  ['面试地点：牛客面试间3', { mode: 'VIDEO' }],
  ['面试间：12号，请登录 https://a.cn\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['1号面试间\nhttps://a.cn\n公司地址：科苑路15号', { mode: 'VIDEO', meetingUrl: 'https://a.cn' }],
  // Whoever enters by a device, or is to switch a camera on, comes to no building.
  ['请用电脑端进入3号面试间\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['请打开APP，进入3号面试间\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['请用浏览器参加面试\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['请在手机端进入3号面试间\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['3号面试间，请提前打开摄像头\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['请保持摄像头开启\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['地点：请用手机端进入3号面试间\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['请从HAPPY广场进入3号面试间，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['请带常用电脑参加面试，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['用手机进入系统查看面试时间，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['在前台寄放手机，进入面试室，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['3号面试间装有摄像头，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['园区内禁止打开摄像头，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['请打开摄像头扫码签到，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['考场全程开启摄像头，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['先完成测评，全程开启摄像头。地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  // But somebody does who is told where to.
  ['请打开摄像头，地点：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地址：科苑路15号\n前台会打开摄像头确认', { mode: 'ONSITE', address: '科苑路15号' }],
  // What a building was called, or is near to, doesn't end its address.
  ['地点：星河大厦（原远山大厦）A座12楼', { mode: 'ONSITE', address: '星河大厦,A座12楼' }],
  ['请到科苑路15号（近人民路）3楼面试', { mode: 'ONSITE', address: '科苑路15号,3楼' }],
  ['地点：星河科技（近江大厦3楼）', { mode: 'ONSITE', address: '近江大厦3楼' }],
  ['面试地址：https://a.example/1\n请用电脑打开', { meetingUrl: 'https://a.example/1' }],
  // Calls before the interview, and checks of papers, aren't the interview.
  ['经电话沟通，现邀请您面试，地点：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['地点：科苑路15号。会提前一天电话联系您确认', { mode: 'ONSITE', address: '科苑路15号' }],
  ['资格复审：网络复核。地点：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['岗位：前端，地点：科苑路15号。我们直接电话沟通吧', { mode: 'PHONE' }],
  ['请提前准备，明天电话联系您', { mode: 'PHONE' }],
  // The place of the interview outweighs what is said beside it.
  ['面试地点：科苑路15号\n有问题随时电话沟通', { mode: 'ONSITE', address: '科苑路15号' }],
  ['面试地点：科苑路15号\n请提前进入会议室', { mode: 'ONSITE', address: '科苑路15号' }],
  ['面试地点：科苑路15号\n总部会再安排一轮视频面试', { mode: 'ONSITE', address: '科苑路15号' }],
  ['面试地点：科苑路15号\n因天气原因，面试统一线上进行', { mode: 'VIDEO' }],
  ['面试地点：科苑路15号\nHR将通过电话进行面试', { mode: 'PHONE' }],
  ['面试地点：科苑路15号\n面试改在线上', { mode: 'VIDEO' }],
  ['邀请您参加视频面试。面试地点：科苑路15号', { mode: 'VIDEO' }],
  ['面试地点：杭州\n面试官会打给您', { mode: 'PHONE' }],
  ['面试地点：线上\n公司地址：科苑路15号', { mode: 'VIDEO' }],
  ['电话面试\n更多信息可关注我们的视频号', { platform: 'WECHAT', mode: 'PHONE' }],
  ['视频面试，不用来公司', { mode: 'VIDEO' }],
  ['面试形式：电话\n公司地址：科苑路15号', { mode: 'PHONE' }],
  [
    '由原来的线下面试改为线上视频面试：https://meeting.tencent.com/dm/a1',
    { platform: 'TENCENT_MEETING', mode: 'VIDEO', meetingUrl: 'https://meeting.tencent.com/dm/a1' },
  ],
  ['电话面试改为现场面试，地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  [
    '线下面试，如不便可改为线上视频面试。地址：科苑路15号',
    { mode: 'ONSITE', address: '科苑路15号' },
  ],
  [
    '原定现场面试，因台风影响，改为线上面试：https://meeting.tencent.com/dm/a1',
    { platform: 'TENCENT_MEETING', mode: 'VIDEO', meetingUrl: 'https://meeting.tencent.com/dm/a1' },
  ],
  ['现场面试，外地同学改为线上面试。地址：科苑路15号', { mode: 'ONSITE', address: '科苑路15号' }],
  ['首轮为电话面试，通过后转视频面试', { mode: 'PHONE' }],
  ['本轮面试通过电话面试的方式进行', { mode: 'PHONE' }],
  ['您参加的电话面试时间待定', { mode: 'PHONE' }],
  [
    '恭喜您通过电话面试！现邀请您到公司参加现场面试，地址：科苑路15号',
    { mode: 'ONSITE', address: '科苑路15号' },
  ],
  ['现场面试因天气原因改成视频面试。公司地址：科苑路15号', { mode: 'VIDEO' }],
  [
    '现场面试，因故无法到场的同学改为线上面试。地址：科苑路15号',
    { mode: 'ONSITE', address: '科苑路15号' },
  ],
  [
    '现场面试，因场地有限，外地同学改为线上面试。地址：科苑路15号',
    { mode: 'ONSITE', address: '科苑路15号' },
  ],
  [
    '会议号：123 456 7890 密码：a1B2',
    { mode: 'VIDEO', meetingCode: '1234567890', passcode: 'a1B2' },
  ],
  [
    '会议号 Meeting ID：123 456 7890\n会议密码 Passcode：1234',
    { mode: 'VIDEO', meetingCode: '1234567890', passcode: '1234' },
  ],
  // An address that only looks like a meeting program's leads to no meeting, whatever stands before it.
  ['https://zoom.us.evil.example/j/123456789', {}],
  ['会议链接：https://meeting.tencent.com.evil.example/dm/a1', { mode: 'VIDEO' }],
  // What stands before an "@" is a name to sign in with.
  ['会议链接：https://meeting.tencent.com:443@evil.example/dm/a1', { mode: 'VIDEO' }],
  [
    '链接https://meeting.tencent.com/dm/a1，请准时入会',
    { platform: 'TENCENT_MEETING', mode: 'VIDEO', meetingUrl: 'https://meeting.tencent.com/dm/a1' },
  ],
  [
    '链接https://meeting.tencent.com/dm/a1.\u200B 会议号：123456789',
    {
      platform: 'TENCENT_MEETING',
      mode: 'VIDEO',
      meetingUrl: 'https://meeting.tencent.com/dm/a1',
      meetingCode: '123456789',
    },
  ],
  // A recruiting system's page is the meeting, where the letter calls it so.
  [
    '登记表：https://t.zijieimg.com/a1/ 面试链接：https://a.feishu.cn/hire/short_url/a2',
    {
      platform: 'FEISHU',
      mode: 'VIDEO',
      meetingUrl: 'https://a.feishu.cn/hire/short_url/a2',
    },
  ],
  [
    '测评链接：https://a.example/1 面试链接：“https://a.example/2”。',
    { mode: 'VIDEO', meetingUrl: 'https://a.example/2' },
  ],
  [
    '面试入口：https://a.example/1\n公司地址：科苑路15号',
    { mode: 'VIDEO', meetingUrl: 'https://a.example/1' },
  ],
  [
    '会议链接：https://a.example/1\n会议链接更新为：https://a.example/2',
    { mode: 'VIDEO', meetingUrl: 'https://a.example/2' },
  ],
  [
    '会议链接：https://meeting.tencent.com/dm/a1\n链接改为：https://meeting.tencent.com/dm/a2',
    { platform: 'TENCENT_MEETING', mode: 'VIDEO', meetingUrl: 'https://meeting.tencent.com/dm/a2' },
  ],
  [
    '面试链接：https://a.example/1\n新链接：https://a.example/2\n改期面试链接：https://a.example/3',
    { mode: 'VIDEO', meetingUrl: 'https://a.example/2' },
  ],
  // Elsewhere its address tells it, or a word beside it.
  [
    '请登录 https://a.example/interview/room/8KdQ2x',
    { meetingUrl: 'https://a.example/interview/room/8KdQ2x' },
  ],
  ['查看须知：https://a.example/interview/notice/1', {}],
  ['面试地址：https://a.example/1（点击进入）', { meetingUrl: 'https://a.example/1' }],
  ['面试时间：14:00，链接：https://a.example/1', { meetingUrl: 'https://a.example/1' }],
  ['测评时间：14:00，链接：https://a.example/1', {}],
  ['请点击以下链接确认面试：\nhttps://a.example/1', {}],
  ['点击 https://a.example/1 参加问卷调查', {}],
  ['面试系统操作手册：https://a.example/1', {}],
  ['您预约的面试链接：https://a.example/1', { mode: 'VIDEO', meetingUrl: 'https://a.example/1' }],
  [
    '请点击 https://a.example/1 确认，再点击 https://a.example/2 进入面试',
    { meetingUrl: 'https://a.example/2' },
  ],
  ['登录面试系统 https://a.example/1 查看安排', {}],
  [
    '进入面试：https://a.example/1；查看日程：https://a.example/2',
    { mode: 'VIDEO', meetingUrl: 'https://a.example/1' },
  ],
  ['请登录 https://a.example/1；进入面试', { meetingUrl: 'https://a.example/1' }],
  ['期待与您面试\nhttps://a.example', {}],
  [
    '14:00请从 https://a.example/2 进入\n发件人：王敏\n面试链接：https://a.example/1',
    { meetingUrl: 'https://a.example/2' },
  ],
  // It isn't needed for a call or a visit, and a map leads to no room.
  ['14:00给您打电话\n发件人：王敏\n面试链接：https://a.example/1', { mode: 'PHONE' }],
  [
    '地点：科苑路15号\n面试入口：https://a.example/1（签到用）',
    { mode: 'ONSITE', address: '科苑路15号' },
  ],
  ['会议地址：https://map.example/1', {}],
  [
    '面试链接：https://a.example/1 请改昵称。https://meeting.tencent.com/dm/a1',
    { platform: 'TENCENT_MEETING', mode: 'VIDEO', meetingUrl: 'https://meeting.tencent.com/dm/a1' },
  ],
  [
    '会议链接：https://meeting.tencent.com/dm/a1\n如需调整时间请联系我。面试链接：https://a.example/1',
    { platform: 'TENCENT_MEETING', mode: 'VIDEO', meetingUrl: 'https://meeting.tencent.com/dm/a1' },
  ],
  [
    '面试链接【飞书】：https://a.feishu.cn/hire/short_url/a2',
    { platform: 'FEISHU', mode: 'VIDEO', meetingUrl: 'https://a.feishu.cn/hire/short_url/a2' },
  ],
  ['公司介绍视频链接：https://a.example/1', {}],
  ['资料链接更新为：https://a.example/1\n请更新客户端，更新链接：https://a.example/2', {}],
  ['确认面试链接：https://a.example/1', { mode: 'VIDEO' }],
  // A form is no meeting, though it may belong to a meeting program.
  [
    '请到科苑路15号面试。登记表：https://a.feishu.cn/share/base/form/1',
    { mode: 'ONSITE', address: '科苑路15号' },
  ],
  ['请到科苑路15号面试，用钉钉签到', { mode: 'ONSITE', address: '科苑路15号' }],
  ['飞书群面，请填飞书登记表', { platform: 'FEISHU', mode: 'VIDEO', roundLabel: '群面' }],
  [
    '下载：https://meeting.tencent.com/download/ 入会：https://meeting.tencent.com/dm/a1',
    { platform: 'TENCENT_MEETING', mode: 'VIDEO', meetingUrl: 'https://meeting.tencent.com/dm/a1' },
  ],
  // A meeting to try the sound in, or to wait in, replaces none.
  [
    '会议号：123456789\n请更新客户端\n测试会议号：987654321',
    { mode: 'VIDEO', meetingCode: '123456789' },
  ],
  ['候考室会议号：987654321\n会议号：123456789', { mode: 'VIDEO', meetingCode: '123456789' }],
  ['请提前进入测试会议，会议号：123456789', { mode: 'VIDEO', meetingCode: '123456789' }],
  // Of an old meeting and a new one the new one counts, wherever it stands.
  ['原会议号：123456789已取消，新会议号：987654321', { mode: 'VIDEO', meetingCode: '987654321' }],
  ['之前的会议号123456789请忽略，会议号：987654321', { mode: 'VIDEO', meetingCode: '987654321' }],
  ['会议号：123456789\n改期了\n会议号：987654321', { mode: 'VIDEO', meetingCode: '987654321' }],
  ['会议号：987654321\n原始邮件\n会议号：123456789', { mode: 'VIDEO', meetingCode: '987654321' }],
  [
    '腾讯会议号：123456789，现会议号改为987654321',
    { platform: 'TENCENT_MEETING', mode: 'VIDEO', meetingCode: '987654321' },
  ],
  [
    '会议号：987654321。如果无法入会，改用会议号：123456789',
    { mode: 'VIDEO', meetingCode: '987654321' },
  ],
  [
    '会议号：123456789。如无法入会，请点击https://meeting.tencent.com/dm/a1',
    {
      platform: 'TENCENT_MEETING',
      mode: 'VIDEO',
      meetingCode: '123456789',
      meetingUrl: 'https://meeting.tencent.com/dm/a1',
    },
  ],
  ['考虑到您在外地，本次线上面试，会议号：123456789', { mode: 'VIDEO', meetingCode: '123456789' }],
  ['请到科苑路15号面试，外地同学可用会议号：123456789', { mode: 'ONSITE', address: '科苑路15号' }],
  [
    '电话面试 https://jobs.example/1 https://us02web.zoom.us/j/12345678901?pwd=x.',
    {
      mode: 'VIDEO',
      platform: 'ZOOM',
      meetingUrl: 'https://us02web.zoom.us/j/12345678901?pwd=x',
      meetingCode: '12345678901',
    },
  ],
])('"%s" says %j', (text, fields) => {
  expect(parse(text)).toStrictEqual(fields);
});

test.each([
  ['星河银行股份有限公司', ['星河', '星河银行'], '星河银行'],
  ['来自星河的问候', ['星河科技', '星河'], '星河科技'],
  ['尊敬的王同学，感谢您投递星河科技的后端岗位', [], '星河科技'],
  ['【腾讯会议】\n远山数据招聘团队', [], '远山数据'],
  ['您好远山数据HR诚挚邀请您', [], '远山数据'],
  ['顺祝商祺\n远山数据 HR 小王', [], '远山数据'],
  ['王小明邀请您参加', [], undefined],
  ['星河科技 邀请您参加腾讯会议', ['腾讯'], '星河科技'],
  ['请先填写腾讯文档', ['腾讯'], undefined],
  ['Microsoft Teams meeting', ['Microsoft'], undefined],
  ['百度地图团队邀请您', ['百度'], '百度'],
  ['公司：百度地图', ['百度'], '百度'],
  ['这里是星河科技招聘团队', [], '星河科技'],
  ['您好，我是星河科技的HR，想约您聊聊', [], '星河科技'],
  ['【职联网】您收到一份邀请！企业：远山数据；时间：', [], '远山数据'],
  ['【职联网】星河数据邀请您于明天面试', [], '星河数据'],
  ['【面试邀请】感谢您投递后端开发工程师岗位，', [], undefined],
  ['【校招】明天14:00复试', [], undefined],
  ['您好，业务负责人邀请您明天面谈', [], undefined],
  // Of several lines, so that its bracket is no signature of a text message.
  ['【就业指导中心】\n面试时间：', [], undefined],
  ['我院本年度校园招聘', [], undefined],
  ['有问题请随时联系HR', [], undefined],
  ['感谢您投递产品运营的岗位', [], undefined],
  ['经评定邀请您参加面试。地点：星河大厦3楼人力资源部', [], undefined],
  ['我们很高兴邀请您参加面试', [], undefined],
  ['您好，非常高兴地邀请您参加面试', [], undefined],
  ['您好，远山置地邀请您参加面试', [], '远山置地'],
  ['我是青禾网的HR', [], undefined],
  ['我是来自远山数据的HR', [], '远山数据'],
  ['谨代表远山数据邀请您参加面试', [], '远山数据'],
  ['您好，远山数据现邀请您参加面试', [], '远山数据'],
  ['【远山数据】您在星河的经历很好', ['星河'], '远山数据'],
  ['【远山数据】星河也给了您机会', ['星河'], undefined],
  ['【京东物流】您好，邀请您参加面试', ['京东科技'], '京东物流'],
  ['京东招聘团队邀请您参加面试', ['京东科技'], '京东科技'],
  ['Thank you for your interest in this opportunity', ['OPPO'], undefined],
  ['OPPO2027校园招聘', ['OPPO'], 'OPPO'],
  ['招聘Unity3D工程师', ['Unity'], undefined],
])('the sender of "%s", with jobs at %j, is %s', (text, companies, company) => {
  expect(parse(text, companies).company).toBe(company);
});

test.each([
  ['【启明医疗】您好，', ['苏州启明医疗器械有限公司'], '苏州启明医疗器械有限公司'],
  ['您好，我是云栈的HR小陈，', ['飞梭出行', '杭州云栈信息技术'], '杭州云栈信息技术'],
  ['不好意思，云栈这边想约您', ['杭州云栈信息技术'], '杭州云栈信息技术'],
  ['不好意思，云栈这边想约您', ['杭州云栈信息技术', '北京云栈科技'], undefined],
  ['【童心幼儿园】您好，', ['芜湖市鸠江区童心幼儿园'], '芜湖市鸠江区童心幼儿园'],
  ['我是京东的HR，看到您在云栈的经历，', ['云栈'], undefined],
  ['目前云栈这边想约您', ['云栈'], '云栈'],
  ['最近云栈科技想邀请您聊聊', ['云栈科技'], '云栈科技'],
  ['中国电信股份有限公司苏州分公司邀请您面试', ['中国电信'], '中国电信'],
  [
    '感谢您投递兴业银行股份有限公司南京分行',
    ['兴业银行股份有限公司苏州分行'],
    '兴业银行股份有限公司南京分行',
  ],
  ['恭喜您通过江汀大学附属江汀医院的初筛', ['江汀大学', '江汀医院'], undefined],
  ['恭喜您通过江汀大学医学院附属医院的初筛', ['江汀大学'], '江汀大学'],
  ['【招商银行南京分行】您好，', ['招商银行', '招商银行杭州分行'], '招商银行'],
  ['江汀医院面试定于明天在医院三楼进行', ['江汀医院'], '江汀医院'],
  ['您在江汀大学应聘校医院护士一职', ['江汀大学'], '江汀大学'],
  ['远山数据有限公司诚邀同学参加杭州分公司的面试', [], '远山数据有限公司'],
  [
    '感谢投递云栈会计师事务所(普通合伙)\n云栈人事部',
    ['云栈会计师事务所(普通合伙)'],
    '云栈会计师事务所(普通合伙)',
  ],
])('"%s" finds the job among those at %j that is at %s', (text, companies, company) => {
  expect(parse(text, companies).company).toBe(company);
});

test.each([
  ['京东物流', '京东科技'],
  ['北京银行', '上海银行'],
  ['平安银行', '平安证券'],
  ['顺丰速运', '顺丰同城'],
  ['芜湖市人民医院', '鸠江区人民医院'],
  ['芜湖市人民医院', '芜湖市鸠江区人民医院'],
  ['兴业银行（南京分行）', '兴业银行股份有限公司信用卡中心'],
  ['云栈会计师事务所（特殊普通合伙）浙江分所', '云栈会计师事务所（特殊普通合伙）江苏分所'],
  ['Star', 'Starlight'],
  ['京东', '北京东方'],
])('a letter from %s is about no job at %s, nor the other way round', (one, other) => {
  expectJobs(one, other, [[], [one], [one]]);
  expectJobs(other, one, [[], [other], [other]]);
});

test.each([
  ['比亚迪', '比亚迪汽车工业有限公司'],
  ['比亚迪', '比亚迪半导体'],
  ['比亚迪', '比亚迪半导体股份有限公司'],
  ['京东', '京东物流'],
  ['大疆', '深圳市大疆创新科技有限公司'],
  ['中国银行', '中国银行间市场交易商协会'],
  ['华为', '华为云'],
  ['美的集团', '美的置业'],
  ['南京医科大学', '南京医科大学附属医院'],
  ['新东方', '新东方在线'],
  ['中建三局', '中建三局一公司'],
  ['中建三局', '中建三局第一建设工程有限责任公司'],
  ['阳光小学', '阳光小学附属幼儿园'],
  ['星河', '星河湾'],
  ['阿里巴巴', '阿里巴巴影业集团有限公司'],
  ['招商证券', '招商证券资产管理有限公司'],
])(
  'a letter from %s is about a job at %s where none is at its own, and the other way round',
  (one, other) => {
    expectJobs(one, other, [[other], [one], [one]]);
    expectJobs(other, one, [[one], [other], [other]]);
  },
);

/** Found with a job only at the other company, and with one at each. */
function expectJobs(sender: string, other: string, found: string[][]): void {
  for (const letter of [`【${sender}】您好，邀请您参加面试`, `您好，我是${sender}的HR小李`]) {
    const jobs = [[other], [sender, other], [other, sender]].map((board) =>
      jobsAt(
        parse(letter, board).company,
        board.map((company) => ({ company })),
      ),
    );
    expect(jobs.map((some) => some.map(({ company }) => company))).toEqual(found);
  }
}

test('of the server’s reading only what a round can take is kept', () => {
  const fields = { company: '远山', startAt: '明天', mode: 'MAIL', roundNo: 99, address: null };
  expect(readInviteReply({ fields })).toStrictEqual({ company: '远山' });
});

test.each([' 不来回', '面试改到', 'Thu 3/4 ', '是', '考试：', '链接：', 'https://a/ '])(
  'a text that repeats "%s" is read at once',
  (phrase) => {
    expect(parse(phrase.repeat(1000))).toStrictEqual({});
  },
  5_000,
);
