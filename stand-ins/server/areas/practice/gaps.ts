/** Numbers that name something or say when: "第二天", "Vue3", "上一周", "有一天", "万一". */
const NO_SIZES =
  /(?:第 ?|[a-z])[\d一二三四五六七八九十百]+|[某每同这那上下]一|有一天|[上下]半年|万一|统一|千万别/gi;
const SIZES =
  /\d|[一二两三四五六七八九十百几][十百千万几多]|[二两三四五六七八九十百千万](?:个|位|名|人|次|条|倍|成|分之|毫秒|秒|分钟|小时|天|周|年)|[一几][半倍成]|[一半]个?(?:秒|分钟|小时|天|周|月|年)/;

/** What a good answer has, how it is recognised, and what is said where it is missing. */
export const GAPS = {
  METHOD: {
    sign: /先|然后|最后|第一|通过|步/,
    has: '做法有先后',
    lacks: '没讲具体是怎么做的',
    fix: '把做法拆成两三步来讲',
    bridge: '具体做法是，先……，再……。',
  },
  DATA: {
    sign: { test: (text: string) => SIZES.test(text.replace(NO_SIZES, '')) },
    has: '有数字',
    lacks: '没有数字，听不出效果有多大',
    fix: '每个结果都带一个数字',
    bridge: '结果从……变成了……。',
  },
  OWNERSHIP: {
    sign: /我(?!们)/,
    has: '说清了自己做的部分',
    lacks: '分不清哪些是你做的',
    fix: '说明哪些是你做的，哪些是同事做的',
    bridge: '其中我负责的是……。',
  },
  TRADEOFF: {
    sign: /因为|所以|方案|比较|代价|权衡|取舍/,
    has: '讲了为什么这么选',
    lacks: '没讲为什么不选别的做法',
    fix: '每个关键做法，都补一句「为什么不选别的」',
    bridge: '也想过……，但是……，所以没选。',
  },
  VALIDATION: {
    sign: /验证|确认|上线后|监控|对比|测试|复盘/,
    has: '有验证',
    lacks: '没讲事后怎么确认有效',
    fix: '结尾补一句怎么确认有效',
    bridge: '事后我通过……确认了效果。',
  },
};

export type Gap = keyof typeof GAPS;

/** The most important first. */
export const ALL_GAPS = Object.keys(GAPS) as Gap[];

export function gapsIn(text: string): Gap[] {
  return ALL_GAPS.filter((gap) => !GAPS[gap].sign.test(text));
}
