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
    '怎么|怎样|如何|为什么|是什么|什么是|什么(?:区别|不同|不一样|时候|样的|情况)|干嘛|凭什么',
    '哪些|哪个|哪里|哪儿|哪年|哪种|哪家|哪边|哪[几一]|[是在从]哪|多少|多大|多久|多长|多远|几个|几种',
    '是否|[能可]否|(?<![不没])有没有|[你您]为何|有何(?:看法|感想|想法|建议|见解|理解|体会)',
    '(?<!不)([^\\s不没对好动时])不\\1', // 能不能, 愿不愿意
  ),
);
/** These also stand in plain statements, so without another sign of a question the server tells. */
const WEAK_INTERROGATIVES = /什么|几(?!乎|[十百千分点句])|哪/;
/** Where such words ask nothing. */
const FALSE_INTERROGATIVES = new RegExp(
  oneOf(
    '(?<!有)没有?(?:什么|几|多[大少久长远])', // 没几个人开车
    '什么的',
    '不是[什谁]',
    '谈不上什么',
    '(?<!要)[不没]怎么', // 这边不怎么忙
    '再怎么', // 再怎么忙也要吃饭
    '怎么(?:[说讲]呢|可能)', // 怎么说呢，我们这个店刚开
    '(?:不管|无论|不知道(?![你您])).{0,8}?(?:怎么|什么|哪|谁|有何|还是|干嘛)', // 不管怎么改
    '[十好这那前近等聊说讲写]几|过几天', // 就这几个功能
    '^有几[个点]', // 有几个同事在外地
    '几个.{0,3}问题', // 我问你几个问题
    '[很许好更太]多[大长远]', // 很多大公司
    '(?:什么|谁|怎么|多|有没有|.不.).{0,5}都(?:[行会要得有不]|可以|一样|欢迎)', // 怎么写都可以
    '(?<!为)(?:什么|哪[儿里个]|谁)[都也]', // 你什么也不用带
    '谁[让没]', // 谁让我们是创业公司呢
    '(?:什么|怎么|多少|多久|哪.|谁|.不.|有没有).{0,10}(?:取决于|看情况|到时候|等通知|我会|不太?清楚|无所谓|不重要)', // 什么时候上班等通知
    '(谁|哪|怎么|什么)[^为]{1,5}(?:就.{0,2})?\\1', // 谁负责谁签字
    '哪[怕有能]', // 哪能让你一来就独立干
    '有什么(?:就|好[^的])', // 有什么就说什么
    '有什么.{1,6}(?:(?<!问)我们?|随时|再|可以[跟找联])', // 有什么消息我们会通知你
  ),
  'g',
);

/** What may stand alone, or behind "你的". */
const OWN_THINGS = oneOf(
  '(?:离职|跳槽|换工作)的?(?:原因|动机)|(?:期望)?(?:薪资|薪水|工资|待遇)(?:期望|要求)?|到岗时间|婚姻状况',
  '职业规划|优缺点|优[点势]|缺点|兴趣爱好|家庭情况|座右铭|籍贯',
);
/** What somebody may be asked to tell about: "红黑树的五条性质". */
const SUBJECTS = oneOf(
  '看法|理解|认识|了解|想法|建议|打算|要求|期望|规划|计划|目标|理念|动机|经历|经验|体会|例子|故事|情况',
  '区别|不同|异同|差异|关系|联系|原理|原则|流程|过程|步骤|顺序|方法|方式|办法|算法|做法|写法|机制|策略|模式|模型',
  '特[性点征]|性质|作用|目的|意义|概念|定义|分类|类型|表现|体征|职责|权利|义务|要点|观点|注意事项|制度|指导',
  '场景|条件|标准|指标|渠道|方案|要素|结构|架构|状态|参数|复杂度|假设|周期|种类|实现|核函数|内容|历史|环节',
);
/** Nothing is stated in it. */
const NAME = '[^我他她它这那是有在了到就都也不没谢很挺会可吧好得每先再迎请较多]';
/** They ask only where nothing follows: "进程和线程的区别，很多人都答不好" is a remark. */
const ASKING_AT_END = new RegExp(
  `${oneOf(
    '是.{1,14}还是(?![很挺比蛮]).{1,10}', // 是税前还是税后
    '(?:[你您]|喜欢|[想用会]).{1,14}还是(?![很挺比不蛮有要得先需可]).{1,10}', // 你偏技术还是偏管理
    '([^的]).{0,4}还是.{0,2}\\1.{0,4}', // 收还是不收
    '谁.{0,5}', // 学费谁出
    '有(?:什么|何).{1,8}',
    '什么.{0,5}', // 平时做什么
    '几[^乎十百千分点句].{0,5}', // 家里几口人
    `^${NAME}{1,18}的${NAME}{0,6}${SUBJECTS}`,
    `^那?[你您]的${NAME}{2,10}`, // 你的拿手菜
    `^[那你您]*对.{2,12}的${NAME}{2,6}`, // 对我们公司的了解
    `^${NAME}{1,12}[和与跟]${NAME}{1,12}的?(?:区别|关系|异同)`,
    `^${NAME}{0,6}最${NAME}{1,8}的${NAME}{1,8}`, // 你最大的缺点
    `^(?:(?:[你您]的|上一?[份家]|个人|目前|当前|最快|未来|最大).{0,4}?)?${OWN_THINGS}`,
  )}[啊呀哈]?$`,
);

const IMPERATIVES = new RegExp(
  oneOf(
    '说一下|说说|讲讲|讲一下|讲一讲|聊一聊|谈一谈|说一说|自我介绍(?!就|时间|环节)|介绍一下|介绍下',
    '聊聊(?!天)|聊一下|谈谈|谈一下|展开说说|展开讲讲|举个例子|描述一下|解释一下|对比一下|区别是',
  ),
);
/** What is asked for with any object: "解释多态". */
const TELL = oneOf('解释|讲解|描述|[简概阐论讲]述|列举|举例|说明|手[写撕]|编写|[说写画讲列给]出');
/** What is asked for with an amount: "写个快排", "讲一次失败的经历". */
const DO = oneOf(
  '写|画|说|讲|聊|谈|介绍|分析|分享|评价|点评|评估|设计|实现|举|概括|总结|形容|比喻|想|念|唱|背|编|拟|打印',
  '回忆|回顾|比较|对比|演示|展示|表演|推销|给我(?=.?个)|估算|推导|证明|翻译|复述|模拟|推荐(?!你)|优化|定义|发表',
  '朗[诵读]|(?<!就)算|算(?=一下)|做(?=一?个)|(?:计算|反转|合并|(?<!请)求|统计)(?![个你])',
);
const AMOUNT = oneOf(
  '一下|下(?!一?[个次周步]|[班面来去午])|一?[个首段遍]|[一两二三四五几][个件段次首篇款张堂节道本种副幅份家](?![时路])',
  '最近|这[段首篇道款]|(?<!说)[你您]|(?<=算|反转|合并|求|统计)每|自己',
);
const LEAD_IN = `(?:${oneOf(
  '[嗯那你您先请再就来]|好的?|OK|然后|接下来|下面|首先|现在|最后|现场|麻烦',
  '一句话|简单|简要|大概|具体|详细|重点|分别|给(?:我们?|自己|大家)|帮我们?',
)}\\s*)*`;
/** "用两个栈实现一个队列", "给盲人设计一个按钮" */
const MEANS = '(?:(?:[用以就从把对]|根据|结合|针对|[给为向](?![你您]))[^我]{1,14}?)?';
/** What follows where a task is none. */
const NO_TASK = oneOf(
  '[得了过的]', // 解释得很清楚
  '[书权你来去子]', // 说明书
  '.{1,5}的时候', // 描述职位的时候
);
/** What the listener is to do, as a clause begins. */
const TASK = new RegExp(
  `^${LEAD_IN}${MEANS}(?:${TELL}(?!${NO_TASK}|就).|${DO}${AMOUNT})(?!.{0,30}${oneOf(
    '(?<!成)就(?!是)', // 画个图就清楚了
    '也(?:行|可以)', // 写个大概也行
    '什么的$', // 写个通知什么的
    '屏幕|桌面', // 你分享一下屏幕
    '下?子就', // 算一下子就出来了
  )})`,
);
/** "时间到，请回答" asks nothing, but "请回答这个问题" does. */
const PLEASE_TELL =
  `(?<![申邀请])请(?![你您先]*回答吧?$)${LEAD_IN}${MEANS}` +
  `${oneOf(TELL, DO, '回答|以.{1,20}为主?题|开始你的|提[出供]|补充')}(?!师)`;
const IMPERATIVE_PATTERNS = [
  /做(?:个|一个|一下)[^，,。]{0,4}介绍|卖给我/,
  new RegExp(`${PLEASE_TELL}|请你(?!先?(?:稍|回[答避]|做好准备|继续.?$|[把点听慢]|抓紧|打开))`),
];
/** For the server to tell: an exercise, like "反转链表" or "第一题是合并区间", or a remark, like "把门带上". */
const UNSURE_TASK = new RegExp(
  [
    `^${LEAD_IN}`,
    '(?:(?:第.|下?一|这)?道?题目?是?\\s*)?',
    oneOf(
      '反转|合并|(?<!请)求(?!职)|(?:统计|计算|设计)(?![部局师院机])|实现|手写',
      '把(?![握关控])|删除|[找查列输]出|查询',
    ),
    '(?![了是]|.*了$)',
  ].join(''),
);
const UNSURE_TAIL = /(?:[能会是有]|可以|支持|没问题).{0,12}吧$|谁|还是/;
/** What may be asked for by its mere name, like "政治面貌". */
const MERE_NAME = new RegExp(`^${NAME}{4,16}$`);
/** Alone and without a mark, "是不是" is a tag, "哪个" a misheard "那个", and "几个月" an amount. */
const SHORT_REMARK = /是不是|[哪几]|干嘛|怎么[说讲会着了啦]/;
/** "毛利呢" and "有车吗", but not "然后呢" and "真的吗". */
const SHORT_QUESTION = /^(?!然后|真的|可以)..(?<![着是好])[吗呢]$/;
const SELF_INTRODUCTION = /自我介绍|介绍(?:一下|下)?[你您]?自己/;
/** "先做个自我介绍吧", but not "跟客户介绍一下自己的产品"; "有什么想问我的吗", but not "想问病人的". */
const FOR_EVERYBODY = new RegExp(
  oneOf(
    `^(?!.*(?:怎么|如何|你会)).*(?:${SELF_INTRODUCTION.source})[^怎何什的]{0,6}$`,
    '什么(?:问题)?[想要]+(?:问|了解)(?:一下)?(?:我们?(?:这边)?)?的?[吗呢]?$',
    '[你您]们?(?:这边)?还?有(?:没有)?(?:什么|别的|其他的?)*问题吗?$',
  ),
);

const FILLERS =
  /^(?:嗯|嗯嗯|啊|哦|噢|好|好的|好好|对|对的|对对|是|是的|ok|okay|行|没问题|可以|明白|了解)$/;
const LEADING_FILLER = /^(?:嗯|啊|哦|好|那个)[，,\s]*/;
const GREETING = /(?:你们好|你好|您好|大家好)[，,！!。]?/g;

const CONNECTOR_TAIL =
  /(?:然后|还有|就是|比如|或者|如果|因为|所以|但是|而且|那么|另外|包括|以及|和)$/;
const CONTINUE_HEAD = /^(?:然后|还有|另外|比如|具体|那|就是说|而且|以及|包括|再)/;
const SUPPLEMENT_HEAD = /^(?:我是说|我的意思是|我?[来再]?补充一下|再补充|换句话说|准确地说|或者说)/;
/** "Not this, but that." */
const CORRECTION = /^不是[^，,。？?！!]{0,12}[，,]\s*是/;

/** "…, right?" mostly stands in an explanation, so alone it leaves the server to tell. */
const TAG_END = /[，,]\s*(?:[对是]吧|对不对)[？?]$/;
const PARTICLE_END = /吗$|(?<!着)呢$/;
/** "工资呢，试用期六千五" only names what comes next, unlike "做管理呢，还是做技术". */
const TOPIC = /呢[，,](?!还是|$)/;
/** "用过没", "会开车不" and "做不做" ask; "我们还没" and "我们一般不" don't. */
const UNSURE_END = new RegExp(
  oneOf(
    '(?:(?<!不)过|[了到]|(?<!没)有(?![的些时人])).{0,20}(?<![还也都就来本为])没有?$',
    '(?:[能会懂]|(?<!觉)得.|知道|了解|[介同]意|有(?![的些时人点个很])).{0,20}(?<![还也都就般然能会以是要说])不$',
    '(?<!不)(?!不|对不对|好不好|是不是)(..?)不\\1$',
  ),
);
const SECOND_PERSON = new RegExp(`[你您]|^[^我他她]{0,4}${PLEASE_TELL}`);
const SELF_SUBJECT =
  /^(?:(?:嗯|那|好的|好|那么|然后|首先|其次|接下来|下面|最后|先|这边|今天|现在)[，,]?)*我/;
/** "Let's begin" invites the listener, and "introduce yourself, then" does so without naming them. */
const LETS_BEGIN = /我们(?:.{0,8}开始吧|[就先直接现在正式]*开始了?$)/;
const INVITES_INTRODUCTION = new RegExp(`(?:${SELF_INTRODUCTION.source}).{0,20}吧$`);
/**
 * "Let me tell you about…" names the listener, but asks nothing of them. Nor does "First, something
 * about our company" or "about today": the interviewer presents that.
 */
const SELF_DIRECTED = new RegExp(
  oneOf(
    '我们?[^你]{0,6}?[给跟向和]你们?(?:介绍|说|讲|聊)',
    '(?<![你您请]\\S{0,6})(?:先|下面|接下来|[给跟][你您])' +
      '[^我\\s]{0,6}(?:介绍|说|讲)一?下(?:我们(?!刚)|今天|面试|流程|公司)',
  ),
);
/** "我想跟你聊聊离职原因", but not "我想跟你聊聊我们的产品" */
const WISH =
  /^.{0,4}我们?.{0,4}(?:好奇|想.{0,3}(?:聊聊|聊一下|了解|听听|听一下|知道|问))(?:一下)?(?![的我]|公司)/;

const CLAUSE = /([^，,；;。！!？?]+)(.?)/gs;
/** Where a recogniser sets no marks, some leave a blank. */
const BLANK_MARK = /(?<=\p{Script=Han})\s+(?=\p{Script=Han})/gu;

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
  const rest = clause.replace(FALSE_INTERROGATIVES, '');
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
  for (const [index, clause] of all.entries()) {
    const next = all[index + 1]?.text ?? '';
    const second = SECOND_PERSON.test(clause.text);
    const directed = isSelfDirected(clause.text);
    const own = directed || (!second && SELF_SUBJECT.test(clause.text) && !WISH.test(clause.text));
    const lookahead =
      !second &&
      (isSelfDirected(next) || (/^我[是叫姓]/.test(next) && SELF_INTRODUCTION.test(clause.text)));
    const invites =
      (!directed && LETS_BEGIN.test(clause.text)) ||
      (!own && INVITES_INTRODUCTION.test(clause.text));
    const aboutSpeaker: boolean = !invites && (own || (carried && !second) || lookahead);
    carried = aboutSpeaker && !lookahead;

    const isLast = !next && !/[，,]/.test(clause.endMark);
    const isTopic = TOPIC.test(clause.text + clause.endMark + next) || /^(?:就是)?因为/.test(next);
    const particle = PARTICLE_END.test(clause.text) && !isTopic;
    if (!aboutSpeaker) {
      mayAsk ||=
        second ||
        hasInterrogative(clause.text) ||
        UNSURE_TASK.test(clause.text) ||
        UNSURE_TAIL.test(clause.text) ||
        (all.length === 1 && MERE_NAME.test(clause.text));
      const weakOk = second || particle || hasQuestionEnd(clause.endMark);
      if (!isTopic && hasInterrogative(clause.text, weakOk, isLast)) reasons.push('interrogative');
      if (hasImperative(clause.text) && !(next && /^举个例子$/.test(clause.text)))
        reasons.push('imperative');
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
