import type { InterviewerStyle } from '#shared/practice/records';
import type { QuestionName } from './questions';

/** Numbers that name something or say when: "第二天", "Vue3", "上一周", "有一天", "万一". */
const NO_SIZES =
  /(?:第 ?|[a-z])[\d一二三四五六七八九十百]+|[某每同这那上下]一|有一天|[上下]半年|万一|统一|千万别/gi;
const SIZES =
  /\d|[一二两三四五六七八九十百几][十百千万几多]|(?:十[一二三四五六七八九]|[二两三四五六七八九十百千万])(?:个|位|名|人|家|次|条|件|本|份|元|块|倍|成|分之|毫秒|秒|分钟|小时|天|周|年)|[一几][半倍成]|[一半]个?(?:秒|分钟|小时|天|周|月|年)/;

/** Whether a text tells how much or how many. */
export const hasSize = (text: string): boolean => SIZES.test(text.replace(NO_SIZES, ''));

/** "没有吵过架，我一般听别人的。" */
const NEVER_HAPPENED = /^.{0,8}(?:没(?:有|什么|啥|犯|出|想(?!到)|考虑)|很少)/;

interface GapRule {
  sign: { test(text: string): boolean };
  /** Where nobody would miss it, though there is no sign of it. */
  needless?: { test(text: string): boolean };
  has: string;
  lacks: string;
  fix: string;
  bridge: string;
}

/**
 * What a good answer has, how it is recognised, and what is said where it is missing. Each has the
 * name of the question that asks for it.
 */
export const GAPS = {
  METHOD: {
    sign: /先|然后|后来|接着|最后|第一|通过|步|发现/,
    needless: new RegExp(`.{25}|${NEVER_HAPPENED.source}`, 's'),
    has: '做法有先后',
    lacks: '没讲具体是怎么做的',
    fix: '把做法拆成两三步来讲',
    bridge: '具体做法是，先……，再……。',
  },
  DATA: {
    sign: { test: hasSize },
    has: '有数字',
    lacks: '没有数字，听不出效果有多大',
    fix: '每个结果都带一个数字',
    bridge: '结果从……变成了……。',
  },
  OWNERSHIP: {
    sign: /我(?!们)/,
    needless: /^(?!.*我们)./s,
    has: '说清了自己做的部分',
    lacks: '分不清哪些是你做的',
    fix: '说明哪些是你做的，哪些是同事做的',
    bridge: '其中我负责的是……。',
  },
  TRADEOFF: {
    sign: /因为|所以|不然|否则|毕竟|如果|怕|担心|方案|(?<!没.{0,2})(?:想|考虑)过|比较(?=了|过)|代价|权衡|取舍/,
    needless: NEVER_HAPPENED,
    has: '讲了为什么这么选',
    lacks: '没讲为什么不选别的做法',
    fix: '每个关键做法，都补一句「为什么不选别的」',
    bridge: '也想过……，但是……，所以没选。',
  },
  VALIDATION: {
    sign: /验证|确认|核对|上线后|稳定在|监控|对比|测试|复盘|抽查|回访|跟踪|观察|比了/,
    needless: { test: (text) => hasSize(text) || NEVER_HAPPENED.test(text) },
    has: '有验证',
    lacks: '没讲事后怎么确认有效',
    fix: '结尾补一句怎么确认有效',
    bridge: '事后我通过……确认了效果。',
  },
  clarify: {
    sign: /.{10}/s,
    has: '说得明白',
    lacks: '说得太短，听不出具体情况',
    fix: '多说两句，讲得具体一点',
    bridge: '具体来说，……。',
  },
  intro: {
    // Half of what can be said in a minute.
    sign: /.{100}/s,
    has: '自我介绍讲得充分',
    lacks: '自我介绍离一分钟还差不少',
    fix: '把自我介绍讲满一分钟',
    bridge: '和这个岗位最相关的是……。',
  },
} satisfies Partial<Record<QuestionName, GapRule>>;

export type Gap = keyof typeof GAPS;

/** The most important first. */
export const ALL_GAPS = Object.keys(GAPS) as Gap[];

/**
 * What the answer to a question can lack. Wishes, plans and what never happened have no steps, figures
 * or proof: of them, and of all that isn't named here, enough has to be said to be understood.
 */
const EXPECTED: Partial<Record<QuestionName, Gap[]>> = {
  intro: ['clarify', 'intro'],
  'project-key-step': ['METHOD', 'DATA', 'OWNERSHIP', 'TRADEOFF'],
  'project-trouble': ['METHOD', 'OWNERSHIP'],
  'project-result': ['DATA', 'VALIDATION'],
  'skill-slow': ['METHOD'],
  'behavior-mistake': ['clarify', 'VALIDATION'],
  'behavior-deadline': ['METHOD'],
};
const ENOUGH_SAID: Gap[] = ['clarify'];

/** What an interviewer who presses wants to know, too. */
const PRESSED: Partial<Record<QuestionName, Gap[]>> = {
  'project-trouble': ['VALIDATION'],
  'behavior-conflict': ['TRADEOFF'],
  'behavior-lead': ['VALIDATION'],
};

/** Whoever is asked for these gives them in any words: "考虑过，不过太慢了". */
const TOLD_IF_ASKED: ReadonlySet<Gap> = new Set(['OWNERSHIP', 'TRADEOFF', 'VALIDATION']);

/** "嗯", "不好意思", "我刚毕业", "测试一下": they tell nothing of what else is said. */
const FILLER =
  /^(?:[嗯呃额啊哦噢哎唉哈呵嘿喂呀诶啦嘛吧了呢这那个好对是的谢 ]|不好意思|抱歉|对不起|说实话|我?刚毕业|测试(?:一下)?|test|sorry)*$/i;

/** What somebody doesn't know or hasn't done: "数据库这块没接触过", "没做过管理". */
const SUBJECT = /^[^不没]{1,8}(?:这块|方面)|(?<=没有?(?:做|[遇碰]到|接触|参加|负责)过).{1,8}$/g;

/** With these signs alone nobody can say much, except that they don't know or don't want to. */
const FEW_SIGNS =
  '嗯呃啊哦哎唉诶呀啦嘛吧了呢呗吗啥是我你谁也都从还先直接反正真的完全确实好像太很怎么什应该这那样方面块种类似相关具体情况一下个项目问话题' +
  '有能可以会想要请知晓道得明白清楚解懂搞记忘住说讲回答猜觉过起出上来到做打准备学听研究思考虑接触参加负责遇碰难经历验印象路法概念' +
  '不没换跳随便算无所谓混着日子口饭吃意思抱歉谢暂时 ';

/** "这个我不太会" and "换一题吧", but not "没做好", "不懂先问", "没什么难的" or "没出过问题". */
const GIVES_UP = new RegExp(
  `^(?=[${FEW_SIGNS}]{1,25}$)(?!.*(?:[没太][^想]*(?:好|完|出来)|问|[不么很]难的?|是.*的|出过问题)$).*(?:[不没忘你混]|谁知|随便|太难|算了|无所谓|跳过|下一|换.*题)`,
);
const GIVES_UP_IN_ENGLISH =
  /^.{0,15}(?:don['’]?t (?:know|remember)|no idea|not sure|skip|next question)(?: this| it| one| question| please)* *$/i;

/** What was answered to a question or to one of its follow-ups. */
export interface Said {
  readonly name: QuestionName;
  readonly text: string;
}

/**
 * Who gives up in most clauses, and says little else, has given no answer. "没有，领导安排什么就做什么。"
 * is one, and so is "不会，没学过，后来师傅手把手教我的。"
 */
export function isAnswer(text: string): boolean {
  const clauses = text.split(/[^\p{L}\p{N}'’ ]+/u).filter((clause) => !FILLER.test(clause));
  const telling = clauses.filter(
    (clause) => !GIVES_UP.test(clause.replace(SUBJECT, '')) && !GIVES_UP_IN_ENGLISH.test(clause),
  );
  const said = clauses.join('');
  const isRepeated = /^(.{1,6}?)\1{2,}$/.test(said.replaceAll(' ', ''));
  const tellsMost =
    telling.length >= clauses.length / 2 || telling.join('').length > said.length / 2;
  return telling.length > 0 && tellsMost && !isRepeated;
}

const TWO_SENTENCES = 30;

/**
 * From 0 to 1: how easily a text could be about the weather. With steps, figures, reasons or proof it
 * can't be. Without them, or as a bare number, it's the vaguer the shorter it is.
 */
export function vagueness(text: string): number {
  const signs = [GAPS.METHOD, GAPS.DATA, GAPS.TRADEOFF, GAPS.VALIDATION];
  const isPlain = !/\p{L}/u.test(text) || !signs.some(({ sign }) => sign.test(text));
  return isPlain ? Math.max(0, 1 - text.length / TWO_SENTENCES) : 0;
}

/** What the answer to a question has and lacks, with all that was said when asked for more. */
export function weigh(
  question: QuestionName,
  said: readonly Said[],
  style: InterviewerStyle,
): { has: Gap[]; lacks: Gap[] } {
  const text = said.map((one) => one.text).join('\n');
  // The signs are Chinese words. Where nothing was said, all of them are missing.
  const isChinese = /\p{Script=Han}|^$/u.test(text);
  const pressed = (style === 'PRESSURE' && PRESSED[question]) || [];
  const expected = isChinese ? [...(EXPECTED[question] ?? ENOUGH_SAID), ...pressed] : ENOUGH_SAID;
  const toldWhenAsked = (gap: Gap) =>
    said.find(({ name }) => TOLD_IF_ASKED.has(gap) && name === gap)?.text;
  const shown = expected.filter((gap) => {
    const told = toldWhenAsked(gap);
    return GAPS[gap].sign.test(text) || (told && vagueness(told) === 0);
  });
  const lacks = expected.filter((gap) => {
    const { needless }: GapRule = GAPS[gap];
    return !shown.includes(gap) && !toldWhenAsked(gap) && !needless?.test(text);
  });
  return { has: vagueness(text) > 0 ? [] : shown, lacks };
}
