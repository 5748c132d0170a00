import { wordFinder } from './words';

/** Letters come here in the wording of `spelling.ts`: "I won't" is "we not", and "have to" is "must". */
const findChanges = wordFinder({
  change: `
    取消 作废 撤回 撤销 收回 暂停 暂缓 暂不 中止 终止 搁置 冻结 先不 不安排 不面了 算了 泡汤 作罢 告吹 忽略 缓一缓 先缓 先停 放一放 先等 停办
    不用…了 不必…了 无需…了 不需要…了 去不了 别来了 先别来 面试已关闭 面试关闭 面试已失效 面试失效 面试已过期 邀请已失效 邀请已过期 已拒绝 已放弃
    停止招 不招 招到人 已招满 已招到 岗位已关闭 岗位关闭 职位已关闭 职位关闭 计划有变 安排有变 时间有变
    不再…进行 不再…举行 不再…安排 不再招 不再考虑 不再继续 不再推进 不再需要 无法…进行 无法…举行 不能…进行 不能…举行
    改期 已申请改期 改天 改日 改约 改到 推迟 推到 延期 延后 顺延 往后 提前一天 晚…分钟 换时间 换个时间 需要调整 需调整
    重新…安排 重新定 重新约 再定 另定 另约 再约 面试…另行安排 时间另行安排 新的…另行通知 新时间…另行通知
    冲突了 我…冲突 因…冲突 由于…冲突 面试官…冲突 面试官…请假 面试官…不能参加 面试官…无法参加 被占 临时有事 临时有会 临时开会 临时出差
    有课 没空 来不了 不行 安排不了 排不上 赶不过来 赶不上 有误 不对 说错 看错 写错 搞错 遗憾
    unfortunately something_came_up canceled postponed called_off on_hold declined: been_withdrawn
    we_…must_cancel we_…to_cancel_it we_…must_reschedule can_we_reschedule be_rescheduled
    moved_up pushed_back brought_forward delayed_by it_will_be_held_at_a_later the_interview_will_be_held_at_a_later
    find_another pick_another_day we_find_a_new must_find_a_new arrange_a_new_time please…a_new_time with_a_new_time
    not_take_place not_take_place_on_20 not_make_it not_hold_it_that_day not_works_for_us
    not_possible not_possible_to_meet not_possible_to…interview
    not_available_that position…not_available be_no_interview not_need_to_come
    no_need_to_attend no_need_to_attend_on_20 no_need_to_attend_…interview disregard_this_invitation disregard_the_invitation`,
  // It counts only beside a time: "The interview on Thursday at 14:00 is off".
  denial: `
    we_…cancel canceling we_…reschedule reschedule_my we_…push must_cancel had_to_cancel must_reschedule
    move_our_interview move_your_interview move_the_interview at_a_later 分钟_later
    call_off hold_off is_off been_released has_expired withdrawn…invitation a_conflict
    we_…you_must_reschedule not_need_to_come_to_our not_possible_to
    don't_come_in already_taken no_need_…to_come please_ignore disregard disregard_the_invitation_ disregard_this_invitation_`,
  // It counts only where it is said of the time.
  inability: 'not not…after_all',
  apology: '抱歉 歉意 谅解 见谅 不好意思 对不起 sorry apologies',
  // "改期请提前一天告知" changes nothing yet.
  advice: `
    请 回复 可 可能会 可能导致 可能顺延 可能延期 点击 勿 不要 不得 不予 不接受 不支持
    仅限 酌情 机会 要提前 需提前 提前说 提前讲 提前告 提前通 提前联`,
  // What ends with "_" goes on: "There's no need to attend the safety course" calls nothing off.
  nothing: `
    ”取消 2取消 N取消 打算 想再约 会提前一天 提前一天发 提前一天…确认 提前一天…通知 提前一天…联系 提前一天…提醒
    申请 申请改期 邀请 敬请 请假 请知 请您知 请注意: 请谅解 请见谅 请理解 请等 不可抗力 可惜 可能
    改期或 我要改期 取消或 取消面试: 取消链接 改约链接 改期链接 取消…资格 暂不考虑 暂停服务 重新安排…如下 重新安排会议 重新安排场地 不再另行安排
    地点改到 地址改到 有误的 不对外 行不行 方便不方便 不方便就 不方便…随时 不方便的 不方便接 不方便透露 地铁…不方便 停车…不方便 交通…不方便
    晚上 抱歉…打扰 抱歉…久等 抱歉…晚 不好意思…打扰 不好意思…晚 sorry_for_the
    since…not do_not have_not why_not not_need_a not_wait not_take not_later not…before not…until not…after after…not
    not_possible_to_reschedule rescheduling_not_possible parking_not_possible interviews_may_be_rescheduled
    改期请提前 取消请提前
    not_take_place_in not_take_place_on not_take_place_at_our not_take_place_online not_take_place…but
    no_need_to_attend_ can_be_rescheduled how_can_we or_we we_ask and_we…find`,
});

/** What is said behind "14:00的面试". Many words call it off there that mean nothing elsewhere. */
const SAID_OF_IT = /(?:\d:\d\d|20\d\d-|某日).*?(?:[面试谈聊]+|沟通)(.*)/;
const findRefusals = wordFinder({
  refusal: `
    不…了 没…了 别…了 不来 没法 无法 不能 不再 不在 不方便 不用…来 不必…来 无需…来 不用…参加 不必…参加 无需…参加
    别…来 不要来 勿来 勿前往 无效 撤 废 黄了 停了 停掉 推后 推一 推了 往后 延 缓 晚 提前…分钟
    改 调整 要变 重新 重排 重约 另 再说 再看 再等 再找 再通知 商量 等通知 找时间 临时 撞 关闭 释放 冲突 失败 生病 因…出差
    满了 已满 错了 错人 退了 退掉 已有人 已经有人 给了`,
  nothing: `
    不见不散 不要忘 别忘 没忘 不要迟到 别迟到 没问题 没有问题 没变 没有变 能不能 方不方便 晚上 改为 改成 改用 改线上
    地点改到 地点更改为 地点调整为 地点调整到 地点调整至
    请提前 改期请提前 取消请提前 提前…分钟到 提前…分钟入 提前…分钟进`,
});

const TIMED = /\d:\d\d/;
/** "Your interview (2026-10-22, 14:00)" */
const DAY_IN_BRACKETS = /\((20[^()]*)\)/g;
/** "On 2026-10-22, at 14:00, " */
const COMMAS_AT_HOUR = /(20[\d-]{8}) *,( [^\d,]{0,9}\d+:\d\d),?/g;
/**
 * "We rescheduled your interview at 14:00" tells the old time, and "Interviews can't be rescheduled" changes
 * nothing.
 */
const RESCHEDULED =
  /(?<!\b(?:not|(?:can|could|may) be) )\brescheduled\b( (?:your|our|the) [^:]*:\d\d)?/i;
/** Only in these parts of a clause "not" is said of its time, and so calls the interview off. */
const SAID_OF_TIME: readonly RegExp[] = [
  // "We can't meet on 2026-10-22 at 14:00"
  /^.*?\d:\d\d/,
  // "2026-10-22 at 14:00 doesn't suit us", but not "2026-10-22 at 14:00 Parking isn't available"
  /(?:after )?(?:[上下]午)?\d{1,2}:\d\d(?: +(?:on|20[\d-]+|interview|is))* +not\b.*/i,
  // "On 2026-10-22 at 14:00 Jo isn't free"
  /^ *on 20.*/i,
];
/** "面试定在明天14:00" and "面试时间14:00", but not "约在14:00的面试" */
const ANNOUNCED = /(?:时间|[定排约]在|[定请]于)[^,]{0,20}\d:\d\d(?:[^\d的]|$)/;

/**
 * Where a text last says that an interview which was there may not take place, or not then; 0 if it
 * doesn't. Nobody knows all words for this, but most who call off what they name apologise.
 */
export function changeEndIn(text: string): number {
  // Behind a date an English sentence still ends with ". ".
  const changes = [...text.matchAll(/(?:(?!\. )[^。;!?\n])+/g)].filter(
    ({ 0: sentence, index }) =>
      speaksOfChange(sentence) || isRescheduled(sentence, text.slice(0, index)),
  );
  const last = changes.at(-1);
  return last ? last.index + last[0].length : 0;
}

function speaksOfChange(sentence: string): boolean {
  const isTimed = TIMED.test(sentence) && !ANNOUNCED.test(sentence);
  return (
    (isTimed && meaningsIn(sentence).includes('apology')) ||
    clausesOf(sentence).some((clause) => {
      const meanings = meaningsIn(clause);
      // "请注意14:00的面试取消" is no advice, as it names the interview.
      const isAdvice = meanings.includes('advice') && !TIMED.test(clause);
      const isRefused =
        findRefusals(SAID_OF_IT.exec(clause)?.[1] ?? '').length > 0 ||
        (TIMED.test(clause) && meanings.includes('denial')) ||
        SAID_OF_TIME.some((part) => meaningsIn(part.exec(clause)?.[0] ?? '').includes('inability'));
      return isRefused || (meanings.includes('change') && !isAdvice);
    })
  );
}

/** A day and its hour belong to what is said of them. */
const clausesOf = (sentence: string) =>
  sentence.replace(DAY_IN_BRACKETS, '$1').replace(COMMAS_AT_HOUR, '$1$2').split(/[,()]/);

/** Only a time that was named before has been rescheduled. One behind it is the new one. */
function isRescheduled(sentence: string, textBefore: string): boolean {
  const found = RESCHEDULED.exec(sentence);
  if (!found) return false;
  const [, old = ''] = found;
  return TIMED.test(textBefore + sentence.slice(0, found.index) + old);
}

const meaningsIn = (text: string) => findChanges(text).map(({ meaning }) => meaning);
