import { wordFinder } from './words';

const LABEL =
  /(?:面试)?(?:地址|地点|位置|考[点场])(?:变更|改|更新)?(?:[均都定]?[是为在到]\s*:?|:)\s*([^\n。;!?]{2,})/g;
/** "笔试地点" and "体检的地点" are no places of an interview, but "笔试后的面试地点" is one. */
const OTHER_EVENT = String.raw`(?:[笔机考]试|体检)[^面。;!?\n]{0,30}`;
/** "面试地点", "原地点" and a mere "地点", but not "邮寄地址" */
const OWN_PLACE = String.raw`(?<=^|\P{L}|[试面的原定和将把变])(?<!${OTHER_EVENT})地[点址]`;
/**
 * "(原科苑路15号)" or "因体检中心装修,现", between the place and the word for moving.
 * A "请" or "试" there begins something else.
 */
const BETWEEN = String.raw`(?:\([^()\n]*\))?[^\n。;,(:请试]{0,60}?,?现?`;
/** "改为" and "调整至", but not "能否改为" or "1号线换到" */
const CHANGED_TO = '(?<![可能否以会想不法线站])(?:改期?|换|变更|调整|更[改换新正])[为到成至在]了?';
/** "面试改到" or "原地点停电,现调整至", and the new place behind it or in the next line */
const MOVED = new RegExp(
  String.raw`(?:面试[已现]?|${OWN_PLACE}${BETWEEN})${CHANGED_TO}\s*:?\s*([^\n。;!?]{2,})`,
  'gu',
);
/** "二、面试地点", with the place in the next line */
const HEADING = /^(.{0,5}地[点址])\n([^\n,。;:(]+)/gm;
/** "时间地点：2026-10-22 14:00，科苑路15号" */
const WHEN = /20\d\d-\d\d-\d\d|(?:[上中下]午|晚上)?\d{1,2}:\d\d/g;
/** Where the work will be, or the interview was to be */
const ELSEWHERE =
  /(?:(?:工作|办公|上班|原|原面试)地[点址]|(?:手机|邮箱|邮编|传真):.*\n地址)[^\n。;,]*|[由从][^\s。;,]{4,30}?(?:改|换|变更|调整)[为到成至]/g;
/** "联系人:", "请带简历" and other words that no longer belong to the place */
const PLACE_END =
  /[\s,](?:[^\s,]{2,5}:|请|带|包[吃住食]|月薪|工资|待遇)|[(,]原|联系|找|进行|举行|参加|[了哈啦哦]+(?:,|$)/;
const BUILDINGS =
  '大厦|大楼|楼|广场|中心|园|学院|[大中小]学|学校|医院|酒店|馆|宫|校区|基地|城|谷|孵化器';
/** A remark within an address: "星河大厦(原远山大厦)A座12楼", but not "星河科技(近江大厦3楼)" */
const ASIDE = new RegExp(String.raw`(?<=${BUILDINGS}|[\d号弄座栋区])\([原近靠离][^(),\n]+\)`, 'g');
/** A street with a number, or a room in a building. */
const PLACES: readonly RegExp[] = [
  /\p{Script=Han}{2,20}[路街道巷弄][东西南北中一二三四]?段?\d+[号弄]/u,
  new RegExp(
    String.raw`\p{Script=Han}{2,20}(?:${BUILDINGS}|区).{0,20}(?:[\dA-Z一二三四五六七八九].{0,9}[层楼室厅号栋座F]|(?:\d{3,4}房?|[A-Z]区|[东南西北]门)$)`,
    'u',
  ),
];
/** "3", "A12", "第二", "东" and "D区", before "楼", "室" or "门" */
const WHICH = '[\\dA-Z一二三四五六七八九十负东南西北区第-]';
/** What follows an address behind a blank, a comma or a bracket. */
const PARTS: readonly RegExp[] = [
  ...PLACES,
  // "3楼会议室", "D区2栋"
  new RegExp(`^${WHICH}{0,5}(?:号?[楼层栋座幢室厅F]|单元)[^有可请近离是等见]{0,12}$`),
  // "2103会议室", "1号面试间", "2305房", "北门", "D区", but not "4人一室"
  new RegExp(
    String.raw`^${WHICH}{1,9}号?(?:(?!人)\p{Script=Han}{0,3}[室厅]|房间?|面试间|展位|区|门[进口]?)$`,
    'u',
  ),
  // "面试室5"
  /^\p{Script=Han}{1,4}[室厅间][\dA-Z]{1,4}$/u,
  // "A1203", "南校区"
  /^(?:[A-Z]{0,2}-?\d[\dA-Z-]{0,7}号?|号|\p{L}校区)$/u,
  new RegExp(String.raw`^\p{L}{2,12}(?:${BUILDINGS}|[部处科室厅店厂]|公司|前台|大堂)$`, 'u'),
];
/** What may stand before its street: "人民路小学(人民路18号)", "人民路小学(南校区),人民路18号" */
const NAME = new RegExp(
  String.raw`^(?:[\p{L}\d]{2,25}(?:${BUILDINGS}|[局院校])|(?:\p{L}校|[A-Z东南西北])区)$`,
  'u',
);
/** It is found without the company's address, as "总部大楼3楼" isn't: "无锡市软件园8栋", "第一中学" */
const COMPLETE =
  /[路街道巷弄].{0,4}\d+[号弄]|^\p{L}{2,4}[省市]|(?:[大中小]学|学[校院]|党校|医院|酒店)$/u;
/** "近地铁人民广场站3号口", "对面是人民医院" */
const BESIDE = /^[近离靠有请可走导搜从]|(?<!报)到(?![处台])|地铁|对面|旁边|是/;
/** What stands around an address in a sentence. */
const AROUND =
  /(?:[请您过以时,]|直接|^|前)来(?!福士|广营)|到达|抵达|来到|面谈|[仍还][是为]来?|[到至在。;!?]|[位定设]于|(?:^|,)[于去](?![洪都])|前往|来找|来面试|移步|这边|欢迎|现场|地址|地点|找|联系|参加|进行|举行|召开|面试(?![间室](?!在))|签到|报到|集合|抽签|导航|等[您你候]|一趟|吗|就行|就可以|即可/;

/** Elsewhere than near such words, an address may just be the sender's. */
const NEAR = /时间|\d:\d\d|地址|地点|现场|考场|导航|[到至找试]/;

const findOthers = wordFinder({
  elsewhere: `
    线上 在线 视频 会议 链接 点击 https http 牛客 电话 微信 飞书 钉钉 zoom teams
    待定 哪里 哪儿 另行 通知 不变 同上 稍后`,
  nothing: '会议室 会议中心 会议厅 视频中心',
});

/** Where somebody is to come to: a place behind "地点：" and the like, or an address. */
export function placeIn(text: string): string | undefined {
  return movedPlaceIn(text) ?? statedPlaceIn(text);
}

/** Where an interview is now that was to be elsewhere. */
export function movedPlaceIn(text: string): string | undefined {
  return [...text.matchAll(MOVED)]
    .map(([, words = '']) => labelledPlace(words))
    .findLast((place) => isSite(place) && !AROUND.test(place));
}

function statedPlaceIn(text: string): string | undefined {
  const letter = text
    .replace(ELSEWHERE, '')
    .replace(HEADING, (lines, heading, below) =>
      isSite(below) && !AROUND.test(below) ? `${heading}:${below}` : lines,
    );
  const labelled = [...letter.matchAll(LABEL)]
    .map(([label, words = '']) => ({ label, place: labelledPlace(words) }))
    .filter(({ place }) => place.length > 1 && findOthers(place).length === 0);
  // The company may have another address.
  const surest = labelled.find(
    ({ label, place }) => label.startsWith('面试') && isSite(place) && COMPLETE.test(place),
  );
  return (surest ?? labelled[0])?.place ?? addressIn(letter);
}

function labelledPlace(words: string): string {
  const [own = ''] = words.replace(WHEN, ' ').replace(ASIDE, ',').split(PLACE_END);
  return placeAmong(own.split(/\(地址:|[(),:*]/));
}

function addressIn(text: string): string | undefined {
  const sentences = text.split(/[。!?\n]+/);
  const near = sentences.filter((_, at) =>
    NEAR.test(sentences.slice(Math.max(0, at - 1), at + 2).join()),
  );
  return near
    .flatMap((sentence) => sentence.replace(WHEN, ',').replace(ASIDE, ',').split(AROUND))
    .map((words) => placeAmong(words.split(/[(),:\s]/)))
    .find(looksLikePlace);
}

/** "公司(科苑路15号,星河大厦3楼)" */
function placeAmong(words: readonly string[]): string {
  const parts = words.map((part) => part.trim()).filter(Boolean);
  const street = Math.max(0, parts.findIndex(looksLikePlace));
  const start = parts.slice(0, street).findLastIndex((part) => !isName(part)) + 1;
  const [first = '', ...others] = parts.slice(start);
  const end = others.findIndex((part, at) => start + at >= street && !isPart(part));
  return [withoutRest(first), ...others.slice(0, end < 0 ? undefined : end)].join();
}

/** "建设路33号 包吃住", "建设路33号 33 Jianshe Road" */
function withoutRest(words: string): string {
  const parts = words.replace(/ \d+ [A-Z][a-z].*/, '').split(' ');
  const last = parts.findLastIndex((part, at) => at === 0 || isPart(part));
  const place = parts.slice(0, last + 1).join(' ');
  return looksLikePlace(place) ? place : words;
}

/** "面试地点：建设路33号" tells how the interview is held, and "面试地点：杭州" doesn't. */
export function isVenue(place: string, text: string): boolean {
  const [street = ''] = place.split(',');
  const labels = text.split(street).map((before) => /面试地[点址][^*\n]*\n?$/.exec(before)?.[0]);
  return (
    (isPart(street) || /\d/.test(street)) &&
    labels.some((label) => label && findOthers(label).length === 0)
  );
}

const looksLikePlace = (text: string) => PLACES.some((place) => place.test(text));
const isName = (text: string) => !BESIDE.test(text) && NAME.test(text);
const isSite = (text: string) => looksLikePlace(text) || isName(text);
const isPart = (text: string) => !BESIDE.test(text) && PARTS.some((part) => part.test(text));
