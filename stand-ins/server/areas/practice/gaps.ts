/** A number in words, with what it counts: "十分" and "千万" alone are none. */
const COUNTED =
  /[二两三四五六七八九十百千万][几多]?(?:个|位|名|人|次|条|行|元|块|倍|成|分之|毫秒|秒|分钟|小时|天|周|年)/;
/** "有一天", "每一周" and "上半年" say when, not how long; "万一" and "统一" only end in a number. */
const ONE_OR_HALF =
  /(?<!有|某|每|同|这|那|上|下|万|统)[一半](?:半|倍|成|秒|分钟|个?小时|天|周|个月|年)/;
/** "第二天" isn't two days. */
const FIGURE = new RegExp(
  `(?<!第 ?[\\d一二三四五六七八九十百]{0,5})(?:\\d|${COUNTED.source}|${ONE_OR_HALF.source})`,
);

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
    sign: FIGURE,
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
