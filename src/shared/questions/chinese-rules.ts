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
    '怎么|怎样|如何|为什么|是什么|什么是|什么(?:区别|不同|不一样|时候)|干嘛',
    '哪些|哪个|哪里|哪儿|哪年|哪种|哪家|哪边|多少|多大|多久|多长|多远|几个|几种',
    '有何(?:看法|感想|想法|建议|见解|理解|体会)|[你您]为何',
    // "不是不是" denies.
    '可不可以|是否|(?<![不没])(?:能不能|会不会|有没有|是不是)',
  ),
);
/** These also stand in plain statements, so without another sign of a question the server tells. */
const WEAK_INTERROGATIVES = /什么|几个|哪(?!怕)/;
const FALSE_INTERROGATIVES = new RegExp(
  oneOf(
    '(?<!有)没有?(?:什么|几|多[大少久长远])|什么的|不是什么|(?<!要)[不没]怎么',
    '(?:不管|无论).{0,6}?(?:怎么|什么|哪|有何)|怎么[说讲]呢|[这那好]几[个种]',
    '[很许好更太]多[大长远]|(?<!为)(?:什么|哪[儿里个])[都也]|哪.{1,3}哪',
    '不知道[^你您]{0,3}(?:怎么|什么|哪|干嘛)',
  ),
  'g',
);
/** Alone and without a mark, "是不是" is a tag, "哪个" a misheard "那个", and "几个月" an amount. */
const SHORT_REMARK = /是不是|[哪几]|干嘛|怎么[说讲会着了啦]/;

const IMPERATIVES = new RegExp(
  oneOf(
    '说一下|说说|讲讲|讲一下|讲一讲|聊一聊|谈一谈|说一说|自我介绍|介绍一下|介绍下',
    '聊聊|聊一下|谈谈|谈一下|展开说说|展开讲讲|举个例子|描述一下|解释一下|对比一下|区别是',
  ),
);
/** "时间到，请回答" asks nothing, but "请回答这个问题" does. */
const PLEASE_TELL = `(?<![申邀])请(?:[你您先]|简[单要])*${oneOf(
  '做(?!好准备)|说|讲(?!师)|介绍|描述|谈|聊|解释|回答(?=[^\\s吧])|以.{1,20}为主?题',
  '简述|[阐论]述|列举|分析(?!师)|现场模拟',
)}`;
/** "请你继续往下分析" asks, but "请你继续" and "请你打开摄像头" only concern the meeting. */
const IMPERATIVE_PATTERNS = [
  /做(?:个|一个|一下)[^，,。]{0,4}介绍/,
  /讲一?个你|说一?个最/,
  new RegExp(`${PLEASE_TELL}|请你(?!先?(?:稍|回答|做好准备|继续.?$)|.{0,6}打开)`),
];
const TASK_LEAD_IN = `^(?:${oneOf(
  '[嗯那你您先请再就来]|好的?|OK|然后|接下来|下面|首先|现在|最后',
  '简单|大概|具体|详细|重点|给我们?|帮我们?|麻烦',
)}\\s*)*`;
/**
 * What the listener is to do, as a clause begins: "那你先解释下闭包" or "写个快排", but not "我先讲一下流程",
 * "说你别来", "讲下一个问题", "就算你没做过", "画个图就清楚了" or "计算个税的时候".
 */
const TASK = new RegExp(
  [
    TASK_LEAD_IN,
    oneOf(
      '手?写|画|说|讲|聊|谈|介绍|解释|描述|分析|分享|评价|评估|设计|实现|举|列举|列|概括',
      '回忆|回顾|比较|对比|演示|展示|估算|推导|证明|翻译|复述|模拟|推荐|优化|定义|发表',
      '(?<!就)算|算(?=一下(?!子))|(?:计算|反转|合并|(?<!请)求|统计)(?![个你])',
    ),
    oneOf(
      '一下|下(?!一?[个次周步]|[班面来去午])|一?个|一件|一段(?![时路])|两个|你们?的|最近',
      '(?<!说)你|(?<=算|反转|合并|求|统计)每',
    ),
    '(?!.*(?:(?<!成)就(?!是)|也(?:行|可以)))',
  ].join(''),
);
/** For the server to tell: an exercise, like "反转链表" or "第一题是合并区间", or a remark, like "把门带上". */
const UNSURE_TASK = new RegExp(
  [
    TASK_LEAD_IN,
    '(?:(?:第.|下?一|这)?道?题目?是?\\s*)?',
    oneOf(
      '反转|合并|(?<!请)求(?!职)|(?:统计|计算|设计)(?![部局师院机])|实现|手写',
      '把(?![握关控])|删除|[找查列输]出|查询',
    ),
    '(?![了是]|.*了$)',
  ].join(''),
);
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
const PARTICLE_END = /[吗呢]$/;
/** "工资呢，试用期六千五" only names what comes next, unlike "做管理呢，还是做技术". */
const TOPIC = /呢[，,](?!还是|$)/;
/** "用过没", "会开车不" and "做不做" ask; "我们还没" and "我们一般不" don't. */
const UNSURE_END = new RegExp(
  oneOf(
    '(?:(?<!不)过|[了到]|(?<!没)有(?![的些时人])).*(?<![还也都就来本为])没有?$',
    '(?:[能会懂]|(?<!觉)得.|知道|了解|有(?![的些时人点个很])).*(?<![还也都就般然能会以是要说])不$',
    '(?<!不)(?!不|对不对|好不好|是不是)(..?)不\\1$',
  ),
);
const SECOND_PERSON = new RegExp(`[你您]|^[^我他她]{0,4}${PLEASE_TELL}`);
const SELF_SUBJECT =
  /^(?:(?:嗯|那|好的|好|那么|然后|首先|其次|接下来|下面|最后|先|这边|今天|现在)[，,]?)*我/;
/** "Let's begin" invites the listener, and "introduce yourself, then" does so without naming them. */
const LETS_BEGIN = /我们(?:.{0,8}开始吧|[就先直接现在正式]*开始了?$)/;
const INVITES_INTRODUCTION = new RegExp(`(?:${SELF_INTRODUCTION.source}).*吧$`);
/**
 * "Let me tell you about…" names the listener, but asks nothing of them. Nor does "First, something
 * about our company" or "about today": the interviewer presents that.
 */
const SELF_DIRECTED = new RegExp(
  oneOf(
    '我们?[^你]{0,6}?[给跟向和]你们?(?:介绍|说|讲|聊)',
    '(?<![你您请]\\S{0,6})(?:先|下面|接下来|[给跟][你您])' +
      '[^我\\s]{0,6}(?:介绍|说|讲)一?下(?:我们(?!刚)|今天)',
  ),
);

const CLAUSE = /([^，,；;。！!？?]+)(.?)/gs;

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
  return [...text.replace(GREETING, '').matchAll(CLAUSE)]
    .map(([, body = '', endMark = '']) => ({ text: body.trim(), endMark }))
    .filter((clause) => clause.text);
}

function hasInterrogative(clause: string, weakOk = true): boolean {
  const rest = clause.replace(FALSE_INTERROGATIVES, '');
  return (
    INTERROGATIVES.test(rest) || UNSURE_END.test(rest) || (weakOk && WEAK_INTERROGATIVES.test(rest))
  );
}

function hasImperative(clause: string): boolean {
  return [IMPERATIVES, TASK, ...IMPERATIVE_PATTERNS].some((pattern) => pattern.test(clause));
}

function isSelfDirected(clause: string): boolean {
  const match = SELF_DIRECTED.exec(clause);
  return match !== null && !SECOND_PERSON.test(clause.slice(match.index + match[0].length));
}

/** The signs of a question in each clause, leaving out what the speaker says about themselves. */
function readClauses(text: string): { reasons: ScoreReason[]; mayAsk: boolean } {
  const all = clauses(text);
  const reasons: ScoreReason[] = [];
  let mayAsk = false;
  let carried = false;
  for (const [index, clause] of all.entries()) {
    const second = SECOND_PERSON.test(clause.text);
    const directed = isSelfDirected(clause.text);
    const own = directed || (!second && SELF_SUBJECT.test(clause.text));
    const lookahead = !second && isSelfDirected(all[index + 1]?.text ?? '');
    const invites =
      (!directed && LETS_BEGIN.test(clause.text)) ||
      (!own && INVITES_INTRODUCTION.test(clause.text));
    const aboutSpeaker: boolean = !invites && (own || (carried && !second) || lookahead);
    carried = aboutSpeaker && !lookahead;

    const isTopic = TOPIC.test(clause.text + clause.endMark + (all[index + 1]?.text ?? ''));
    const particle = PARTICLE_END.test(clause.text) && !isTopic;
    if (!aboutSpeaker) {
      mayAsk ||= second || hasInterrogative(clause.text) || UNSURE_TASK.test(clause.text);
      const weakOk = second || particle || hasQuestionEnd(clause.endMark);
      if (hasInterrogative(clause.text, weakOk)) reasons.push('interrogative');
      if (hasImperative(clause.text)) reasons.push('imperative');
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
