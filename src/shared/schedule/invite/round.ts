import { t } from '#shared/text/i18n';
import { SCHEDULE_LIMITS } from '../round';
import type { InviteFields } from './fields';
import { chineseNumeralValue } from './numerals';
import { wordFinder } from './words';

const findRounds = wordFinder({
  'HR 面': 'HR面 HR_面 人力面 人事面',
  终面: '终面 终轮 最终面试 final_interview final_round',
  交叉面: '交叉面',
  群面: '群面 无领导小组 小组面试 小组讨论',
  主管面: '主管面 总监面 leader面 leader_面',
  笔试: '笔试 在线测评 机试',
  一面: '一面 初面 初试 first_round first_interview',
  二面: '二面 复面 复试 second_round second_interview',
  三面: '三面 third_round third_interview',
  四面: '四面',
  五面: '五面',
  // They have no label of their own, but leave a doubt beside another.
  other: '技术面 业务面 部门面 首轮',
  // "网点主管面试" names the job, and "统一面试" no first round.
  nothing: `
    主管面试 总监面试 HR面试官 最后一面 另一面 一面试
    二面试间 三面试间 四面试间 五面试间 二面试室 三面试室 四面试室 五面试室`,
});
const NUMBERED = ['一面', '二面', '三面', '四面', '五面'];
/** "二面(主管面)" is the second round, and the brackets say who holds it. */
const HOLDER =
  /(?<=(?:(?<!最后|另)[一二三四五初复终]面|[初复]试|终轮|第 ?.{1,2} ?轮)(?:面试)? ?\([^()\n]{0,20})(?:HR ?|人[力事]|主管|总监|leader ?|交叉|技术|业务|部门)面/gi;
const NTH_ROUND = /第\s*([一二三四五六七八九十\d]{1,2})\s*轮/g;

/** The round that a letter invites to. Where that could be several, there is none. */
export function roundFromInviteText(text: string): InviteFields {
  const named = findRounds(text.replace(HOLDER, '')).map(({ meaning }) => meaning as string);
  const counted = [...text.matchAll(NTH_ROUND)].map(([, n = '']) => chineseNumeralValue(n) ?? 0);
  const labels = new Set([...named, ...counted.map(labelOf)]);
  // "第二轮技术面试"
  if (NUMBERED.some((label) => labels.has(label))) labels.delete('other');
  const [label = 'other'] = labels;
  // An interview may begin with a test.
  const isPartOfInterview = label === '笔试' && text.includes('面试');
  if (labels.size > 1 || label === 'other' || isPartOfInterview) return {};
  return { roundLabel: label, roundNo: NUMBERED.indexOf(label) + 1 || counted[0] };
}

function labelOf(n: number): string {
  if (n < 1 || n > SCHEDULE_LIMITS.maxRoundsPerJob) return 'other';
  return NUMBERED[n - 1] ?? t('schedule.round.nth', { n });
}
