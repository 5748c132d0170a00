import { BLANK_MARK } from './chinese-rules';
import { oneOf } from './language-rules';
import { foldedText, plain } from './text-measures';

const HELLO = '(?:hello|hi|hey|喂|[你您]好)';

/** What is said of the call, in either language, as it reads without spaces and marks. */
const OF_CALL = new RegExp(
  oneOf(
    '(?:[听看][得不]?|没(?:太|怎么)?听|声音)(?:[到见]|清楚?)', // 能听到吗, 刚才没太听清
    '[你您](?:刚[才刚]?说[了的]?|说)什么(?!了)', // not 你说什么了, which asks how a story went on
    '再[说讲][一1][遍次]|重复[一1][遍次下]',
    '(?:can|could|do)you(?:still)?(?:hear|see)(?:me|us|myscreen)',
    `${HELLO}{2,}`, // a single one greets
    'repeat(?:that|it|yourself)?|say(?:that|it)?(?:again|onemoretime)',
    'whatdidyou(?:just)?say|sorrywhatwasthat', // "What was that" alone may ask about a story
    'i(?:didnt|couldnt|cant)(?:quite)?(?:hear|catch|get)(?:you|that)',
  ),
  'g',
);

/** What may stand around it, since it asks nothing. */
const AROUND = new RegExp(
  oneOf(
    '不好意思|对不起|抱歉|麻烦|请问|谢谢|哈[喽啰]|同学|那个|[这那]边|现在|刚[才刚]|有点|一下|来着',
    '可以|说话|声音|共享|屏幕|[喂嗯啊呃哦哎诶你您我请能再还好卡了的吗吧嘛呢不]',
    'hello|hi|hey|(?:im)?sorry|excuseme|please|oh|u[hm]+|ok(?:ay)?|all?right|now|clearly|again',
    '(?:can|could)you|you(?:brokeup|cutout|froze)',
  ),
  'g',
);

/** What may be said of the call, or be asked about a job, like "你平时戴耳机吗". */
const MAY_BE_OF_CALL = oneOf(
  '听[得不]?[到见清](?![^，,。.？?！!；;]{6})', // not 你能听到客户真正的需求吗
  '听着(?=[呢不吗，,。.？?]|$)', // not 你习惯听着音乐写代码吗
  '(?<![^我你您们边官]的)声音', // not 你能模仿小动物的声音吗
  '没声|[开关]了?麦|[你您]还在吗|喂.{0,6}还在吗|[说讲]到哪|再[说讲]一[遍次]',
  '(?:麦克|话筒|耳机|摄像头|静音|掉线|\\b(?:wi-?fi|mic|camera|echo)\\b)(?<=[你您我请].{0,16})', // not 动圈话筒和电容话筒的区别
  '\\b(?:hear me|mute|muted(?! \\w)|(?<!wear )headphones|your (?:camera|screen))\\b',
  '\\b(?:(?:your|the) mic(?:rophone)?|(?:there|hear(?:ing)?|getting) an echo)\\b',
  `where were we|what did you just say|^(?:${HELLO}[\\s，,。.？?！!]*)*are you (?:still )?there\\b`,
);
/** Nobody asks for so much only to hear whether the line holds. */
const WANTS_MORE = new RegExp(
  oneOf(
    '怎么(?![没又样])|(?<!(?:^|[在边样我你您，,。.？?！!；;\\s]的?)声音)怎么样', // 这款耳机声音怎么样
    '(?:如何|声音怎么样)(?!了?(?:[呢啊呀，,。.？?！!；;]|$))', // not 现在声音如何
    '(?<!说)什么|(?<!到)哪|多少|几年|介绍|讲讲|(?<!不)过(?!来)|[你您]会|觉得|用英|说法',
    '\\b(?:how|what(?! did you just say)|why|when|where(?! were we)|which|ever|tell|introduce)\\b',
  ),
  'i',
);
const UP_TO_CALL = new RegExp(
  `^.*${MAY_BE_OF_CALL}[^，,。.？?！!；;]*?(?:[，,。.？?！!；;]| (?:so|and)\\b|$)`,
  'is',
);

/**
 * Whether somebody only asks whether they are heard or seen, or to hear the same once more. All that
 * they say must be about that: "用英语再说一遍" wants another answer.
 */
export function isCallTalk(text: string): boolean {
  const said = foldedText(plain(text));
  const rest = said.replace(OF_CALL, '');
  return rest !== said && rest.replace(AROUND, '') === '';
}

/**
 * What is said behind the last clause that may be about the call, if there is one. "你还在吗，我刚出来？" owes
 * its mark to what stands in front.
 */
export function behindCallTalk(text: string): string | undefined {
  const said = plain(text).replace(BLANK_MARK, '，');
  if (!UP_TO_CALL.test(said) || WANTS_MORE.test(said)) return undefined;
  const behind = said.replace(UP_TO_CALL, '');
  return /[你您]|\byou/i.test(behind) ? behind : behind.replace(/[?？]$/, '');
}
