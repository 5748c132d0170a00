/** Stands above what notes say: they may hold what is no answer to read out, such as the least pay. */
export const FROM_NOTES = '你的资料里相近的一段：\n\n';

/** Beside the question words, Chinese questions are made of these, whatever they are about. */
export const COMMON_CHARACTERS =
  '您们吧啊这还个请说谈讲聊一下是有会想要能对时候和最做在里办先怎样哪些多少觉得认为处理区别介绍简单自己可以工作';

/** Why others leave says nothing of one's own reasons: "员工离职的原因". */
const OWN = '(?<!(?:员工|新人|客户|们)[^，。？]{0,4})';

/** "你为什么想换工作？", "为什么离开恒泽", "离职原因", "离职" alone, "Why are you leaving?" */
const LEAVING = new RegExp(
  [
    `${OWN}(?:为什么|为啥)[你您我会要想考虑决定打算选择出来]{0,8}(?:从[^，。？]{1,8})?(?:离开|离职|辞职|跳槽|换.{0,3}(?:工作|公司|单位)|[看新外面的]{1,5}机会)[^，。？]*`,
    `${OWN}(?:离开|离职|辞职|跳槽|换工作)[^，。？]{0,8}(?:原因|理由)`,
    '^\\P{L}*离职\\P{L}*$',
    '\\bwhy (?:(?:\\w+ you|i)\\b[^.?]*)?\\bleav(?:e|ing)\\b[^.?]*',
  ].join('|'),
  'u',
);

/** Not "介绍一下自己的缺点", and not "你在自我介绍里提到…". */
export const INTRODUCTION_IN_CHINESE =
  /自我介绍(?![里中])|介绍.{0,3}自己(?!的)|[说聊讲谈](?:一?下|[说聊讲谈])?你自己(?=$|[吧，。？！])/;

/** "你有什么想问我的吗？", "还有什么问题吗？", "反问", and the heading "想问面试官的" */
export const ASKING_BACK =
  /反问|有(?:什么|没有).{0,4}[想要](?:问|了解).*|还有什么问题|^[想要]问.{1,5}的(?:问题)?$/;

const PAY = '(?:薪[资水酬]|工资|待遇)';

/** "你对薪资有什么要求？", "工资想要多少"; not what somebody earns now, or pays others. */
const WANTED_PAY = new RegExp(
  `${OWN}(?:(?:期望|希望|想要|接受)[的拿多少]{0,3}${PAY}(?:大概|范围)?|期望是多少|${PAY}[的上方面这一块你您是怎有什么]{0,8}(?:期望|要求|想[要法的]|要多少|考虑(?![^，。？]{3})))`,
);

/** Below such a heading may stand both what somebody earns and what they want. */
const PAY_ALONE = new RegExp(`^\\P{L}*(?:期望|${PAY})\\P{L}*$`, 'u');

/** "你未来三年有什么打算？", "五年规划", "规划" alone; not what becomes of a product. */
const PLANS =
  /职业(?:规划|目标)|(?:^\P{L}*|[你您][对的]?)(?:未来|接下来|[三五]年)[\d一二三四五十几到至年后内的里，你您有什么职业-]{0,12}(?:规划|打算|计划|目标)|^\P{L}*规划\P{L}*$/u;

/**
 * How long to speak. Of "三分钟自我介绍" and a shorter one, the figure tells which is wanted. It becomes a digit:
 * a "一" stands in too many questions to tell anything.
 */
const MINUTES =
  /[先用]{0,2}[\d一二两三四五几十到至-]{0,4}([\d一二两三四五几十]) ?分钟(?=.{0,6}[介说聊讲谈])/;

/** In lower case, and with one word for each question that everybody is asked in many ways. */
export function inPlainWords(text: string): string {
  return text
    .toLowerCase()
    .replace(MINUTES, (_, figure: string) => ` ${'一两三四五'.indexOf(figure) + 1 || figure} `)
    .replace(INTRODUCTION_IN_CHINESE, ' 生平 ')
    .replace(LEAVING, ' 去意 ')
    .replace(ASKING_BACK, ' 反问 ')
    .replace(WANTED_PAY, ' 身价 ')
    .replace(PAY_ALONE, '$& 身价 ')
    .replace(PLANS, ' 志向 ')
    .replace(/弱点|短板|不足之处|有(?:什么|哪些)不足/, '缺点');
}
