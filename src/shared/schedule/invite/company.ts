import { oneOf } from '#shared/text/one-of';
import { isSameCompany, jobsAt, shortName } from '../company-key';
import { LINK } from './meeting';

const ADDRESS = /(?:地址|地点)\s*:\s*([^\r\n。;]{2,200})/;
/** They stand for the program, not for its maker. */
const PROGRAM = /(?:腾讯|飞书|钉钉)(?:视频)?会议/g;
/** So do these, unless they are named as the sender. */
const TOOL =
  /(?:腾讯(?:在线)?(?:文档|问卷|地图)|百度(?:地图|网盘|云|搜索?|一下)|高德地图|microsoft teams|google (?:meet|maps|calendar|docs|forms))(?!团队|事业|招聘|的)/gi;
const MEETING_WORD = /飞书|钉钉|zoom|teams|lark|会议/gi;

const HAN = String.raw`\p{Script=Han}`;
/** Most names end with what the company does. */
const TRADE = oneOf(`
  集团 科技 网络 数据 软件 智能 互动 游戏 传媒 文化 教育 咨询 旅行 出行 生活 电子 半导体 机器人
  银行 证券 保险 基金 金融 财富 支付 地产 置地 物业 餐饮 食品 酒店 酒家 服饰 保安 家政 健康 医疗 医院
  生物 药业 事务所 研究院 设计院 幼儿园 图书馆 出版社 汽车 机械 建工 建筑 电力 电网 新能源 物流 航空 农业`);
/** A character of a name, but not of what lies between two: "远山银行邀请您到杭州分行". */
const IN_NAME = '(?:(?!通知|面试|[您你的请在到来为于有招聘负邀参及])[一-龥])';
/** In fewer characters, or in Latin letters, it is usually a person. */
const NAME = String.raw`(${HAN}{4,20}?(?:\(${HAN}{2,9}\))?)`;
/** "杭州分行" and "(特殊普通合伙)杭州分所" behind a name. */
const BRANCH = String.raw`(?:(?:\(${HAN}{2,9}\))?\(?${IN_NAME}{2,10}?(?:[分支](?:公司|行)|分[校所]|营业部|卡中心)\)?)?`;
const COMPANY = `((?!${TRADE})${HAN}{2,9}?${TRADE}+(?:公司)?${BRANCH})`;
const OFFICE = `(?:(?:校园|人才|师资)?招[聘募]|校招|HR|人力资源|人[力事资])(?:${HAN}{0,5}[队心室部组处科])?`;
const WE_ARE = '(?:我|这里|这边)是 ?(?:来自)?';
/** What stands before a name without a mark between. */
const LEAD = `${HAN}*(?:是|来自|关于|根据|应聘|投递|申请|报名|关注|参加|加入|通过|代表|到(?!家)|[我贵]司|[您你][对好])的?`;
const START = String.raw`(?<!\n)^`;
const END = String.raw`$(?!\n)`;

/**
 * What letters say beside their sender, the surest first. All names that one group finds have to be of one
 * company. Where a sender isn't found, its trade may be missing above, or its letter's wording here; where
 * something else is taken for one, a plain word below.
 */
const SIGNS = [
  [
    String.raw`(?:^|[ ,。;!]|[请聘试]的?)(?:公司|企业|单位)(?:名称| company)?\s*:\s*([^,。;\n]{2,40})`,
    `受${NAME}的?委托`,
  ],
  [
    String.raw`(?<![${HAN})a-z])(?:${LEAD})?(${HAN}{4,30}(?:\(${HAN}+\))?有限(?:责任)?公司${BRANCH})`,
    // A text message is signed at its front. In a letter of several lines such brackets hold anything.
    String.raw`${START}【([^【】\n]{2,30})】.*${END}`,
    // "远山数据2026校园招聘" begins the letter, also behind "关于", or follows its greeting.
    String.raw`(?:${START}(?:关于(?:参加|调整)?)?|[您你]好[,!:~。 ]*)【?${COMPANY}(?=$|[ \d·|:(】-]|${OFFICE}|的?面试|公开|[校春秋暑]|通知|提醒|诚?[邀聘]|这边)`,
    // But "我是江汀医院的实习生" is said by the reader.
    `(?:${WE_ARE}|来自[“「]?)${COMPANY}(?!的${HAN}{0,4}生)`,
    // "我是恒峦动力的HR"
    `${WE_ARE}${NAME}(?<!的)(?:的?${OFFICE}|的${HAN}{0,4}(?:负责人|经理|老板|[店园]长))`,
    `感谢[您你]?(?:对|关注|投递|应聘) ?${NAME}的(?!兴趣|实习|[岗职])`,
    `(?<!${HAN})(?:${LEAD})?${NAME} ?(?:${OFFICE})?(?:[现想特]|诚挚地?|真诚地?)*(?:邀请|诚邀)[您你]`,
    // "远山数据 小王" at the end, or above a date, an office and the like
    String.raw`^${COMPANY}(?:[ |]+[^ \n]{1,6})?(?:${END}|\n(?:\d|${OFFICE}|电话|手机|地址|[-—]))`,
    // "恒峦动力 HR 小王"
    `(?:^|[—。!]) *${NAME}[ |·-]*${OFFICE}(?: (?!面)[^ ]{1,11})?$`,
  ],
].map((signs) => signs.map((sign) => new RegExp(sign, 'gimu')));
/** "我是云栈的HR" and "云栈这边". So short a name may be a person's: it counts only where the user has a job there. */
const SHORT_SIGN = new RegExp(
  String.raw`(?<!${HAN})(?:${WE_ARE})?(${HAN}{2,20}?)(?:\s?的?${OFFICE}|这边|诚?邀请?[您你])`,
  'gimu',
);

/**
 * Words of sentences, and what letters call themselves, their jobs and their people. Some count only where names
 * don't hold them, too: 美的, 国家电网.
 */
const PLAIN_WORDS = new RegExp(
  oneOf(`
    我 您 你 请 祝 由 与 在(?!线) (?<!美)的(?!茶) ^这 ^为 ^到 ^经(?!纬) 一家 可以 本次 [上中下]午 ^时间 ^公司 ^专注 改变 知名
    欢迎 感谢 谢谢 高兴 开心 荣幸 期待 恭喜 诚挚 [恳诚情]地$ 身体 代表 联系$ 沟通 电话 待定 险一金 商业保险
    面试 聘 测评 内推 [选讲]会 通知 提醒 提示 简历 岗 职位 实习 经理 总监 员$ 师$
    重要 确认 更正 改期 取消 日程 安排 负责 线上 招$ ^.[试面]$ 行业$ 方向$ 地区$ 大厂 上市
    人才 人力资源 团队 部门 (?<!门诊|营业)部$ (?<!卡)中心$ 大区 企$ (?<!电)网$ ^${TRADE}公司$`),
);
/** A former employer, or who made the recruiting system. */
const OTHERS =
  /(?:上一?家|之前在|曾在|技术支持|[您你]在(?=[^,。;\n]{2,20}(?:经[历验]|做过|工作过)))[^,。;\n]*/g;
/** It invites for another company, which only the surest signs tell. */
const AGENCY = /猎头|客户[是方那]/;

/** Who sent a text: one of the user's own companies as they write it, else as the wording tells. */
export function companyFromInviteText(text: string, known: readonly string[]): string | undefined {
  // The signs know one blank between words, and no empty lines.
  const lines = text
    .trim()
    .replace(/\s*\n\s*/g, '\n')
    .replace(/[^\S\n]+/g, ' ');
  const letter = [LINK, ADDRESS, PROGRAM, OTHERS].reduce(
    (rest, one) => rest.replace(one, ' '),
    lines,
  );
  const words = letter.replace(TOOL, ' ').replace(MEETING_WORD, ' ');
  const mentioned = ownCompany(words, known, shortName);
  for (const signs of AGENCY.test(letter) ? SIGNS.slice(0, 1) : SIGNS) {
    const found = signs.flatMap((sign) =>
      [...letter.matchAll(sign)].map(([, phrase = '']) => phrase.trim()),
    );
    // One sign may end where another reads on.
    const phrases = found.filter(
      (phrase) =>
        !found.some((longer) => longer !== phrase && longer.startsWith(phrase) && isName(longer)),
    );
    const own = phrases.map((phrase) => ownCompany(phrase, known)).find(Boolean);
    const [sender, ...others] = phrases.filter(isName);
    if (own) return own;
    if (!sender) continue;
    // One of the user's companies may be a former employer.
    const isClear =
      (!mentioned || isSameCompany(shortName(mentioned), sender)) &&
      others.every((other) => isSameCompany(other, sender));
    return isClear ? sender : undefined;
  }
  const names = [...letter.matchAll(SHORT_SIGN)].map(([, name = '']) => name).filter(isName);
  return names.map((name) => ownCompany(name, known)).find(Boolean) ?? mentioned;
}

/** The user's company that a phrase names. */
function ownCompany(
  phrase: string,
  known: readonly string[],
  nameOf = (own: string) => own,
): string | undefined {
  return jobsAt(
    phrase,
    known.map((own) => ({ own, company: nameOf(own) })),
  )[0]?.own;
}

function isName(phrase: string): boolean {
  return phrase.length >= 2 && phrase.search(MEETING_WORD) < 0 && !PLAIN_WORDS.test(phrase);
}
