import { companyKey } from '../company-key';
import { LINK } from './meeting';
import { wordFinder } from './words';

const ADDRESS = /(?:地址|地点)\s*:\s*([^\r\n。;]{2,200})/;
/** They stand for the program, not for its maker. */
const PROGRAM = /(?:腾讯|飞书|钉钉)(?:视频)?会议/g;
/** So do these, unless they are named as the sender. */
const TOOL =
  /(?:腾讯(?:在线)?(?:文档|问卷|地图)|百度(?:地图|网盘|搜索?|一下)|高德地图|microsoft teams|google (?:meet|maps|calendar|docs|forms))(?!团队|事业|招聘|的)/gi;
const MEETING_WORD = /飞书|钉钉|zoom|teams|lark|会议/gi;

/** In fewer characters, or in Latin letters, it is usually a person. */
const NAME = String.raw`([^\s,。:;!、【】—a-z]{4,40}?)`;
const OFFICE =
  '(?:校园)?招聘(?:团队|组)?|HR(?:\\s*团队)?|人才招[聘募]组?|(?:人力资源|人力|人事|人资)(?:行政)?[部处科]?';

const LABELLED = /(?:^|[\s,。;!])(?:公司|企业|单位)(?:名称)?\s*:\s*([^,。;\r\n]{2,40})/;
/** The ways in which invitations name their sender. */
const PHRASINGS: readonly RegExp[] = [
  // A text message is signed at its front. In a letter of several lines such brackets hold anything.
  /^\s*【([^【】\r\n]{2,30})】.*\s*$/,
  // "远山数据 HR 小王", on a line of its own
  new RegExp(String.raw`^(?:.*—)?\s*${NAME}\s*(?:${OFFICE})(?:\s+[^\s,。:;!]{1,5})?\s*$`, 'im'),
  new RegExp(String.raw`(?:这里|我们?)是\s*${NAME}的?\s*(?:${OFFICE})`, 'i'),
  // "感谢您投递产品运营的岗位" names the job.
  new RegExp(String.raw`感谢[您你]?(?:投递|关注|应聘)\s*${NAME}的[^岗职]`, 'i'),
  new RegExp(String.raw`感谢[您你]?对\s*${NAME}的(?:关注|支持|信任)`, 'i'),
  new RegExp(
    String.raw`(?:[您你]好[,!]?|^|】)\s*${NAME}\s*(?:${OFFICE})?\s*(?:诚挚)?(?:邀请|诚邀)[您你]`,
    'im',
  ),
];

/** Words of a sentence, and what letters call themselves, their jobs and their people. */
const findOtherWords = wordFinder({
  other: `
    我 您 你 请 是 在 有 经过 欢迎 高兴 来自 代表 重要
    通知 提醒 提示 更正 日程 安排 试 聘 校招 春招 秋招 一面 二面 三面 终面
    岗 工程师 经理 老师 负责人 部门 总部 办公室 人力资源 本公司 贵公司`,
  nothing: '有限',
});
const PART_OF_SENTENCE = /^公司|(?:现|现任|的|[^置]地)$/;

/** Who sent a text: one of the user's own companies as they write it, else as the wording tells. */
export function companyFromInviteText(text: string, known: readonly string[]): string | undefined {
  // From each of a thousand empty lines the phrasings would look through all others.
  const lines = text.replace(/\n\s+/g, '\n');
  const letter = [LINK, ADDRESS, PROGRAM].reduce((rest, one) => rest.replace(one, ' '), lines);
  const mentioned = ownCompany(letter.replace(TOOL, ' ').replace(MEETING_WORD, ' '), known);
  const phrases = (LABELLED.test(letter) ? [LABELLED] : PHRASINGS).map((pattern) =>
    (pattern.exec(letter)?.[1] ?? '').trim(),
  );
  const own = phrases.map((phrase) => ownCompany(phrase, known)).find(Boolean);
  const [sender, ...others] = phrases.filter(isName);
  if (own || !sender) return own ?? mentioned;
  // A job site may have sent the letter, and one of the user's companies be a former employer.
  return mentioned || others.some((other) => !isSameCompany(other, sender)) ? undefined : sender;
}

function isName(phrase: string): boolean {
  const isOther = findOtherWords(phrase).length > 0 || PART_OF_SENTENCE.test(phrase);
  return phrase.length >= 2 && phrase.search(MEETING_WORD) < 0 && !isOther;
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
