import { t } from '#shared/text/i18n';
import { HOME_TIME_ZONE, isValidTimeZone } from '#shared/time/zones';
import { SCHEDULE_LIMITS } from '../round';
import { companyFromInviteText } from './company';
import { type InviteFields, usableFields } from './fields';
import { modeFromInviteText, parseMeetingInfo } from './meeting';
import { chineseNumeralValue } from './numerals';
import { extractInviteWhen } from './when';
import { zoneFromInviteText } from './zone';

/** The order decides, since an invitation often recalls the earlier round: "一面已通过，邀请您终面". */
const ROUND_RULES: readonly (readonly [words: RegExp, label: string, roundNo?: number])[] = [
  [/hr\s*面|人力面/i, 'HR 面'],
  [/终面|终轮/, '终面'],
  [/交叉面/, '交叉面'],
  [/群面|无领导小组/, '群面'],
  [/主管面|总监面|leader\s*面/i, '主管面'],
  [/笔试|在线测评|机试/, '笔试'],
  [/(?<![一二三四五六七八九十\d])一面|初面|第一轮面试/, '一面', 1],
  [/二面|复面|第二轮面试/, '二面', 2],
  [/三面|第三轮面试/, '三面', 3],
  [/四面|第四轮面试/, '四面', 4],
  [/五面|第五轮面试/, '五面', 5],
];

const NTH_ROUND = /第\s*([一二三四五六七八九十\d]{1,2})\s*轮/;

interface InviteContext {
  nowMs: number;
  /** For times that the text gives without a zone. */
  timeZone: string;
  /** The companies of the jobs that the user has saved. */
  companies: readonly string[];
}

/** Reads an invitation by fixed rules, on this computer. What it can't read is just not found. */
export function parseInviteText(invitation: string, context: InviteContext): InviteFields {
  const text = invitation.slice(0, SCHEDULE_LIMITS.inviteTextMaxChars).normalize('NFKC');
  const meeting = parseMeetingInfo(text);
  const namedZone = zoneFromInviteText(text);
  const zone = namedZone ?? (isValidTimeZone(context.timeZone) ? context.timeZone : HOME_TIME_ZONE);
  const when = extractInviteWhen(text, context.nowMs, zone);
  return usableFields({
    ...meeting,
    ...when,
    timeZone: when.startAt ? zone : namedZone,
    ...roundFromInviteText(text),
    ...modeFromInviteText(text, meeting.platform),
    company: companyFromInviteText(text, context.companies),
  });
}

function roundFromInviteText(text: string): InviteFields {
  const rule = ROUND_RULES.find(([words]) => words.test(text));
  if (rule) return { roundLabel: rule[1], roundNo: rule[2] };
  const n = chineseNumeralValue(NTH_ROUND.exec(text)?.[1] ?? '');
  if (!n || n > SCHEDULE_LIMITS.maxRoundsPerJob) return {};
  return { roundLabel: t('schedule.round.nth', { n }), roundNo: n };
}
