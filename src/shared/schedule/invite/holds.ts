import { wordFinder } from './words';

const findDoubts = wordFinder({
  ifSo: `
    如 如下午 如下周 要是 万一 否则 不然 一旦 除非 if unless otherwise in_case should_you should_it should_this
    should_that should_anything without_a_reply if_you…not_available
    not_take_place…if find_another…if find_a_new…if
    如不 如无法 如无人 如没有收到 如有疑问 如有问题
    如…不方便 如…不可以 如…不合适 如…不感兴趣 如…没有时间 如…没有空 如…未确认 如…没有确认
    不…的话 没…的话 有…的话 来不了的话 也可 亦可 或可 可申请 外地同学 外地候选人 外地应聘者可 外地考生可 异地同学
    迟到 缺席 爽约 逾期 超时 超过 过时 过期 未按 未能按 未及时 未在 未签到 未到场视 内未 未参加 未接到 未收到 未完成
    无法…者 不能…者 无法…的同学 不能…的同学 无法…的候选人`,
  afterwards: '通过后 通过之后 通过者 通过的同学 合格后 合格者 入围者',
  over: '考虑到 未能进入 已过 过了 过啦 结束了 已结束 已完成 打过 联系过 聊过 沟通过 见过',
  // "感谢您参加一面" is over, but "感谢您报名参加明天14:00的面试" isn't.
  overWithoutTime: `
    通过 恭喜…通过 恭喜…完成 祝贺…通过 祝贺…完成 已通过 已经通过 顺利通过 成功通过 未能通过 未通过 经过
    专注 主营 致力于 领先的 旗下 从事 成立于 产品是 我们主要做
    反馈 表现 上次 上周 刚才 刚刚 昨天
    感谢…参加 感谢…抽 感谢…来 根据…结果 感谢…投递 感谢…应聘 感谢…申请 感谢…关注 谢谢…参加`,
  // "如您方便，请于明天14:00参加面试" is the invitation itself. "2026-10-20 18:05自动过期" is a deadline.
  nothing: `
    如无 如没有 如…没问题 如…方便 如…可以 如…合适 如…确认 如…愿意 如…有意 如…兴趣 如…考虑 如…机会
    如…有时间 如…有空 if_you…available if_you…interested if…convenient 主要是 重要是
    没有的话 没…问题的话 没…异议的话 有时间的话 有空的话 有兴趣的话 有意…的话 如意 如玉 如月 如梦 如雪 如云 如兰 面试已过期 邀请已过期 20…过期 已超时 已逾期
    如下 如期 如约 如题 如上 如图 如家 如何 如实 如所 如您所 如你所 如前所 例如 比如 诸如 正如
    推迟到 迟到了 勿…缺席 因…迟到 因超时 由于…迟到 勿迟到 别迟到 不要迟到 避免迟到 以免迟到
    通过当天 请通过 将通过 可通过 通过以下 通过下方 通过链接 通过邮件 通过短信 通过电话 通过视频
    通过腾讯 通过飞书 通过…进行 通过…参加 通过…加入 通过…联系`,
});

/** "不能参加请回复N,我们会为您重新安排" and "时间有变会通知您" are such cases without an "if". */
const UNSAID_IF: readonly RegExp[] = [
  /(?<![\p{L}\d])(?:不能|无法|不)(?:参加|出席|来|到场)请?(?:提前|告知|回)[^,。;!?\n]{0,30},?[^,。;!?\n]{0,30}(?:重新|[另再改]约|约[别其])[^,。;!?\n]*/gu,
  // "Can't make it? Reply, and we'll find another time." and "To reschedule, pick a new time." But what
  // names a time may be the invitation itself.
  /(?<=(?:^|[。;!?\n]) *)(?:(?:time )?(?:not|need to) [^\d。;!?\n]{0,40}\?|to (?:reschedule|cancel|change)\b[^\d。;!?\n]{0,40},)(?:(?![^。;!?\n]*\d:)[^。;!?\n]*)?/gi,
  /(?<![\p{L}\d])时间有变[化动]?(?:我们?)?会(?!议)[^,。;!?\n]*/gu,
];

/** What is said between a test's time or place and the interview is the test's. */
export const TEST_BEFORE =
  /(?:[笔机考]试|测评)(?:时间|地点|安排|[定于在为:]| ?\d)[\s\S]*?(?<!\p{L})(?=\p{L}{0,4}(?:[面初复]试|试讲|一面))/gu;

/** "如有疑问请联系我,面试时间:" speaks of the interview again. */
const LABEL = /^[^\d:]{2,9}:/;

/** Takes out what is said only for a case, and what is over, once for all that reads the letter. */
export function whatHolds(text: string): string {
  const rest = UNSAID_IF.reduce((left, one) => left.replace(one, ' '), text);
  return (rest.match(/[^。!?;\n]*(?:[。!?;\n]|$)/g) ?? []).map(whatHoldsIn).join('');
}

function whatHoldsIn(sentence: string): string {
  const clauses = sentence.match(/[^,]+,?/g) ?? [];
  let rest = '';
  let isDoubtful = false;
  for (const clause of clauses) {
    const [doubt] = findDoubts(clause);
    isDoubtful &&= !LABEL.test(clause);
    if (isDoubtful) continue;
    isDoubtful = doubt?.meaning === 'ifSo' || doubt?.meaning === 'afterwards';
    const isTimed = doubt?.meaning === 'overWithoutTime' && /\d:\d\d/.test(clause);
    if (!doubt || isTimed) rest += clause;
    if (doubt?.meaning === 'ifSo') rest += clause.slice(0, doubt.index);
    if (isDoubtful) rest += '\n';
  }
  return rest;
}
