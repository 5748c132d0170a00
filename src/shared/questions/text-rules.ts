import { behindCallTalk, isCallTalk } from './call-talk';
import { BLANK_MARK, chineseRules } from './chinese-rules';
import { englishRules, withoutLeadIns } from './english-rules';
import { hasQuestionEnd, type LanguageRules, oneOf, type QuestionScore } from './language-rules';
import { bareText, plain } from './text-measures';

/** What one recognised utterance is, as far as its words tell, in Chinese or in English. */

export { isCorrection } from './chinese-rules';
export { bareText, echoSimilarity, normalizeQuestion, textDistance } from './text-measures';

/** An acknowledgement that takes longer is the beginning of something else. */
const BACKCHANNEL_MAX_SPAN_MS = 1300;

const HAN = /\p{Script=Han}/u;
const FINAL_MARKS = /(?<![。！!.])[。！!.]+$/;
const CLAUSE_END = /(?<=[，,。.？?！!；;])/;

const CHINESE_LEAD_IN = new RegExp(
  `^\\s*(?:(?:ok(?:ay)?[\\s,，.。]*)?${oneOf(
    '(?:第.|下一?|最后一)[个道]?问?题是?',
    '那[个么]?|好[的吧嘞]?|对的?|[嗯呃啊哦行来先再]|请问?|明白|了解',
    '所以说?|但是|就是|然后|接下来|首先|最后|另外|还有|现在',
  )}[\\s,，.。]*)+`,
  'i',
);

/**
 * Behind a Chinese clause: "我们在三楼，which is the top floor" explains, and "等一下，Emma，do you need a
 * list" is said to a colleague.
 */
const ASIDE = /^(?:which (?:is(?! better)|was|means)|\w+[,，] ?(?:do|did|would) you)\b/i;

/**
 * What stands before an English question in the same clause, like "这个项目what was the hardest part", and not
 * before a quoted one, like "客户常问how much is it". A request follows only on the end of a clause: "我们换英文吧
 * tell me about yourself".
 */
const BEFORE_QUESTION = /(?<![说问叫是写讲唱回答](?:一?[你我他]们?)?|清楚|知道|有一?[个本])$/;
const BEFORE_REQUEST = /(?:[吧哈啊呢了下文语题始续]|[文语]的|来一?个)$/;
/** Behind its Chinese subject: "我们的团队 is very international", but not "这个项目 is it still running". */
const PREDICATE = /^\s*(?:is|are|was|were|has) (?!(?:it|you|he|she|we|they|there|this|that)\b)/i;
const CHANGEOVER = /(?<=\p{Script=Han})(?=[^\p{Script=Han}a-z]*[a-z][^\p{Script=Han}]*$)/iu;

function atChangeover(clause: string): string[] {
  const [chinese = '', english] = clause.split(CHANGEOVER);
  if (english === undefined || PREDICATE.test(english)) return [clause];
  const [cue] = englishRules.score(english.trim()).reasons;
  const asks = cue === 'imperative' ? BEFORE_REQUEST : BEFORE_QUESTION;
  return cue && asks.test(chinese) ? [chinese, english] : [clause];
}

/** Every other text follows the Chinese rules: mixed ones, and those without letters. */
function isEnglishText(text: string): boolean {
  return !HAN.test(text) && /[A-Za-z]/.test(text);
}

/**
 * "OK，那what was your role" is asked in English: many who speak both languages change over behind a
 * word. Behind a whole clause only a question counts, since "你怎么看，take your time" asks in Chinese. A
 * single term stands in a Chinese question, too: "那Redis？"
 */
function inOneLanguage(spoken: string): string {
  const text = plain(spoken);
  const clauses = text
    .split(CLAUSE_END)
    .flatMap(atChangeover)
    .map((clause) => clause.replace(CHINESE_LEAD_IN, ''));
  const lastChinese = clauses.findLastIndex((clause) => HAN.test(clause));
  const ending = plain(clauses.slice(lastChinese + 1).join(''));
  if (!isEnglishText(ending) || englishRules.length(ending) <= 2) return text;
  const asks = englishRules.score(ending).level === 'STRONG' && !ASIDE.test(withoutLeadIns(ending));
  return lastChinese < 0 || asks ? ending : text;
}

function rulesOf(text: string): LanguageRules {
  return isEnglishText(text) ? englishRules : chineseRules;
}

/** A size that is comparable between the two languages. */
export function mergeLength(text: string): number {
  return rulesOf(text).length(text);
}

export function questionScore(text: string): QuestionScore {
  const said = inOneLanguage(text);
  const rules = rulesOf(said);
  if (!bareText(said) || rules.isFiller(said) || isCallTalk(text))
    return { level: 'NONE', reasons: ['filler'] };
  const score = rules.score(said);
  const isSure = score.level !== 'STRONG' || asksBesideCall(text, score);
  return isSure ? score : { ...score, level: 'WEAK' };
}

/** Whether a question stands, though it holds words about the call. */
function asksBesideCall(text: string, { reasons }: QuestionScore): boolean {
  const behind = behindCallTalk(text);
  if (behind === undefined || questionScore(behind).level === 'STRONG') return true;
  // "说一下你的离职原因，声音大一点", but not "声音太小了，麻烦你再讲一遍"
  if (reasons.includes('imperative') && !/再|again/i.test(text)) return true;
  // "你有驾照吗，能听到吧"
  const clauses = text.replace(BLANK_MARK, '，').split(CLAUSE_END);
  const asked = clauses.slice(0, 1 + clauses.findLastIndex((clause) => !isCallTalk(clause)));
  return asked.length < clauses.length && questionScore(asked.join('')).level === 'STRONG';
}

/** Whether the utterance is finished: it has its final mark, and not after a word like "and". */
export function isComplete(text: string): boolean {
  if (hasQuestionEnd(text)) return true;
  const trimmed = text.trim();
  const body = trimmed.replace(FINAL_MARKS, '');
  return body !== trimmed && !rulesOf(inOneLanguage(body)).endsOnConnector(body);
}

/** Whether an utterance of this length only shows that the speaker is listening. */
export function isBackchannel(text: string, durationMs: number): boolean {
  if (durationMs >= BACKCHANNEL_MAX_SPAN_MS) return false;
  return chineseRules.isFiller(text) || rulesOf(text).isFiller(text);
}

/** Whether `text` goes on with what was said before it. */
export function continuesQuestion(previous: string, text: string): boolean {
  return !isComplete(previous) || rulesOf(text).continues(plain(text));
}

/** Whether `text` adds to the question, restates it or corrects it. */
export function isSupplement(text: string, question: string): boolean {
  return rulesOf(text).supplements(plain(text), plain(question));
}

/** Whether every candidate is asked this, at the beginning or at the end, whatever was said before. */
export function isForEverybody(text: string): boolean {
  const said = inOneLanguage(text);
  return rulesOf(said).isForEverybody(said);
}

/**
 * Whether the candidate is asked to talk about a subject, rather than asked a direct question. So
 * counts a mere "为什么" without a question mark, since either often goes on after a breath.
 */
export function isOpenRequest(text: string): boolean {
  const said = inOneLanguage(text);
  return rulesOf(said).isOpenRequest(said);
}
