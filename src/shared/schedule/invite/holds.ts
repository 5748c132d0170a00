import { wordFinder } from './words';

const findDoubts = wordFinder({
  ifSo: `
    如 如下午 如下周 若您 若有 若不 若无 若需 若因 若未 若要 若遇 若能 若对 若在 若是 若本 若时间 若临时
    假如 倘若 要是 万一 否则 不然 一旦 除非 if unless otherwise in_case
    不…的话 没…的话 有…的话 来不了的话 也可 亦可 或可 可申请 外地同学 外地候选人 异地同学
    迟到 缺席 爽约 逾期 超时 超过 过时 过期
    未按 未能按 未及时 未在 未签到 未参加 未接到 未收到 未完成
    无法…者 不能…者 无法…的同学 不能…的同学 无法…的候选人`,
  afterwards: '通过后 通过之后 通过者 通过的同学 合格后 合格者 入围者',
  over: `
    通过 恭喜…通过 已通过 已经通过 顺利通过 成功通过 未能通过 未通过 未能进入
    已过 过了 过啦 结束了 已结束 已完成 经过 反馈 表现 上次 上周 刚才 昨天
    感谢…参加 感谢…投递 感谢…应聘 感谢…申请 感谢…关注 谢谢…参加`,
  nothing: `
    如下 如期 如约 如题 如上 如图 如家 如何 如实 如所 如您所 如你所 如前所 例如 比如 诸如 正如
    推迟到 迟到了 因…迟到 由于…迟到 勿迟到 不要迟到 避免迟到 以免迟到
    请通过 将通过 可通过 通过以下 通过下方 通过链接 通过邮件 通过短信 通过电话 通过视频
    通过腾讯 通过飞书 通过…进行 通过…参加 通过…加入 通过…联系`,
});

/** Takes out what is said only for a case, and what is over, once for all that reads the letter. */
export function whatHolds(text: string): string {
  return (text.match(/[^。!?;\n]*(?:[。!?;\n]|$)/g) ?? []).map(whatHoldsIn).join('');
}

function whatHoldsIn(sentence: string): string {
  const clauses = sentence.match(/[^,]+,?/g) ?? [];
  let rest = '';
  for (const clause of clauses) {
    const [doubt] = findDoubts(clause);
    if (doubt?.meaning === 'ifSo') return `${rest}${clause.slice(0, doubt.index)}\n`;
    if (doubt?.meaning === 'afterwards') return `${rest}\n`;
    if (!doubt) rest += clause;
  }
  return rest;
}
