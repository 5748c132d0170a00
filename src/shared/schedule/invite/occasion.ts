import { wordFinder } from './words';

/** What happens at a time that a letter names. */
export type Occasion =
  /** The interview, which was moved to this time. */
  | 'moved'
  /** "面试时间：" */
  | 'appointed'
  | 'interview'
  | 'test'
  | 'other'
  | 'unsaid';

/** "@" stands for the time itself. */
const findOccasions = wordFinder({
  moved: `
    改期到 改@ 已…重新安排 那就 那@ 现安排 现定
    新时间 新的时间 新面试时间 新的面试时间 正确时间 现时间 最新时间
    moved_to rescheduled_to changed_to postponed_to`,
  appointed: `
    时间: 日期: date: time: when:
    面试时间 面试日期 初试时间 复试时间 一面时间 二面时间 三面时间 终面时间
    会议时间 开始时间 日程时间 面试时段 预约时段 预约时间`,
  interview: `
    时间 准时 开始 面试 面谈 面聊 见面 会议 沟通 聊
    初试 复试 初面 复面 一面 二面 三面 四面 五面 终面 群面 单面 技术面 主管面 电话面 HR面 HR_面
    interview meeting call chat`,
  test: '笔试 测评 机试 考试 笔试时间 考试时间 测评时间',
  other: `
    @前 @之前 @以前 @内 @之内 @后 @之后 @以后 @起 @止 @为止 @之间 @期间
    截止 截至 最晚 最迟 不晚于 有效期 有效至 失效 过期 关闭 开放 by before until due deadline ddl
    签到 报到 登记 集合 入场 到场 候场 候考 发车 班车
    宣讲 宣讲会 双选会 讲座 体检 入职 签约 维护 上班 办公 工作日 值班 咨询 回拨 热线
    回复 答复 来电确认 反馈 确认是否 选择 任选 任意 预约 填写 提交 完成 回传 登录系统
    投递 申请 报名 收到 发布 公布 发送 结果 面试结果 结束
    签到时间 报到时间 集合时间 入场时间 候考时间 截止时间 截止日期 结束时间
    工作时间 办公时间 咨询时间 投递时间 报名时间 发送时间 创建时间 更新时间
    可预约时段 可预约时间
    原@ 原定 原本 原来 原先 原计划 原约 原安排 原时间 原面试时间 原会议时间 本来 不是`,
  // The first ones are questions, which move nothing yet.
  nothing: `
    能…改期到 可否改期到 可以改期到
    面试官 面试间 面试链接 面试地点 面试形式 面试方式 会议室 会议号 会议链接 会议中心 会议密码
    办公楼 办公室 办公区 @前台 @前端 @前往 @前来 @后端 @后台 @后勤 @内推 @内部`,
});

/** Words that stand further away tell nothing of a time. */
const REACH = 100;
const CLAUSE_START = /[,。;!?\n]/;
const SENTENCE_START = /[。;!?\n]/;

/** The nearest word in the clause of a time tells, else the last one in the sentence before it. */
export function occasionOf(text: string, from: number, to: number): Occasion {
  const before = text.slice(Math.max(0, from - REACH), from);
  const clause = (before.split(CLAUSE_START).at(-1) ?? '').trimEnd();
  const behind = (text.slice(to, to + REACH).split(CLAUSE_START)[0] ?? '').trimStart();
  const at = clause.length;
  const words = findOccasions(`${clause}@${behind}`)
    // What stands before a "改到" was moved by it.
    .filter(({ meaning, index }) => meaning !== 'moved' || index <= at)
    .map(({ meaning, index, end }) => ({ meaning, away: Math.max(at - end, index - at - 1) }))
    .sort((a, b) => a.away - b.away);
  const sentence = findOccasions(before.split(SENTENCE_START).at(-1) ?? '');
  const nearest = words[0]?.meaning ?? sentence.at(-1)?.meaning ?? 'unsaid';
  // "已重新安排，面试时间：…"
  const isMoved = nearest !== 'other' && sentence.some(({ meaning }) => meaning === 'moved');
  return isMoved ? 'moved' : nearest;
}

/** The letter invites to something, but to no interview. */
export function isOtherEvent(text: string): boolean {
  const isInterview = /试|面谈|[一二三四五终群]面|interview/i.test(text);
  return !isInterview && /宣讲|双选会|招聘会|开放日|讲座|体检|入职|报到/.test(text);
}
