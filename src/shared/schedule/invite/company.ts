import { companyKey } from '../company-key';
import { ADDRESS, LINK } from './meeting';

/** They stand for the program, not for its maker. */
const MEETING_PROGRAM = /(?:腾讯|飞书|钉钉)(?:视频)?会议/g;
const MEETING_WORD = /飞书|钉钉|zoom|teams|lark|会议/gi;

const NAME = String.raw`([^\s,。:;!、【】—]{2,40}?)`;

const LABELLED = /(?<![^\s,。;!])(?:公司|企业|单位)(?:名称)?\s*:\s*([^,。;\r\n]{2,40})/;
/** The ways in which invitations name their sender, the surest first. */
const PHRASINGS: readonly RegExp[] = [
  // The signature of a text message; within a letter such brackets hold anything.
  /^\s*【([^【】\r\n]{2,30})】|【([^【】\r\n]{2,30})】\s*$/,
  new RegExp(String.raw`${NAME}\s*(?:招聘团队|校园招聘|招聘组|HR\s*团队|人才招聘)`, 'i'),
  new RegExp(String.raw`(?:^|—)\s*${NAME}\s*(?:人力资源|人事)[部处]\s*$`, 'm'),
  // "感谢您投递产品运营的岗位" names the job.
  new RegExp(
    String.raw`感谢[您你]?(?:(?:投递|关注|应聘)\s*${NAME}的(?!岗|职)|对\s*${NAME}的(?:关注|支持|信任))`,
  ),
  new RegExp(String.raw`${NAME}\s*(?:HR|招聘)\s*(?:诚挚)?邀请[您你]`, 'i'),
  // What stands here in a few characters, or in Latin letters, is usually a person.
  /(?:^|】)\s*([^\s,。:;!、【】—a-z]{4,40}?)\s*(?:诚挚)?邀请[您你](?:参加|参与|进行|于)/im,
];

/** "您好，这里是" and the like before a name. */
const INTRODUCTION = /^.*(?:[您你]好|尊敬的|我们?是|这里是|来自|代表|参加|加入|关注|公众号)/;
/** Words for a letter, a job, a person or a polite turn, which no company is called by. */
const NOT_A_COMPANY =
  /面试|请|邀约|通知|提醒|提示|重要|联系|20\d\d|[春秋]季|岗|职位|一职|工程师|经理|专员|总监|主管|助理|顾问|实习|简历|筛选|评估|招聘|校招|宣讲|直聘|猎聘|机会|同学|候选|先生|女士|小姐|老师|我们|我司|[本贵]公司|贵司|[您你]|高兴|荣幸|诚挚|特此|综合|人力资源|部门|HR|主题|[一二三四五终]面|笔试|https?|\d{5}/i;

/** Who sent a text: one of the user's own companies as they write it, else as the wording tells. */
export function companyFromInviteText(text: string, known: readonly string[]): string | undefined {
  const letter = [LINK, ADDRESS, MEETING_PROGRAM].reduce(
    (rest, one) => rest.replace(one, ' '),
    text,
  );
  const mentioned = ownCompany(letter.replace(MEETING_WORD, ' '), known);
  const phrases = (LABELLED.test(letter) ? [LABELLED] : PHRASINGS).map((pattern) =>
    (pattern.exec(letter)?.slice(1).find(Boolean) ?? '').replace(INTRODUCTION, '').trim(),
  );
  const own = phrases.map((phrase) => ownCompany(phrase, known)).find(Boolean);
  const [sender, ...others] = phrases.filter(isName);
  if (own || !sender) return own ?? mentioned;
  // A job site may have sent the letter, and one of the user's companies be a former employer.
  return mentioned || others.some((other) => !isSameCompany(other, sender)) ? undefined : sender;
}

function isName(phrase: string): boolean {
  return phrase.length >= 2 && phrase.search(MEETING_WORD) < 0 && !NOT_A_COMPANY.test(phrase);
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
