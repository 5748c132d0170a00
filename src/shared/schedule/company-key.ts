import { oneOf } from '#shared/text/one-of';

const ENGLISH_SUFFIXES = /(?:[\s,.]+(?:co\.?,?\s*ltd|inc|ltd|corp|corporation|limited|llc|co)\.?)$/;
const SEPARATORS = /[\s·•・]/g;
const PLACE = `(?:${oneOf(`
  中国 北京 上海 天津 重庆 深圳 广州 珠海 佛山 东莞 惠州 杭州 宁波 温州 嘉兴 绍兴 南京 苏州 无锡 常州 南通
  徐州 合肥 福州 厦门 泉州 南昌 济南 青岛 烟台 成都 武汉 长沙 郑州 西安 太原 石家庄 沈阳 大连 长春 哈尔滨 昆明
  贵阳 南宁 海口 兰州 广东 浙江 江苏 安徽 福建 江西 山东 四川 湖北 湖南 河南 河北 陕西 山西 辽宁 吉林 黑龙江
  云南 贵州 广西 海南 甘肃 青海 宁夏 新疆 西藏 内蒙古 香港 澳门 台湾`)}[省市]?)`;
const IN_BRACKETS = new RegExp(String.raw`\((?:中國|china|集团|${PLACE})\)`, 'g');
/** What full names have, and most letters leave out. But "吉林省" keeps its "省", or it would be the city. */
const FORMAL =
  /中国(?=.{2,4}银行)|集团|控股|股份|有限(?:责任)?|分?公司|\([^()]*合伙\)|市|(?<!吉林)省|(?:[壮回]族|维吾尔)?自治区/g;
/** Places and Latin words count only whole: "北京东方" doesn't hold "京东", nor "Starlight" "Star". */
const WHOLE = new RegExp(`${PLACE}|[a-z\\d]+`, 'g');
const NO_NAME = new RegExp(`${PLACE}|科技|[|]`, 'g');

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
 * The jobs at a company, the nearest name first. An advertisement says "杭州云杉网络科技有限公司", and its letter
 * is signed "云杉科技": where no job has the sender's own name, one that holds it or stands within it will do,
 * unless it could be that of two companies.
 */
export function jobsAt<Job extends { company?: string }>(
  company: string | undefined,
  jobs: readonly Job[],
): Job[] {
  const sender = plainName(company);
  const alike = jobs
    .map((job) => ({ job, name: plainName(job.company) }))
    .filter(({ name }) => isOneName(name, sender))
    .sort((a, b) => distance(a.name, sender) - distance(b.name, sender));
  const own = alike.filter(({ name }) => shortName(name).endsWith(shortName(sender)));
  const found = own.length > 0 ? own : alike;
  const nearest = shortName(found[0]?.name);
  const isOneCompany = found.every(({ name }) => isOneName(shortName(name), nearest));
  return isOneCompany ? found.map(({ job }) => job) : [];
}

export function isSameCompany(one: string | undefined, other: string | undefined): boolean {
  return isOneName(plainName(one), plainName(other));
}

/** "云杉" for "云杉科技有限公司", as sentences have it. */
export function shortName(company?: string): string {
  return plainName(company).replace(/(?<=..)科技$/, '');
}

/** "|杭州|云杉科技" for "杭州市云杉网络科技有限公司", and "|oppo|2027|校招" for "OPPO2027校招". */
function plainName(company = ''): string {
  return company
    .normalize('NFKC')
    .toLowerCase()
    .replace(ENGLISH_SUFFIXES, '')
    .replace(IN_BRACKETS, '')
    .replace(FORMAL, '')
    .replace(/(?:网络|信息|技术|科技)+/g, '科技')
    .replace(/(?<=[a-z])20\d\d(?!\d)/g, ' $&')
    .replace(WHOLE, '|$&|')
    .replace(/[ ·•・()]/g, '')
    .replace(/\|+/g, '|');
}

function isOneName(one: string, other: string): boolean {
  const [short, long] = one.length < other.length ? [one, other] : [other, one];
  return one === other || (short.replace(NO_NAME, '').length > 1 && long.includes(short));
}

/** A longer name is the sender's in full. A shorter one, that of its group, comes behind all of them. */
function distance(name: string, sender: string): number {
  const more = name.length - sender.length;
  return more < 0 ? 1000 - more : more;
}

function withoutSuffix(text: string, suffix: string): string {
  return text !== suffix && text.endsWith(suffix) ? text.slice(0, -suffix.length) : text;
}

function untilSettled(text: string, shorten: (text: string) => string): string {
  const shorter = shorten(text);
  return shorter === text ? text : untilSettled(shorter, shorten);
}
