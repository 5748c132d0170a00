import { companyKey } from '../company-key';
import { LINK } from './meeting';

const ADDRESS = /(?:地址|地点)\s*:\s*([^\r\n。;]{2,200})/;
/** They stand for the program, not for its maker. */
const PROGRAM = /(?:腾讯|飞书|钉钉)(?:视频)?会议/g;
/** So do these, unless they are named as the sender. */
const TOOL =
  /(?:腾讯(?:在线)?(?:文档|问卷|地图)|百度(?:地图|网盘|搜索?|一下)|高德地图|microsoft teams|google (?:meet|maps|calendar|docs|forms))(?!团队|事业|招聘|的)/gi;
const MEETING_WORD = /飞书|钉钉|zoom|teams|lark|会议/gi;

const oneOf = (words: string) => `(?:${words.trim().replace(/\s+/g, '|')})`;

/** What the words in capitals stand for, in a sign and in each other. */
const PARTS: Readonly<Record<string, string>> = {
  // In fewer characters, or in Latin letters, it is usually a person.
  NAME: String.raw`(HAN{4,20}?(?:\(HAN{2,9}\))?)`,
  // Most names end with what the company does.
  COMPANY: '((?!TRADE)HAN{2,9}?TRADE+(?:公司)?)',
  TRADE: oneOf(`
    集团 科技 网络 数据 软件 智能 互动 游戏 传媒 文化 教育 咨询 旅行 出行 生活 电子 半导体 机器人
    银行 证券 保险 基金 金融 支付 地产 置地 物业 餐饮 食品 酒店 酒家 超市 服饰 家居 美容 健身 健康 心理 保安 家政
    医疗 生物 药业 医院 门诊部 诊所 事务所 公证处 研究院 设计院 幼儿园 图书馆 博物馆 出版社 基金会 度假村
    汽车 汽配 机械 机电 精工 重工 建工 电力 电网 光伏 光电 物流 船务 航运 农业 环保`),
  OFFICE:
    '(?:(?:校园|人才|师资)?招[聘募]|校招|HR|人力资源|人[力事资])(?:HAN{0,5}[队心室部组处科])?',
  WE_ARE: '(?:我|这里|[我这]边)是 ?(?:来自)?',
  // What stands before a name without a mark between.
  LEAD: 'HAN*(?:是|来自|根据|应聘|投递|申请|报名|关注|参加|加入|通过|代表|[我贵]司|[您你][对好])的?',
  HAN: String.raw`\p{Script=Han}`,
  START: String.raw`(?<!\n)^`,
  END: String.raw`$(?!\n)`,
};

/**
 * What letters say beside their sender, the surest first. All names that one group finds have to be of one
 * company.
 */
const SIGNS = [
  [
    String.raw`(?:^|[ ,。;!]|[请聘试]的?)(?:公司|企业|单位)(?:名称| company)?\s*:\s*([^,。;\n]{2,40})`,
    '受NAME的?委托',
  ],
  [String.raw`(?<!HAN)(?:LEAD)?(HAN{4,30}(?:\(HAN+\))?有限(?:责任)?公司)`],
  [
    // A text message is signed at its front. In a letter of several lines such brackets hold anything.
    String.raw`START【([^【】\n]{2,30})】.*END`,
    // "远山数据2026校园招聘" begins the letter, or follows its greeting.
    String.raw`(?:START|[您你]好[,!:~。 ]*)[【「]*COMPANY(?=$|[ \d·|:(】-]|OFFICE|的?面试|公开|[校春秋暑]|通知|提醒|诚?邀|诚聘|这边)`,
    // But "我是江汀大学的大三学生" is said by the reader.
    '(?:WE_ARE|来自[“「]?)COMPANY(?!园|的HAN{0,4}生)',
    '感谢[您你]?(?:对|关注|投递|应聘) ?NAME的(?!兴趣|实习|[岗职])HAN',
    String.raw`WE_ARENAME(?:OFFICE|的(?!HAN{0,4}生)\p{L})`,
    '(?<!HAN)(?:LEAD)?NAME ?(?:OFFICE)?(?:现|想|特|诚挚地?|真诚地?|正式)*(?:邀请|诚邀)[您你](?!参加 |加入)',
    // "远山数据 小王" at the end, or above a date, an office and the like
    String.raw`^COMPANY(?:[ |]+[^ \n]{1,6})?(?:END|\n(?:\d|OFFICE|电话|手机|地址|[-—]))`,
    // "远山数据 HR 小王"
    '(?:^|[—。]) *NAME[ |·-]*OFFICE(?: +[^ ,。:;!]{1,5})?$',
  ],
].map((signs) => signs.map(patternOf));

/**
 * Words of sentences, and what letters call themselves, their jobs and their people. Many of them count only at
 * a name's edge, since names hold them, too: 物联系统, 新月日化.
 */
const PLAIN_WORDS = new RegExp(
  oneOf(`
    我 您 你 请 祝 的 被 是 ^做 ^在 ^为 ^到 ^由 ^与 ^经 ^如?有 日$ 点$ 今天 昨天 刚才 刚刚 上次 本次 一家 不用
    欢迎 感谢 高兴 荣幸 敬礼 身体 沟通 来自 代表 电话 微信 进一步 重要 国内 领先 负责 联系$ 评估$ 研究$ 工作$
    ^热爱 ^熟 ^了解 ^认同 ^使用 ^保证 ^确保 ^检查 ^综合 ^入职 ^时间 ^地点 ^附近 ^楼下 ^商业 ^连锁 ^公司
    ^新能源 ^互联网 ^人工智能 通知 提醒 提示 更正 日程 安排 简历 筛选 表现 情况 行业 流程 外包 劳务 人才 星级
    面试 初试 复试 笔试 一面 二面 三面$ 终面 聘 校招 春招 秋招 岗 一职 工程师 经理 老师 总监 主管 主任 顾问
    专家 领导 负责人 员工 员$ 师$ 运营$ 开发$ 猎头 网$ 团队 项目 部门 单位 总部 办事处 大区 办公室 人力资源
    [本贵分]公司 [^诊]部$ 组$ [^作]室$`),
);
/** A former employer, or who made the recruiting system. */
const OTHERS = /(?:上一?家|原单位|[之以]前在|曾在|离职|技术支持)[^,。;\n]*/g;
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
  const mentioned = ownCompany(letter.replace(TOOL, ' ').replace(MEETING_WORD, ' '), known);
  for (const signs of AGENCY.test(letter) ? SIGNS.slice(0, 1) : SIGNS) {
    const phrases = signs.flatMap((sign) =>
      [...letter.matchAll(sign)].map(([, phrase = '']) => phrase.trim()),
    );
    const own = phrases.map((phrase) => ownCompany(phrase, known)).find(Boolean);
    const [sender, ...others] = phrases.filter(isName);
    if (own) return own;
    if (!sender) continue;
    // One of the user's companies may be a former employer.
    const isClear = !mentioned && others.every((other) => isSameCompany(other, sender));
    return isClear ? sender : undefined;
  }
  return mentioned;
}

function isName(phrase: string): boolean {
  return phrase.length >= 2 && phrase.search(MEETING_WORD) < 0 && !PLAIN_WORDS.test(phrase);
}

/** Letters often give a short and a full name. */
function isSameCompany(one: string, other: string): boolean {
  const [short = '', long = ''] = [companyKey(one), companyKey(other)].sort(
    (a, b) => a.length - b.length,
  );
  return long.includes(short);
}

/** The longest name that occurs; nothing where the text names several. */
function ownCompany(text: string, known: readonly string[]): string | undefined {
  const whole = companyKey(text);
  const [own, ...others] = known
    .map((name) => ({ name, key: companyKey(name) }))
    .filter(({ key }) => key.length >= 2 && whole.includes(key))
    .sort((a, b) => b.key.length - a.key.length);
  return others.every(({ key }) => own?.key.includes(key)) ? own?.name : undefined;
}

function patternOf(sign: string): RegExp {
  const pattern = Object.entries(PARTS).reduce(
    (rest, [name, part]) => rest.replaceAll(name, part),
    sign,
  );
  return new RegExp(pattern, 'gimu');
}
