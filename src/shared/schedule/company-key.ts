import { oneOf } from '#shared/text/one-of';

const ENGLISH_SUFFIXES = /(?:[\s,.]+(?:co\.?,?\s*ltd|inc|ltd|corp|corporation|limited|llc|co)\.?)$/;
const SEPARATORS = /[\s·•・]/g;
const PLACE = `(?:${oneOf(`
  中国 北京 上海 天津 重庆 深圳 广州 珠海 佛山 东莞 惠州 杭州 宁波 温州 嘉兴 绍兴 南京 苏州 无锡 常州 南通
  徐州 合肥 福州 厦门 泉州 南昌 济南 青岛 烟台 成都 武汉 长沙 郑州 西安 太原 石家庄 沈阳 大连 长春 哈尔滨 昆明
  贵阳 南宁 海口 兰州 广东 浙江 江苏 安徽 福建 江西 山东 四川 湖北 湖南 河南 河北 陕西 山西 辽宁 吉林 黑龙江
  云南 贵州 广西 海南 甘肃 青海 宁夏 新疆 西藏 内蒙古 香港 澳门 台湾`)}[省市]?)`;
const IN_BRACKETS = new RegExp(String.raw`\((?:中國|china|集团|${PLACE})\)`, 'g');
/** Many companies have such words behind their name, and leave them out when they sign. */
const KIND = '(?:网络|信息|(?:科技|技术)(?:发展|开发)?)*';
/** "芜湖市鸠江区", but not "远山超市" */
const REGION = String.raw`(?:${PLACE}(?:.{0,4}自治区)?|\p{Script=Han}{2,4}?(?<!超)[省市区县])`;
/** How the key of a branch ends: "苏州分" for "苏州分公司". */
const BRANCH = '(?:分[行所]?|支行?|营业部)$';
/** What a branch may leave out of its company's name: "网络科技有限公司" in "云杉网络科技有限公司苏州分公司". */
const BEFORE_BRANCH = new RegExp(
  `${KIND}(?:(?:股份)?有限(?:责任)?公司|(?=${REGION}?(?:..)?${BRANCH}))`,
  'u',
);
/** "杭州", "云杉" and nothing else of "杭州云杉网络". "上海网络" has a place, but no name. */
const PLACE_AND_NAME = new RegExp(
  `^((${REGION})*)(?!${PLACE}|${KIND}$|${BRANCH})(..+?)${KIND}$`,
  'u',
);
/**
 * "龙华区人民医院" is the one in "深圳市龙华区", but not that of "深圳市": each district has one of that name.
 * Those that are companies have names of their own.
 */
const LOCAL = /(?:[院校学馆局园]|[^务分]所|中心)$/;

/** Most names end with what the company does. */
export const TRADE = oneOf(`
  集团 科技 网络 数据 软件 智能 互动 游戏 传媒 文化 教育 咨询 旅行 出行 生活 电子 半导体 机器人
  银行 证券 保险 基金 金融 财富 支付 地产 置地 物业 餐饮 食品 酒店 酒家 服饰 保安 家政 健康 医疗 医院
  生物 药业 事务所 研究院 设计院 幼儿园 图书馆 出版社 汽车 机械 建工 建筑 电力 电网 新能源 物流 航空 农业`);
/** A character of a name, but not of what lies between two: "远山银行邀请您到杭州分行". */
export const IN_NAME = '(?:(?!通知|面试|[您你的请在到来为于有招聘负邀参及])[一-龥])';
/** Behind a name it makes that of another: "京东物流", "中建三局第一建设工程", "中山大学孙逸仙纪念医院". */
export const OTHER_COMPANY = oneOf(`
  附属 第.(?!轮|次|场|面) [一二三四五六七八九](?:公司|$) 云 在线(?!面|测|笔) 期货 资产 投资(?!银行) 影业 置业
  (?<=[学院局])${IN_NAME}{2,12}(?:医院|研究所|分[校院局])
  (?!集团|科技|网络)${TRADE}`);
/** But training is often registered as "教育咨询", and culture as "文化传媒". */
const GOES_ON = new RegExp(`^(?:咨询|传媒|(?!${OTHER_COMPANY}|[a-z]))`);

/** The longer ones stand before those that they end with. */
const CHINESE_SUFFIXES = [
  '股份有限公司',
  '有限责任公司',
  '有限公司',
  '集团股份',
  '控股集团',
  '集团',
  '控股',
  '股份',
  '公司',
  '科技',
];

/** The same for all ways to write one company: "星河" for "星河科技（深圳）有限公司". */
export function companyKey(name: string | null | undefined): string {
  const plain = (name ?? '').normalize('NFKC').toLowerCase().trim();
  const base = untilSettled(plain, (text) => text.replace(ENGLISH_SUFFIXES, ''))
    .replace(SEPARATORS, '')
    .replace(IN_BRACKETS, '');
  return untilSettled(base, (text) => {
    const cut = CHINESE_SUFFIXES.reduce(withoutSuffix, text);
    return cut.replace(IN_BRACKETS, '') || cut;
  });
}

/**
 * The jobs at a company, those first that have its very name. An advertisement says
 * "杭州云杉网络科技有限公司", and its letter is signed "云杉科技": names that differ in such words will do,
 * unless they could be those of two companies.
 */
export function jobsAt<Job extends { company?: string }>(
  company: string | undefined,
  jobs: readonly Job[],
): Job[] {
  const hasName = (job: Job): boolean => shortName(job.company) === shortName(company);
  const alike = jobs.filter((job) => !hasName(job) && isSameCompany(job.company, company));
  const isOneCompany = alike.every((one) =>
    alike.every((other) => isSameCompany(one.company, other.company)),
  );
  return [...jobs.filter(hasName), ...(isOneCompany ? alike : [])];
}

export function isSameCompany(one: string | undefined, other: string | undefined): boolean {
  return shortName(one) === shortName(other) || isAlike(one, other);
}

/** "招商银行杭州分行" for "招商银行股份有限公司（杭州市分行）". Second names of hospitals go, too. */
function shortName(company: string | undefined): string {
  return companyKey(company)
    .replace(/\([^()分]*(?:合伙|院)\)|市(?=[分支])/g, '')
    .replace(/\(([^()]*[分支][^()]*)\)/, '$1')
    .split(BEFORE_BRANCH)
    .map(companyKey)
    .join('');
}

/** One may leave out the place, but "北京银行" isn't "上海银行". */
function isAlike(one: string | undefined, other: string | undefined): boolean {
  const [, place = '', district = '', name] = PLACE_AND_NAME.exec(shortName(one)) ?? [];
  const [, otherPlace = '', otherDistrict = '', otherName] =
    PLACE_AND_NAME.exec(shortName(other)) ?? [];
  if (!name || !otherName) return false;
  const isOnePlace = place.includes(otherPlace) || otherPlace.includes(place);
  const isOneDistrict = district.startsWith(otherDistrict) || otherDistrict.startsWith(district);
  const isLocal = LOCAL.test(name) && LOCAL.test(otherName) && !/公司/.test(`${one}${other}`);
  if (name === otherName) return isOnePlace && (isOneDistrict || !isLocal);
  return isOnePlace && !isLocal && (begins(name, otherName) || begins(otherName, name));
}

/** "启明医疗" begins "启明医疗器械". Shorter names begin those of many companies. */
function begins(name: string, longer: string): boolean {
  const rest = longer.slice(name.length);
  const goesOn = rest.search(BEFORE_BRANCH) === 0 || (name.length >= 4 && GOES_ON.test(rest));
  return longer.startsWith(name) && goesOn;
}

function withoutSuffix(text: string, suffix: string): string {
  return text !== suffix && text.endsWith(suffix) ? text.slice(0, -suffix.length) : text;
}

function untilSettled(text: string, shorten: (text: string) => string): string {
  const shorter = shorten(text);
  return shorter === text ? text : untilSettled(shorter, shorten);
}
