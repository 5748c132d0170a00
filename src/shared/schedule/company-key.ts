const ENGLISH_SUFFIXES = /(?:[\s,.]+(?:co\.?,?\s*ltd|inc|ltd|corp|corporation|limited|llc|co)\.?)$/;
const SEPARATORS = /[\s·•・]/g;
const REGION = /\((?:中国|中國|china|北京|上海|深圳|广州|杭州|成都|武汉|南京|西安|苏州)\)/g;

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
    .replace(REGION, '');
  return untilSettled(base, (text) => {
    const cut = CHINESE_SUFFIXES.reduce(withoutSuffix, text);
    return cut.replace(REGION, '') || cut;
  });
}

function withoutSuffix(text: string, suffix: string): string {
  return text !== suffix && text.endsWith(suffix) ? text.slice(0, -suffix.length) : text;
}

function untilSettled(text: string, shorten: (text: string) => string): string {
  const shorter = shorten(text);
  return shorter === text ? text : untilSettled(shorter, shorten);
}
