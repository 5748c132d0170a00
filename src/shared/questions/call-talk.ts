import { oneOf } from './language-rules';
import { foldedText, plain } from './text-measures';

/** What is asked about the call, in either language, as it reads without spaces and marks. */
const CHECKS = new RegExp(
  oneOf(
    '(?:[听看][得不]?|没(?:太|怎么)?听|声音)(?:[到见]|清楚?)', // 能听到吗, 刚才没太听清
    '[你您](?:刚[才刚]说[了的]?|说)什么(?!了)', // not 你说什么了, which asks how a story went on
    '(?:再|重新)[说讲]一[遍次]|重复一[遍次下]',
    '(?:can|could|do)you(?:still)?(?:hear|see)(?:me|us|myscreen)',
    'repeat(?:that|it|yourself)?|say(?:that|it)?(?:again|onemoretime)',
    'whatdidyou(?:just)?say|sorrywhatwasthat',
    'i(?:didnt|couldnt|cant)(?:quite)?(?:hear|catch|get)(?:you|that)',
  ),
  'g',
);

/** What may stand around it, since it asks nothing. */
const AROUND = new RegExp(
  oneOf(
    '不好意思|对不起|抱歉|麻烦|请问|谢谢|那个|[这那]边|现在|刚[才刚]|卡了|一下|来着',
    '可以|说话|声音|共享|屏幕|[喂嗯啊呃哦哎诶你您我请能再还好了的吗吧嘛呢不]',
    'hello|hi|hey|(?:im)?sorry|excuseme|please|oh|u[hm]+|ok(?:ay)?|allright|now|clearly',
    '(?:can|could|would)you|you(?:brokeup|cutout|froze)',
  ),
  'g',
);

/**
 * Whether somebody only asks whether they are heard or seen, or to hear the same once more. All that
 * they say must be about that: "用英语再说一遍" wants another answer.
 */
export function isCallTalk(text: string): boolean {
  const said = foldedText(plain(text));
  const rest = said.replace(CHECKS, '');
  return rest !== said && rest.replace(AROUND, '') === '';
}
