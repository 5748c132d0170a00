import { t } from '#shared/text/i18n';
import { SCHEDULE_LIMITS } from '../round';
import type { InviteFields } from './fields';
import { chineseNumeralValue } from './numerals';

const TEST = '笔试';
const ROUNDS: readonly (readonly [words: RegExp, label: string, roundNo?: number])[] = [
  [/hr\s*面(?!试官)|人力面/gi, 'HR 面'],
  [/终面|终轮/g, '终面'],
  [/交叉面/g, '交叉面'],
  [/群面|无领导小组/g, '群面'],
  // "网点主管面试" names the job.
  [/(?:主管|总监)面(?!试)|leader\s*面/gi, '主管面'],
  [/笔试|在线测评|机试/g, TEST],
  // "周一面试" names a day, and "最后一面" no first round.
  [/(?<![周期拜十见另后])一面|初面|初试|第一轮/g, '一面', 1],
  [/(?<![周期拜十])二面|复面|复试|第二轮/g, '二面', 2],
  [/(?<![周期拜十])三面|第三轮/g, '三面', 3],
  [/(?<![周期拜十])四面|第四轮/g, '四面', 4],
  [/(?<![周期拜十])五面|第五轮/g, '五面', 5],
];

const NTH_ROUND = /第\s*([一二三四五六七八九十\d]{1,2})\s*轮/g;

/** "恭喜您通过一面", "您9月3日参加的一面", "通过者参加终面"; but not "通过腾讯会议参加一面" or "请完成笔试". */
const PASSED_OR_LATER_BEFORE =
  /未能|通过[后者]|(?:(?<!将)通过|(?<!请.*)完成)(?!.*(?:参加|进入|进行|邀|约|请|安排))|感谢(?!.*(?:邀|约|请|安排))|(?<!将)参加[了的]/;
/** "一面已通过", "HR面待安排"; but not "一面将通过腾讯会议进行". */
const PASSED_OR_LATER_BEHIND =
  /通过(?:[后者了]|[\s)]*$)|已过|过了|顺利(?!进行)|结束|已完成|表现|反馈|评审|结果|待[定安通]/;
const CLAUSE_END = /[,。;!?\n]|(?<!\d):|:(?!\d)/;

/** The round that a text invites to. Where that could be several, there is none. */
export function roundFromInviteText(text: string): InviteFields {
  const [round, ...others] = ROUNDS.filter(([words]) => invitedTo(words, text));
  // An interview may begin with a test.
  const isPartOfInterview = round?.[1] === TEST && invitedTo(/面试/g, text);
  if (others.length > 0 || isPartOfInterview) return {};
  if (round) return { roundLabel: round[1], roundNo: round[2] };
  const n = chineseNumeralValue(invitedTo(NTH_ROUND, text)?.[1] ?? '');
  if (!n || n > SCHEDULE_LIMITS.maxRoundsPerJob) return {};
  return { roundLabel: t('schedule.round.nth', { n }), roundNo: n };
}

/** Where these words name something that is to come now, and neither what is over nor what may follow. */
export function invitedTo(words: RegExp, text: string): RegExpExecArray | undefined {
  return [...text.matchAll(words)].find(({ 0: name, index }) => {
    const before = text.slice(0, index).split(CLAUSE_END).at(-1) ?? '';
    const behind = text.slice(index + name.length).split(CLAUSE_END)[0] ?? '';
    return !PASSED_OR_LATER_BEFORE.test(before) && !PASSED_OR_LATER_BEHIND.test(behind);
  });
}
