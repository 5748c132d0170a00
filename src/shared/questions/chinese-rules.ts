import {
  hasQuestionEnd,
  isMostlyKnown,
  type LanguageRules,
  oneOf,
  type QuestionScore,
  type ScoreReason,
} from './language-rules';
import { bareText, foldedText, plain } from './text-measures';

const INTERROGATIVES = new RegExp(
  oneOf(
    '怎么|怎样|如何|为什么|为何|有何|是什么|什么是|什么(?:样|时候|情况|区别|[想要]问)|干嘛|哪',
    '(?<![很许好更太])多[少大久长远高快]|几[个种]|是否|[能可]否|有没有',
    '(?<!不)([^不对好动时])不\\1', // 能不能, 愿不愿意
  ),
);
/** These also stand in plain statements, so without another sign of a question the server tells. */
const WEAK_INTERROGATIVES = /什么|几/;
/** Behind "我不" or "我也不太" they leave the speaker's own question open. */
const KNOW_OR_TELL = '(?:知道|清楚|确定|方便|说)';
/** Where these words ask nothing. A comma takes their place, so "我会发你的微信" isn't "你的微信". */
const FALSE_INTERROGATIVES = new RegExp(
  oneOf(
    `^.*(?:取决于|到时候|等通知|我[也不].{0,3}${KNOW_OR_TELL}|这[就也]是.{0,3}为什么)`, // 什么时候上班等通知
    '^.*(?:我会.{0,4}(?:通知|告诉|提醒|跟|让|再|发|安排)|(?:我们|人事|HR)都?会.{0,9}(?:通知|告诉|联系)[你您])', // 什么时候出结果人事会通知你
    '(?<!是.|[做干学])什么的|没有没有|^哪里哪里|天哪|哪[怕有能]', // 团建什么的
    '(?<![是用要会])不(?:是|算|用|需要|会有)有?[^有用]{0,4}[什谁]', // 不用带什么
    '(?<!有)没有?(?:什么(?:..?的)?|几|多|哪|谁)', // 没几个人开车，没什么大的区别
    '[不没]怎么|再怎么.{1,4}也|怎么(?:[说讲]呢|可能)', // 这边不怎么忙
    '(?<!知道?)不知道是?(?:怎么|为?什么|谁|哪|不是我)', // 不知道怎么回事，不知道是不是我网络不好
    '(?:(?<!管)不管|[不无]论)[^都也]{1,10}', // 不管怎么改
    '(?<!要提)[十好这前头等聊说写]几|那几[个年天]|几[乎十百千句]|过几天|[晚到]了几分|耽误[你您]几分', // 就这几个功能
    '^有几[个家](?=.{5})|几个.{0,3}问题', // 有几个同事在外地
    '(?<!为)(?:(?:什么|哪.|谁)[都也]|(?:什么(?:样的)?|谁).{1,2}都)|怎么.都|多[少久]都', // 你什么也不用带
    '(?<!为)(?:什么|怎么|几点|多|有没有|[^是能]不.)[^让保]{0,5}都(?:行|可以|没关系|欢迎)', // 怎么安排都可以
    '(怎么|什么|多少|哪.|几.).{0,5}就.{0,3}\\1|什么[问说写]什么|多少[说写]多少|哪里?说到哪', // 想问什么问什么
    '怎么(?:方便|舒服|顺手|省事|简单|快)怎么|怎么想怎么说|哪.(?:方便|舒服|顺手).?哪|^谁[^是].{0,4}谁', // 怎么方便怎么来
    '有什么.{1,6}(?:我们?会|随时|(?<!可以|[想能要])再|再(?:联系|找)|可以(?:[跟找联]|再问)|[跟打]我(?:说|讲|电话)$)', // 有什么情况我们再联系
  ),
  'g',
);

/** What may be asked for by its name alone. */
const OWN_THINGS = oneOf(
  '(?:离职|辞职|跳槽|转行|换工作)的?原因|(?:期望)?(?:薪资|工资|待遇)(?:期望|要求)?|到岗时间|婚姻状况',
  '职业规划|自我评价|优缺点|优点|缺点|优势|(?:兴趣|业余)?爱好|家庭情况',
);
/** What may be asked for with what it belongs to: "红黑树的五条性质". */
const SUBJECTS = oneOf(
  '区别|不同|异同|关系|原理|原则|流程|过程|步骤|顺序|方法|方式|办法|算法|机制|策略|模式|特性|特征|性质',
  '特点|优点|缺点|难点|重点|要点|观点|作用|目的|意义|概念|定义|分类|类型|表现|体征|职责|义务|场景|条件',
  '标准|指标|方案|要素|事项|结构|架构|状态|参数|复杂度|周期|实现|内容|历史|动机|规划|种类|组成',
);
/** A piece of a name, in which nothing is stated. */
const NAME = oneOf(
  '[^我他这那是有在了到就都也不没谢很挺会可好得每先再迎请较多]',
  '不?可(?![以能是我])|会[计议员话]|多[线态]', // 可重入锁，会计分录，多线程
);
/** They ask only where nothing follows: "进程和线程的区别，很多人都答不好" is a remark. */
const ASKING_AT_END = new RegExp(
  `${oneOf(
    '(?:[你您是想用会]|喜欢|看重|打算).{1,14}(?<!主要)还是(?![很挺比不蛮有要得先可再非]).{1,10}', // 你用苹果还是安卓
    '([^的]).{0,4}还是.{0,2}\\1.{0,4}', // 收还是不收
    '谁.{0,5}', // 学费谁出
    '什么.{0,8}', // 有什么影响
    '几[^就]{1,6}', // 家里几口人
    '^[^我他这那是就都知清看了到没问只存]{1,36}[和跟与].{1,36}的区别', // 请求转发和重定向的区别
    `^(?!公司|团队|今天|..的(?:流程|内容|方式|标准|条件|规划))${NAME}{1,18}的${NAME}{0,6}${SUBJECTS}`,
    `^[那你您]*对[^是]{2,12}的(?:了解|${NAME}{2,6})`, // 对我们公司的了解
    `^那?[你您]的(?!简历|情况|声音|想法|意思|表现|问题|专业|.*(?:非常|特别|已经|还剩))${NAME}{2,10}`, // 你的拿手菜
    `^(?:${NAME}{1,8}最|最(?:有成就|难忘|失败|骄傲|喜欢|拿手|想)).{0,8}的${NAME}{1,8}`, // 你最自豪的项目
    `^(?:(?:[你您]?(?:的|上一?[份家])|个人|目前|当前|最[快大]|未来|可).{0,6}?)?${OWN_THINGS}`,
  )}$`,
);

const IMPERATIVES = new RegExp(
  oneOf(
    '说一下|说说|讲讲|讲一下|讲一讲|聊一聊|谈一谈|说一说|自我介绍|介绍一下|介绍下|聊一下|谈谈|谈一下',
    '展开说说|展开讲讲|举个例子|描述一下|解释一下|对比一下|区别是',
    '(?<!随便)聊聊(?!天)|聊聊[你您]', // not 咱们就随便聊聊
  ),
);
/** What is asked for with any object: "解释多态". */
const TELL = '(?:解释|描述|[简概阐论]述|列举|举例|手[写撕]|编写|[说写画列给选找]出|给定一)';
/** What is asked for with an amount: "写个快排", "讲一次失败的经历". */
const DO = oneOf(
  '写|画|说明?|讲[解述]?|聊|谈|介绍|分析|评价|点评|评估|设计|实现|举|列|概括|总结|形容|比喻|[念读]|唱|背|编',
  '回忆|复盘|比较|演示|展示|表演|推销|估算|推导|证明|翻译|复述|模拟|优化|发表|朗读|推荐',
  '算(?=一?[下个])|[做想起](?=一?个)|[起想提](?=[两三几]个)|来(?=一?段)|给我(?=一?个)',
  '(?<!屏幕)分享(?!一下屏幕)', // not 你分享一下屏幕
  '(?:计算|反转|合并|(?<!请)求|统计)(?![个你])', // not 计算个税，统计你的工龄
);
const AMOUNT = oneOf(
  '一下|一?[个首段遍]|[一两三几][个件次篇张堂节道种份部本款支]|这[段首篇道句支]|最近|自己',
  '下(?!一?[个周步班面来午])', // not 说下周的安排
  '(?<!说明?|推荐)[你您]', // not 说明你有基础
  '(?<=写)一[条句]|(?<=[算求计])每', // 写一条SQL，统计每天的新增用户数
);
const LEAD_IN = `(?:${oneOf(
  '[嗯那你您先请再就来]|好的?|OK|然后|接下来|下面|首先|现在|最后|现场|麻烦|分别',
  '一句话|简单|简要|大概|具体|详细|重点|[给帮]我们?',
)}\\s*){0,8}`;
/** "用两个栈实现一个队列", "给盲人设计一个按钮" */
const MEANS = '(?:(?:[用以就从把对给为向]|根据|结合|针对).{1,14}?)?';
/** What the listener is to do, as a clause begins. */
const TASK = new RegExp(
  `^${LEAD_IN}${MEANS}(?:${TELL}(?![得了过的就书权来]).|${DO}${AMOUNT})(?!.{0,30}${oneOf(
    '(?<!成)就(?!是)', // 画个图就行
    '什么的$', // 写个通知什么的
    '了$', // 解释清楚了
  )})`,
);
const PLEASE_TELL =
  '(?<![申邀])请' + // not 申请说明在附件里
  `${LEAD_IN}${MEANS}${oneOf(
    TELL,
    DO,
    '回答(?!吧?$)|以.{1,20}题|开始你的|提出|补充|[选挑][择选]?一|排序',
    '告诉我(?!一?声|们?$)', // not 有变动请告诉我
  )}(?!师)`;
const IMPERATIVE_PATTERNS = [
  /做(?:个|一个|一下)[^，,。]{0,4}介绍|卖给我/,
  new RegExp(PLEASE_TELL),
  /请你(?!先?(?:稍|回[答避]|做好准备|继续.?$|[把点听慢到]|抓紧|打开))/, // not 请你打开摄像头
];

/** For the server to tell: an exercise, like "反转链表" or "第一题是合并区间", or a remark, like "把门带上". */
const UNSURE_TASK = new RegExp(
  `^${LEAD_IN}(?:第.题是?)?${oneOf(
    '反转|合并|(?<!请)求(?!职)|(?:统计|计算|设计)(?![部师机])|实现|把|输出|找到|查询|移动',
    '写|证明|评价',
  )}(?!了|.*了$)`,
);
/** Or what may be asked for by its mere name, like "政治面貌". */
const MERE_NAME = new RegExp(`^[这那]?${NAME}{4,16}$`);
/** Or "能上夜班吧" and "放行还是返工". */
const UNSURE_CHOICE = /(?:[能会是有]|可以|没问题).{0,12}吧$|还是/;

const SELF_INTRODUCTION = /自我介绍|介绍一?下?[你您]?自己/;
/** "先做个自我介绍吧", but not "跟客户介绍一下自己的产品"; "有什么想问我的吗", but not "想问病人的". */
const FOR_EVERYBODY = new RegExp(
  oneOf(
    `^(?!.*(?:怎么|如何|什么)).*(?:${SELF_INTRODUCTION.source})[^的]{0,6}$`,
    '什么(?:问题)?[想要]+(?:问|了解)(?:一下)?(?:我们?(?:这边)?)?的?[吗呢]?$',
    '[你您]们?(?:这边)?还?有(?:没有)?(?:什么|别的|其他的?)*问题吗?$',
  ),
);

const FILLERS = new RegExp(
  `^${oneOf(
    '嗯|嗯嗯|啊|哦|噢|好|好的|好好|对|对的|对对|是|是的|ok|okay|行|没问题|可以|明白|了解',
    '[嗯啊哦噢]+(?:是吗|真的吗|然后呢|是这样吗)|[嗯啊哦噢]*这样吗',
  )}$`,
);
const LEADING_FILLER = /^(?:嗯|啊|哦|好|那个)[，,\s]*/;
const GREETING = /(?:你们好|你好|您好|大家好)[，,！!。]?/g;

const CONNECTOR_TAIL =
  /(?:然后|还有|就是|比如|或者|如果|因为|所以|但是|而且|那么|另外|包括|以及|和)$/;
const CONTINUE_HEAD = /^(?:然后|还有|另外|比如|具体|那|就是说|而且|以及|包括|再)/;
const SUPPLEMENT_HEAD = /^(?:我是说|我的意思是|我?[来再]?补充一下|再补充|换句话说|准确地说|或者说)/;
/** "Not this, but that." */
const CORRECTION = /^不是[^，,。？?！!]{0,12}[，,]\s*是/;

/** "…, right?" mostly stands in an explanation, so alone it leaves the server to tell. */
const TAG_END = /(?:[，,]\s*(?:[对是]吧|对不对)[？?]|是吧[？?](?<![你您].*))$/;
const PARTICLE_END = /吗$|(?<!着)呢$/;
/** Where the speaker only names what they go on to tell, or do, themselves. */
const TOPIC = new RegExp(
  oneOf(
    '呢[，,](?!还是|$)', // 工资呢，试用期六千五
    '[，,](?:就是)?因为', // 为什么招人，因为人手不够
    `[，,]我[也不][^你]{0,3}${KNOW_OR_TELL}[^你]{0,4}$`, // 最近忙不忙，我不太清楚
    '[，,](?:(?:主要|到时候|就)看|看(?:情况|公司|项目|业绩)|要等)', // 多久能转正，主要看你自己
    // 怎么报销，培训的时候会讲
    '(?:怎么|怎样|多久|什么时候)[^，,]{0,12}[，,][^你您]{0,12}会(?:讲|说|教|定|通知|告诉|打电话|跟你)',
    '^先?(?:举个例子|怎么[说讲样]|(?:总结|说明|解释|补充)一下)[，,].', // 总结一下，今天聊得很愉快
    '^[^你您请]{0,9}自我介绍.{0,4}[，,]我[是叫姓]', // 先自我介绍一下，我是技术部的
  ),
);
/** "用过没" and "会开车不" ask; "我们还没" and "我们一般不" don't. */
const UNSURE_END =
  /(?:[过了到成完有好](?!像).{0,20}(?<![还也都就来本为])没有?|[能会懂得道解意].{0,20}不)$/;
/** Alone and without a mark, "是不是" is a tag, "哪个" a misheard "那个", and "几个月" an amount. */
const SHORT_REMARK = /.不.|^哪[个里有]$|几|干嘛|怎么[说讲会着了]/;
/** "毛利呢" and "有车吗", but not "然后呢" and "真的吗". */
const SHORT_QUESTION = /^(?!然后|真的|可以)..[吗呢]$/;

const SECOND_PERSON = new RegExp(`[你您]|^[^我]{0,4}${PLEASE_TELL}`);
const SELF_SUBJECT =
  /^(?:(?:嗯|那|好的|好|那么|然后|首先|其次|接下来|下面|最后|先|这边|今天|现在)[，,]?)*我/;
/** "Let's begin" invites the listener, and "introduce yourself, then" does so without naming them. */
const LETS_BEGIN = /我们.{0,8}开始[吧了]?$/;
const INVITES_INTRODUCTION = new RegExp(`(?:${SELF_INTRODUCTION.source}).{0,20}吧$`);
/**
 * "Let me tell you about…" names the listener, but asks nothing of them. Nor does "First, something
 * about our company" or "about today": the interviewer presents that.
 */
const SELF_DIRECTED = new RegExp(
  oneOf(
    '我们?[^你]{0,6}?[给跟向和][你您]们?.{0,2}(?:介绍|说|讲|聊|解释|举)',
    '^[给跟][你您].{0,2}(?:介绍|说|讲|解释|举)',
    '(?<![你您请]\\S{0,6})(?:先|下面|接下来)' +
      '[^我\\s]{0,6}(?:介绍|说|讲)一?下(?:我们(?!刚)|今天|面试|流程|公司)',
  ),
);
/** "我想跟你聊聊离职原因" and "我有点好奇，为什么转行" ask, but not "我想跟你聊聊我们公司". */
const WISH = /^.{0,4}我们?.{0,4}(?:好奇|想.{0,3}(?:聊聊|了解|听听|知道|问))(?:一下)?(?![的我])/;

const CLAUSE = /([^，,；;。！!？?]+)(.?)/gs;
/** Where a recogniser sets no marks, some leave a blank. */
export const BLANK_MARK = /(?<=\p{Script=Han})\s+(?=\p{Script=Han})/gu;

/** Fewer characters than this need an unmistakable sign to be a question. */
const MIN_QUESTION_CHARS = 4;
/** A remark this short after a question narrows it down rather than starting another. */
const MAX_AFTERTHOUGHT_CHARS = 8;

interface Clause {
  text: string;
  endMark: string;
}

function stripLeadingFillers(text: string): string {
  return plain(text).replace(LEADING_FILLER, '');
}

/** Whether the speaker takes back what they have just said. */
export function isCorrection(text: string): boolean {
  const head = stripLeadingFillers(text);
  return head.startsWith('不对') || CORRECTION.test(head);
}

function clauses(text: string): Clause[] {
  return [...text.replace(GREETING, '').replace(BLANK_MARK, '，').matchAll(CLAUSE)]
    .map(([, body = '', endMark = '']) => ({ text: body.trim(), endMark }))
    .filter((clause) => clause.text);
}

function hasInterrogative(clause: string, weakOk = true, isLast = false): boolean {
  const rest = clause.replace(FALSE_INTERROGATIVES, '，');
  return (
    INTERROGATIVES.test(rest) ||
    UNSURE_END.test(rest) ||
    (isLast && ASKING_AT_END.test(rest.replace(WISH, ''))) ||
    (weakOk && WEAK_INTERROGATIVES.test(rest))
  );
}

function hasImperative(clause: string): boolean {
  return [IMPERATIVES, TASK, ...IMPERATIVE_PATTERNS].some((pattern) => pattern.test(clause));
}

function isSelfDirected(clause: string): boolean {
  const match = SELF_DIRECTED.exec(clause);
  return (
    match !== null &&
    !WISH.test(clause) &&
    !SECOND_PERSON.test(clause.slice(match.index + match[0].length))
  );
}

/** The signs of a question in each clause, leaving out what the speaker says about themselves. */
function readClauses(text: string): { reasons: ScoreReason[]; mayAsk: boolean } {
  const all = clauses(text);
  const reasons: ScoreReason[] = [];
  let mayAsk = false;
  let carried = false;
  for (const [index, { text: clause, endMark }] of all.entries()) {
    const next = all[index + 1]?.text ?? '';
    const second = SECOND_PERSON.test(clause);
    const directed = isSelfDirected(clause);
    const own = directed || (!second && SELF_SUBJECT.test(clause) && !WISH.test(clause));
    const lookahead = !second && isSelfDirected(next);
    const invites =
      (!directed && LETS_BEGIN.test(clause)) || (!own && INVITES_INTRODUCTION.test(clause));
    const aboutSpeaker: boolean = !invites && (own || (carried && !second) || lookahead);
    carried = aboutSpeaker && !lookahead;

    const isTopic = TOPIC.test(clause + endMark + next);
    const particle = PARTICLE_END.test(clause) && !isTopic;
    if (!aboutSpeaker) {
      const isLast = !next && !/[，,]/.test(endMark);
      const weakOk = second || particle || hasQuestionEnd(endMark);
      mayAsk ||=
        second ||
        hasInterrogative(clause) ||
        UNSURE_TASK.test(clause) ||
        (!next && UNSURE_CHOICE.test(clause)) ||
        (all.length === 1 && MERE_NAME.test(clause));
      if (!isTopic && hasInterrogative(clause, weakOk, isLast)) reasons.push('interrogative');
      if (!isTopic && hasImperative(clause)) reasons.push('imperative');
    }
    if (particle) reasons.push('particle');
  }
  return { reasons, mayAsk };
}

function score(text: string): QuestionScore {
  const bare = bareText(text);
  const isTagged = TAG_END.test(text);
  const asked = hasQuestionEnd(text) && !isTagged;
  const { reasons, mayAsk } = readClauses(text);
  if (asked && bare.length >= 2) reasons.push('question-mark');

  const long = bare.length >= MIN_QUESTION_CHARS;
  const enough =
    long ||
    SHORT_QUESTION.test(bare) ||
    hasImperative(bare) ||
    UNSURE_END.test(bare) ||
    (hasInterrogative(bare, asked) && (asked || !SHORT_REMARK.test(bare)));
  if (reasons.length > 0 && enough) return { level: 'STRONG', reasons };
  if ((mayAsk || isTagged) && long) return { level: 'WEAK', reasons: ['second-person'] };
  return { level: 'NONE', reasons };
}

function bigrams(text: string): string[] {
  const bare = bareText(text);
  return Array.from({ length: bare.length - 1 }, (_, at) => bare.slice(at, at + 2));
}

export const chineseRules: LanguageRules = {
  length: (text) => bareText(text).length,
  isFiller: (text) => FILLERS.test(foldedText(text)),
  score,
  endsOnConnector: (body) => CONNECTOR_TAIL.test(body),

  continues(text) {
    if (CONTINUE_HEAD.test(stripLeadingFillers(text))) return true;
    const bare = bareText(text);
    const isAfterthought =
      bare.length < MIN_QUESTION_CHARS ||
      (bare.length <= MAX_AFTERTHOUGHT_CHARS && !hasInterrogative(bare));
    return isAfterthought && !hasQuestionEnd(text);
  },

  supplements(text, question) {
    if (SUPPLEMENT_HEAD.test(stripLeadingFillers(text)) || isCorrection(text)) return true;
    return !hasInterrogative(bareText(text)) && isMostlyKnown(bigrams(text), bigrams(question));
  },

  isForEverybody: (text) => FOR_EVERYBODY.test(bareText(text)),

  isOpenRequest(text) {
    const bare = bareText(text);
    const isQuestionWord = bare.length < MIN_QUESTION_CHARS && INTERROGATIVES.test(bare);
    if (isQuestionWord) return !hasQuestionEnd(text);
    return (
      IMPERATIVES.test(bare) &&
      !SELF_INTRODUCTION.test(bare) &&
      !INTERROGATIVES.test(bare) &&
      !/[吗么呢]$/.test(bare)
    );
  },
};
