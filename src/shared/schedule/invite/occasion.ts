import { wordFinder } from './words';

/** What happens at a time that a letter names. */
export type Occasion =
  /** The interview, which was moved to this time. */
  | 'moved'
  /** "面试时间：" */
  | 'appointed'
  /** "时间：" */
  | 'labelled'
  | 'interview'
  /** The interview, which was moved from this time. */
  | 'old'
  | 'test'
  /** When to arrive for it, and what else stands there without a day of its own. */
  | 'beside'
  /** "How about Thursday at 14:00?" */
  | 'offered'
  /** It is offered with others. */
  | 'open'
  | 'other'
  | 'unsaid';

/** "@" stands for the time itself. */
const findOccasions = wordFinder({
  moved: `
    改期到 以@ 改@ 改约@ 改期@ 应为 应是 应该是 调整后 变更后 更改后 修改后 更新后 改期后 已…重新安排 那就 那@ 现安排 现定
    新时间 新的时间 新面试时间 新的面试时间 正确时间 正确的 现时间 最新时间
    new_time new_interview @instead @work_instead new_appointment it's_now will_now @rather_than new时间 updated:@`,
  interview: `
    具体 准时 开始 日程 面试 面谈 面聊 见面 会议 沟通 聊 试讲 试工 考核 到访 来访
    有一场 有场 参加…面试 参加…沟通 @到…面 预约@ 预约在@ 预约于@ 准时到场 到场参加 到场面试 预约成功 预约时间 安排时间 约定时间
    初试 复试 初面 复面 一面 二面 三面 四面 五面 终面 群面 单面 技术面 主管面 电话面 HR面 HR_面
    interview meeting call chat start`,
  test: '笔试 测评 机试 考试 test_will_now assessment_will_now',
  beside: `
    开始签到 开始报到 开始入场 开始候场 开始候考 开始核验 开始发号 签到 报到 登记 集合 入场 到场 候场 候考
    到达 抵达 @到 @前到 @之前到 @前抵达 面试入口将 上楼 早于@ 楼下 等您 等你
    arrive doors`,
  other: `
    @前 @之前 @以前 @内 @之内 @后 @之后 @以后 @起 @止 @为止 @之间 @期间 @未
    截止 截至 最晚 最迟 不晚于 有效期 有效至 失效 过期 关闭 开放 开门 关门 营业
    last_updated by between@ before until no_later_than due deadline ddl expire expires closes closed ends submitted received down_for_maintenance be_back
    briefing info_session webinar webinar…interview result…interview results…interview tech_check
    @自动 入口将 @前到岗 至@ 保留到 每@ 每天@ 每日@ 测试会议 设备测试 视频测试 网络测试 测试设备 测试网 调试 试设备 试连 试音 试麦 发车 班车
    宣讲 宣讲会 双选会 讲座 体检 入职 培训 名单 签约 维护
    上班 下班 行政班 白班 夜班 早班 晚班 办公 开饭 用餐 午餐 午休 休息 例会 工作日 值班 咨询 回拨 热线 回复 答复 来电确认 反馈 确认是否 选择 任选 任意 预约 可预约 更新时间 填写 提交 完成 回传 发您 发你 发给 给您发 给你发
    登录系统 投递 申请 报名 收到 发布 公布 公示 发送 查询 打印 结果 面试结果 面试经验 结束 沟通薪资 薪资沟通 沟通offer offer沟通`,
  old: `
    instead_of rather_than (was@ was:@ old:@ previously…@ originally…@ 原@ 原定 原本 原来 原先 原计划 原约 原安排 原时间 原面试时间 原会议时间 本来 不是 不是@ 那就不
    变更前 调整前 更改前 修改前 改期前 之前发 之前通知 之前…约 误写 误发 此前 刚才发 先前`,
  open: `
    最早@ 选@ @任 @内任 @中任 @中选 @里选 @之间任 @随时 @均 @都 @我都 @您选 @您挑 @你选 @你挑 请选择…@ @二选一 @(二选一 @三选一 @(三选一`,
  // The first ones are questions, which move nothing yet.
  nothing: `
    能…改期到 可否改期到 可以改期到 find_a_new_time 预约的 报名的
    面试官 面试间 面试链接 面试地点 面试形式 面试方式 会议室 会议号 会议链接 会议中心 会议密码 办公楼 办公室 办公区
    @自动化 @自动驾驶 @自动控制 @自动开始 @自动开启 @前台 @前端 @前往 @前来 @后端 @后台 @后勤 @内推 @内部 那@的`,
});

/** "面试时间:", "时间定在", "更新时间:" */
const LABEL = /([\p{L} ]*)(?:时间|日期|时段|\b(?:date|time|when)\b)[^\d]{0,5}$/iu;
const CLAUSE_START = /[,。;!?\n]/;
const SENTENCE_START = /[。;!?\n]/;
/** "咨询顾问" and "预约专员" */
const JOB = /^(?:工程师|[专人]员|顾问|经理|主管|编辑|讲师|教室|中心|[师员岗])/;
/** Words that stand further away tell nothing of a time. */
const REACH = 50;

/** What the label or the nearest word tells, in the clause of a time. */
export function occasionOf(text: string, from: number, to: number): Occasion {
  const before = text.slice(Math.max(0, from - REACH), from);
  const clause = (before.split(CLAUSE_START).at(-1) ?? '').trimEnd();
  const behind = (text.slice(to, to + REACH).split(CLAUSE_START)[0] ?? '').trimStart();
  const at = clause.length;
  const whole = `${clause}@${behind}`;
  const [nearest] = findOccasions(whole)
    .filter(({ end }) => !JOB.test(whole.slice(end)))
    // What stands before a "改期到" was moved by it.
    .filter(({ meaning, index }) => meaning !== 'moved' || index <= at)
    .map(({ meaning, index, end }) => ({ meaning, away: Math.max(at - end, index - at - 1) }))
    .sort((a, b) => a.away - b.away);
  // "面试时间：18:00前" is a deadline all the same.
  const isAtTime = nearest && nearest.away < 0;
  const said = (isAtTime ? undefined : labelled(clause)) ?? nearest?.meaning ?? 'unsaid';
  // "已重新安排，面试时间：…"
  const sentence = findOccasions(before.split(SENTENCE_START).at(-1) ?? '');
  const isMoved =
    !/other|old|beside/.test(said) && sentence.some(({ meaning }) => meaning === 'moved');
  return isMoved ? 'moved' : said;
}

/** A label that names neither an interview nor a test is of something else: "提交时间:". */
function labelled(clause: string): Occasion | undefined {
  const [, words] = LABEL.exec(clause) ?? [];
  if (words === undefined) return undefined;
  // "您的时间", "Time 时间"
  const name = words.replace(/.*的|请记.|请注意|请留意|日期|date(?: and)?|time/gi, '').trim();
  if (!name) return 'labelled';
  const meaning = findOccasions(`${name}时间`).at(-1)?.meaning ?? 'other';
  return meaning === 'interview' ? 'appointed' : meaning;
}

/** The letter invites to something, but to no interview. */
export function isOtherEvent(text: string): boolean {
  const isInterview = /试|聊|面谈|[初复一二三四终群]面|interview/i.test(text);
  return !isInterview && /宣讲|双选会|招聘会|开放日|直播带岗|讲座|体检|入职[^时日]|报到/.test(text);
}
