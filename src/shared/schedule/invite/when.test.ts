import { expect, test } from 'vitest';
import { zonedParts } from '#shared/time/zones';
import { parseInviteText } from './parse';

const timeZone = 'Asia/Shanghai';

/** "10-22 14:00", or nothing. Today is Monday, 19 October, ten in the morning. */
function startIn(text: string): string | undefined {
  const nowMs = Date.parse('2026-10-19T10:00+08:00');
  const { startAt } = parseInviteText(text, { nowMs, timeZone, companies: [] });
  if (!startAt) return undefined;
  const { month, day, hour, minute } = zonedParts(Date.parse(startAt), timeZone);
  return `${month}-${day} ${hour}:${String(minute).padStart(2, '0')}`;
}

test.each([
  // Letters name other days too: their own, the application's, that by which to answer.
  ['面试时间：10月22日 10:00。\n星河科技招聘团队\n2026年10月19日', '10-22 10:00'],
  ['日期：2026-10-18 17:42\n面试时间：2026-10-22 14:00', '10-22 14:00'],
  ['在 2026年10月18日 17:42，王HR 写道：\n> 约您周三下午3点视频面试', '10-21 15:00'],
  ['您于10月8日投递的简历已通过，邀请您于10月22日 14:00参加一面', '10-22 14:00'],
  ['请于10月22日14:00参加您应聘岗位的面试', '10-22 14:00'],
  ['感谢您今天参加一面。二面安排在周四下午2点', '10-22 14:00'],
  ['请于10月20日18:00前回复。面试时间：10月22日14:00', '10-22 14:00'],
  ['10月22日14:00前往我司面试', '10-22 14:00'],
  ['您在10月20日 21:05前可投递', undefined],
  ['链接有效期至2026-10-25 23:59，请预约面试时间', undefined],
  ['测评链接10月22日23:59失效', undefined],
  ['星河科技校招宣讲会\n时间：10月22日 18:30', undefined],
  ['我们将于10月23日下午6点邮件通知面试结果', undefined],
  ['请您14:00参加面试，日期稍后通知。\n人事部\n2026年10月19日', undefined],
  ['面试时间待定，请留意通知。\n人事部 2026年10月19日 17:30', undefined],
  // Other events stand beside the interview; a test counts where there is nothing else.
  ['笔试时间：10月20日 19:00\n面试时间：10月22日 14:00', '10-22 14:00'],
  ['笔试：10月21日晚7点；面试时间另行通知', '10-21 19:00'],
  ['10月22日13:30签到，14:00开始面试', '10-22 14:00'],
  ['面试时间：10月22日10:00。咨询请于工作日9:00-18:00致电', '10-22 10:00'],
  // A letter's "tomorrow" counts from its own day.
  ['发送时间：2026年10月18日 17:42\n明天下午2点面试', '10-19 14:00'],
  ['请于明天下午2点参加面试。\n人事部\n2026年10月18日', '10-19 14:00'],
  ['王芳 10月19日\n明天下午2点面试可以吗', '10-20 14:00'],
  ['我们10月18日聊过，明天下午2点再面一次', '10-20 14:00'],
  ['2026-10-18 17:42 王芳：明天下午2点面试可以吗', '10-19 14:00'],
  // What was answered stands below the answer.
  [
    '好的，明天下午3点见。\n-- 原始邮件 --\n发送时间: 2026年10月18日 17:42\n明天下午2点可以吗',
    '10-20 15:00',
  ],
  [
    'See you tomorrow at 3pm.\n\nOn Sun, Oct 18, 2026 at 5:42 PM Fang\nwrote:\n> Thursday, 2pm?',
    '10-20 15:00',
  ],
  // A label says most clearly what a time is for.
  ['面试日期：10月22日\n面试时间：15:00\n通过者于10月23日14:00参加终面', '10-22 15:00'],
  ['10月22日14:00见。通过者将于10月30日14:00参加终面', '10-22 14:00'],
  ['考试时间：10月22日14:00-16:00，13:30开放登录', '10-22 14:00'],
  ['时间：10月22日 14:00（请提前15分钟签到）', '10-22 14:00'],
  // A new time replaces the old one; what is called off has none.
  ['面试由10月20日14:00改到10月22日15:00', '10-22 15:00'],
  ['由10月20日改到10月22日，时间仍为14:00', '10-22 14:00'],
  ['面试时间从 10/22 14:00 更新为 10/23 10:30', '10-23 10:30'],
  ['周三14:00不方便，能否改到周四？', undefined],
  ['10月21日14:00我这边冲突了，改成22日同一时间吧', undefined],
  ['10月22日14:00面试如有冲突请告知', '10-22 14:00'],
  ['原定明天10:00的面试改到下午2点', '10-20 14:00'],
  ['10月22日14:00的面试改为线上进行', '10-22 14:00'],
  ['10月22日14:00面试，如不方便可改到10月23日10:00', '10-22 14:00'],
  ['原定10月22日14:00的面试取消', undefined],
  ['抱歉，由于岗位已招满，您10月22日14:00的面试将不再进行', undefined],
  ['很遗憾，您10月22日14:00的面试不用来了', undefined],
  ['周三14:00的面试改到周四，具体时间再定', undefined],
  ['周三14:00的面试改到下周', undefined],
  ['明天2点的面试换个时间吧', undefined],
  ['明天下午2点的面试晚半小时开始', undefined],
  ['上次约的10月22日14:00，提前一天', undefined],
  ['10月22日14:00面试，可提前半小时入会', '10-22 14:00'],
  ['明天下午2点的面试往后推半小时', undefined],
  ['周五10点改11点可以不', '10-23 11:00'],
  ['面试时间：10月22日14:00。如需取消请提前告知', '10-22 14:00'],
  // A chat goes to and fro.
  ['明天10点可以吗？\n明天不行，后天可以', undefined],
  ['明天2点可以吗？明天不行的话请告诉我', '10-20 14:00'],
  ['明天2点可以吗？\n3点可以吗', undefined],
  ['周三下午3点可以吗\n能晚一点吗\n那4点半', '10-21 16:30'],
  ['昨天 下午6:20\n明天上午11点可以吗', '10-19 11:00'],
  ['星期五 18:20\n下周二上午10点可以吗', undefined],
  // Where several times could be meant, none is taken.
  ['10月22日14:00或10月23日10:00，您看哪个方便？', undefined],
  ['面试时间：10月22日14:00，10月23日10:00', undefined],
  ['周三或周四下午2点都行', undefined],
  ['10月22日 15:00或16:00', undefined],
  ['1）10月22日 14:00 2）10月23日 10:00 均为线上面试', undefined],
  ['明天上午10:30，或者下午3点面试', undefined],
  ['明天 9:00-21:30 任选', undefined],
  ['周一至周五 9:00-18:00', undefined],
  ['10月20日9:00至10月22日18:00 面试', undefined],
  ['10月22日-23日面试，每天9:00开始', undefined],
  ['10月20-22日哪天下午2点方便？', undefined],
  ['每周三14:00面试', undefined],
  // A day that contradicts itself is none.
  ['10月22日（周四）14:00', '10-22 14:00'],
  ['10月22日（周五）14:00', undefined],
  ['明天（10月22日）14:00', undefined],
  ['下周四（10月22日）14:00', '10-22 14:00'],
  // Day and time may stand apart.
  ['面试日期：10月22日\n面试时间：下午2:00', '10-22 14:00'],
  ['明天有空吗？下午2点视频面试可以吗？', '10-20 14:00'],
  ['10月22日面试，请早一点到，14:00开始', '10-22 14:00'],
  ['10月22日面试，请注意以下2点：带简历、身份证', undefined],
  ['下午3点（周四）', '10-22 15:00'],
  // Ways to write a day.
  ['下个周三 14:00', '10-28 14:00'],
  ['下周安排面试，周三14:00', undefined],
  ['周二十点', '10-20 10:00'],
  ['22号下午2点可以吗', '10-22 14:00'],
  ['下个月22号下午2点', '11-22 14:00'],
  ['人民路22号 14:00面试', undefined],
  ['10.22（周四）15:00', '10-22 15:00'],
  ['Thursday, Oct 22 · 2:00 – 3:00 PM', '10-22 14:00'],
  ['Interview on 11/10/2026 at 2 PM', undefined],
  // Ways to write a time.
  ['10月22日晚7点', '10-22 19:00'],
  ['10月22日 2:00 PM', '10-22 14:00'],
  ['明天下午2-4点', '10-20 14:00'],
  ['明天3点面试', '10-20 15:00'],
  ['明天7点面试', undefined],
  ['明天2:00面试', undefined],
  ['2026-10-22 06:05', '10-22 6:05'],
  ['10月22日 00:10 面试', '10-22 0:10'],
  ['10月22日凌晨2点', '10-22 2:00'],
  ['Oct 22, 12:30 AM', '10-22 0:30'],
  ['10月22日零点', undefined],
  ['10/22 2PM', '10-22 14:00'],
  ['周四上午12点', undefined],
  ['周四10点二楼见', '10-22 10:00'],
  // Times of a place that can't be told.
  ['10月22日 14:00 (GMT+05:30)', undefined],
  ['10月22日 14:00（美东时间）', undefined],
  ['Oct 22, 2026 10:00 AM Pacific Time (US and Canada)', undefined],
  ['Time: Oct 22, 2026 10:00 AM London', undefined],
  ['尽快安排，随时可以面试', undefined],
])('"%s" begins at %s', (text, start) => {
  expect(startIn(text)).toBe(start);
});

test('a date without a year can lie in the one before', () => {
  const nowMs = Date.parse('2027-01-02T10:00+08:00');
  const { startAt } = parseInviteText('面试时间：12月28日 10:00', {
    nowMs,
    timeZone,
    companies: [],
  });
  expect(startAt).toBe('2026-12-28T02:00:00.000Z');
});
