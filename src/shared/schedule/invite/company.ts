import { companyKey } from '../company-key';

const COMPANY_WORD = /公司|集团|科技|网络|银行|证券|研究院|实验室|工作室|有限|inc|ltd|corp|group/i;
const MEETING_WORD = /飞书|钉钉|zoom|teams|会议/i;

/** The ways in which invitations name their sender, the surest first. */
const PHRASINGS: readonly { pattern: RegExp; shortest?: number }[] = [
  { pattern: /【([^【】\r\n]{2,30})】/ },
  {
    pattern: /([^\s,。:;!、]{2,40}?)\s*(?:招聘团队|校园招聘|招聘组|人力资源部|HR\s*团队|人才招聘)/i,
  },
  {
    pattern:
      /(?:感谢您?(?:投递|关注|应聘)|欢迎您?(?:应聘|加入))\s*([^\s,。:;!、的]{2,40}?)\s*[的,。]/,
  },
  { pattern: /([^\s,。:;!、]{2,40}?)\s*(?:HR|招聘)\s*(?:诚挚)?邀请[您你]/i },
  // What stands here in a few characters is usually a person, or "我们".
  { pattern: /([^\s,。:;!、]{2,40}?)\s*(?:诚挚)?邀请[您你](?:参加|参与|进行)/, shortest: 4 },
];

/** One of the user's own companies, as they write it, before any that the wording suggests. */
export function companyFromInviteText(text: string, known: readonly string[]): string | undefined {
  const whole = companyKey(text);
  const [own] = known
    .map((name) => ({ name, key: companyKey(name) }))
    .filter(({ key }) => key.length >= 2 && whole.includes(key))
    .sort((a, b) => b.key.length - a.key.length);
  if (own) return own.name;

  for (const { pattern, shortest = 2 } of PHRASINGS) {
    const phrase = cleanCompanyCandidate(pattern.exec(text)?.[1] ?? '');
    if (!phrase) continue;
    if (COMPANY_WORD.test(phrase)) return phrase;
    if (phrase.length >= shortest && !MEETING_WORD.test(phrase)) return phrase;
  }
  return undefined;
}

function cleanCompanyCandidate(written: string): string | undefined {
  const phrase = written
    .replace(/^[\s「『“【["]+|[\s」』”】\]"]+$/g, '')
    .replace(/^(?:您好|你好|尊敬的[^,]*,)/, '')
    .trim();
  return phrase.length >= 2 && !/https?:|\d{5}/.test(phrase) ? phrase : undefined;
}
