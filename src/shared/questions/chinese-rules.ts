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
    '是否|[能可]否|(?<!没)有没有|[你您]为何|有何(?:看法|感想|想法|建议|见解|理解|体会)',
    '(?<!不)([^\\s不没对好动时])不\\1', // 能不能, 愿不愿意
  ),
);
/** These also stand in plain statements, so without another sign of a question the server tells. */
const WEAK_INTERROGATIVES = /什么|几(?![乎十百千句])|哪/;
/** Where these words ask nothing. */
const FALSE_INTERROGATIVES = new RegExp(
  oneOf(
    '什么的|不是[什谁]|谈不上什么',
    '(?<!有)没有?(?:什么|几|多[大少久长远])', // 没几个人开车
    '[不没再]怎么', // 这边不怎么忙
    '怎么(?:[说讲]呢|可能)', // 怎么说呢，我们这个店刚开
    '(?:不管|无论|不知道).{0,8}?(?:怎么|什么|哪|谁|有何|还是|干嘛)', // 不管怎么改
    '[十好这那前近等聊说讲写]几|过几天', // 就这几个功能
    '^有几[个点]|几个.{0,3}问题', // 有几个同事在外地
    '[很许好更太]多[大长远]', // 很多大公司
    '(?<!为)(?:什么|哪.|谁)[都也]', // 你什么也不用带
    '(?:什么|谁|怎么|多|有没有|.不.).{0,5}都(?:[行会要得有不]|可以|一样|欢迎)', // 怎么写都可以
    '(谁|哪|怎么|什么)[^为]{1,5}(?:就.{0,2})?\\1', // 谁负责谁签字
    '哪[怕有能]', // 哪能让你一来就独立干
    '有什么(?:好[^的]|.{1,6}(?:(?<!问)我们?|随时|再|可以[跟找联]))', // 有什么消息我们会通知你
    `(?:什么|怎么|多久|.不.|有没有).{0,10}${oneOf(
      '取决于|到时候|等通知|我会|不太?清楚|无所谓|不重要', // 什么时候上班等通知
    )}`,
  ),
  'g',
);

/** What may be asked for by its name alone. */
const OWN_THINGS = oneOf(
  '(?:离职|跳槽|换工作)的?原因|(?:期望)?(?:薪资|薪水|工资|待遇)(?:期望|要求)?|到岗时间|婚姻状况',
  '职业规划|优缺点|优点|缺点|优势|兴趣爱好|家庭情况|座右铭|籍贯',
);
/** What may be asked for with what it belongs to: "红黑树的五条性质". */
const SUBJECTS = oneOf(
  '区别|不同|异同|关系|原理|原则|流程|过程|步骤|顺序|方法|方式|办法|算法|机制|策略|模式|特性|特点|特征|性质',
  '作用|目的|意义|概念|定义|分类|类型|表现|体征|职责|义务|要点|观点|事项|制度|指导|场景|条件|标准|指标',
  '方案|要素|结构|架构|状态|参数|复杂度|周期|实现|内容|历史|理解|动机|经历|经验|想法|规划|情况',
);
/** A piece of a name, in which nothing is stated. */
const NAME = '[^我他这那是有在了到就都也不没谢很挺会可好得每先再迎请较多]';
/** They ask only where nothing follows: "进程和线程的区别，很多人都答不好" is a remark. */
const ASKING_AT_END = new RegExp(
  `${oneOf(
    '是.{1,14}还是.{1,10}', // 是税前还是税后
    '(?:[你您]|喜欢|[想用会]).{1,14}还是(?![很挺比不蛮有要得先需可]).{1,10}', // 你偏技术还是偏管理
    '([^的]).{0,4}还是.{0,2}\\1.{0,4}', // 收还是不收
    '谁.{0,5}', // 学费谁出
    '有(?:什么|何).{1,8}', // 有什么影响
    '什么.{0,5}', // 平时做什么
    '几[^乎十百千句].{0,5}', // 家里几口人
    `^${NAME}{1,18}的${NAME}{0,6}${SUBJECTS}`,
    `^${NAME}{1,12}[和与跟]${NAME}{1,12}(?:区别|关系)`,
    `^[那你您]*对.{2,12}的${NAME}{2,6}`, // 对我们公司的了解
    `^那?[你您]的${NAME}{2,10}`, // 你的拿手菜
    `^${NAME}{0,6}最${NAME}{1,8}的${NAME}{1,8}`, // 你最大的缺点
    `^(?:(?:[你您]的|上一?[份家]|个人|目前|当前|最快|未来).{0,4}?)?${OWN_THINGS}`,
  )}$`,
);

const IMPERATIVES = new RegExp(
  oneOf(
    '说一下|说说|讲讲|讲一下|讲一讲|聊一聊|谈一谈|说一说|介绍一下|介绍下|聊一下|谈谈|谈一下',
    '展开说说|展开讲讲|举个例子|描述一下|解释一下|对比一下|区别是',
    '自我介绍(?!就|时间|环节)', // 自我介绍就到这里
    '聊聊(?!天)',
  ),
);
/** What is asked for with any object: "解释多态". */
const TELL = oneOf(
  '解释|讲解|描述|简述|概述|阐述|论述|讲述|列举|举例|说明|手写|手撕|编写|[说写画讲列给]出',
);
/** What is asked for with an amount: "写个快排", "讲一次失败的经历". */
const DO = oneOf(
  '写|画|说|讲|聊|谈|介绍|分析|分享|评价|点评|评估|设计|实现|举|概括|总结|形容|比喻|想|念|唱|背|编|拟|打印',
  '回忆|回顾|比较|对比|演示|展示|表演|推销|估算|推导|证明|翻译|复述|模拟|优化|定义|发表|朗诵|朗读',
  '推荐(?!你)|算(?=一?[下个])|做(?=一?个)|给我(?=.?个)',
  '(?:计算|反转|合并|(?<!请)求|统计)(?![个你])', // 计算个税，统计你的工龄
);
const AMOUNT = oneOf(
  '一下|一?[个首段遍]|[一两二三四五几][个件段次首篇款张堂节道本种副幅份家]|这[段首篇道款]|最近|自己',
  '下(?!一?[个次周步]|[班面来去午])', // 说下周的安排
  '(?<!说)[你您]', // 你说你说
  '(?<=[算求计])每', // 统计每天的新增用户数
);
const LEAD_IN = `(?:${oneOf(
  '[嗯那你您先请再就来]|好的?|OK|然后|接下来|下面|首先|现在|最后|现场|麻烦|分别',
  '一句话|简单|简要|大概|具体|详细|重点|给(?:我们?|自己|大家)|帮我们?',
)}\\s*){0,8}`;
/** "用两个栈实现一个队列", "给盲人设计一个按钮" */
const MEANS = '(?:(?:[用以就从把对给为向]|根据|结合|针对).{1,14}?)?';
/** What the listener is to do, as a clause begins. */
const TASK = new RegExp(
  `^${LEAD_IN}${MEANS}(?:${TELL}(?!${oneOf(
    '[得了过的就]', // 解释得很清楚
    '[书权来去子]', // 说明书，列出来
    '.{1,5}的时候', // 描述职位的时候
  )}).|${DO}${AMOUNT})(?!.{0,30}${oneOf(
    '(?<!成)就(?!是)', // 画个图就清楚了
    '也(?:行|可以)', // 写个大概也行
    '什么的$', // 写个通知什么的
    '屏幕|桌面', // 你分享一下屏幕
  )})`,
);
const PLEASE_TELL =
  '(?<![申邀请])请' +
  '(?![你您先]*回答吧?$)' + // 时间到，请回答
  `${LEAD_IN}${MEANS}${oneOf(TELL, DO, '回答|以.{1,20}为主?题|开始你的|提[出供]|补充')}(?!师)`;
const IMPERATIVE_PATTERNS = [
  /做(?:个|一个|一下)[^，,。]{0,4}介绍|卖给我/,
  new RegExp(PLEASE_TELL),
  /请你(?!先?(?:稍|回[答避]|做好准备|继续.?$|[把点听慢]|抓紧|打开))/, // 请你打开摄像头
];

/** For the server to tell: an exercise, like "反转链表" or "第一题是合并区间", or a remark, like "把门带上". */
const UNSURE_TASK = new RegExp(
  `^${LEAD_IN}(?:(?:第.|下?一|这)?道?题目?是?\\s*)?${oneOf(
    '反转|合并|(?<!请)求(?!职)|(?:统计|计算|设计)(?![部师机])|实现|手写|把|删除|[找查列输]出|查询',
  )}(?!了|.*了$)`,
);
/** Or what may be asked for by its mere name, like "政治面貌". */
const MERE_NAME = new RegExp(`^${NAME}{4,16}$`);
/** Or "能上夜班吧" and "放行还是返工". */
const UNSURE_CHOICE = /(?:[能会是有]|可以|支持|没问题).{0,12}吧$|还是/;

const SELF_INTRODUCTION = /自我介绍|介绍(?:一下|下)?[你您]?自己/;
/** "先做个自我介绍吧", but not "跟客户介绍一下自己的产品"; "有什么想问我的吗", but not "想问病人的". */
const FOR_EVERYBODY = new RegExp(
  oneOf(
    `^(?!.*(?:怎么|如何|什么)).*(?:${SELF_INTRODUCTION.source})[^的]{0,6}$`,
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
/** Who asks "为什么呢" may go on with the answer. */
const OWN_ANSWER = /^(?:就是)?因为/;
/** "用过没" and "会开车不" ask; "我们还没" and "我们一般不" don't. */
const UNSURE_END =
  /(?:(?:过|[了到]|(?<!没)有).{0,20}(?<![还也都就来本为])没有?|(?:[能会懂得]|知道|了解|[介同]意).{0,20}不)$/;
/** Alone and without a mark, "是不是" is a tag, "哪个" a misheard "那个", and "几个月" an amount. */
const SHORT_REMARK = /.不.|哪[个里有]|几|干嘛|怎么[说讲会着了啦]/;
/** "毛利呢" and "有车吗", but not "然后呢" and "真的吗". */
const SHORT_QUESTION = /^(?!然后|真的|可以)..(?<![着是好])[吗呢]$/;

const SECOND_PERSON = new RegExp(`[你您]|^[^我]{0,4}${PLEASE_TELL}`);
const SELF_SUBJECT =
  /^(?:(?:嗯|那|好的|好|那么|然后|首先|其次|接下来|下面|最后|先|这边|今天|现在)[，,]?)*我/;
/** "Let's begin" invites the listener, and "introduce yourself, then" does so without naming them. */
const LETS_BEGIN = /我们.{0,8}开始[吧了]?$/;
const INVITES_INTRODUCTION = new RegExp(`(?:${SELF_INTRODUCTION.source}).{0,20}吧$`);
/** "先自我介绍一下，我是技术部的" */
const INTRODUCES_SPEAKER = /^我[是叫姓]/;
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
/** "我想跟你聊聊离职原因" and "我有点好奇" ask, but not "我想跟你聊聊我们公司". */
const WISH =
  /^.{0,4}我们?.{0,4}(?:好奇|想.{0,3}(?:聊聊|聊一下|了解|听听|知道|问))(?:一下)?(?![的我])/;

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
  for (const [index, { text: clause, endMark }] of all.entries()) {
    const next = all[index + 1]?.text ?? '';
    const second = SECOND_PERSON.test(clause);
    const directed = isSelfDirected(clause);
    const own = directed || (!second && SELF_SUBJECT.test(clause) && !WISH.test(clause));
    const lookahead =
      !second &&
      (isSelfDirected(next) || (SELF_INTRODUCTION.test(clause) && INTRODUCES_SPEAKER.test(next)));
    const invites =
      (!directed && LETS_BEGIN.test(clause)) || (!own && INVITES_INTRODUCTION.test(clause));
    const aboutSpeaker: boolean = !invites && (own || (carried && !second) || lookahead);
    carried = aboutSpeaker && !lookahead;

    const isTopic = TOPIC.test(clause + endMark + next) || OWN_ANSWER.test(next);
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
      if (hasImperative(clause) && !(next && clause === '举个例子')) reasons.push('imperative');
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
