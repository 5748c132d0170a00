import { zonedWallTimeToInstant } from '#shared/time/zones';
import { beginningOf, findTimes, lengthOf, type NamedTime } from './clock';
import { SOME_DAY } from './dates';
import { type Occasion, occasionOf } from './occasion';
import { wordFinder } from './words';

const DATE = /某日|20\d\d-\d\d-\d\d/g;
/** Between a date and its own time. */
const BESIDE = /^(?:[\s,():的在于为是约]|at|上午|下午|晚上)*$/i;
/** "下午3:00(2026-10-22" */
const DATE_BEHIND = /^[ ,(-]*(?:on )?(?:the )?(20\d\d-\d\d-\d\d)/;

/** "14:00；2) 2026-10-23 10:00" and "14:00 或者 15:00" */
const LISTED = /^(?:[^\p{Ll}\p{Lo}]|或者?|还是|[和及以与跟])*$/u;

/** "@" stands for the time itself. */
const findOffers = wordFinder({
  offer: `
    how_about what_about would@ would_you does@ is@ are_you you_do you_make you_come we_do we_meet let's_meet
    suggest propose offer`,
  // To talk about the change: "Are you free for a quick call today at 16:00?"
  nothing: 'are_you…call',
});
/**
 * "Are you free today at 16:00 for a quick call?" offers to talk about the change, and nobody is interviewed
 * at an open day.
 */
const OTHER_OFFER = /\bfor an? (?:(?!video)[\w-]+ ){0,3}(?:call|chat)\b|\bopen (?:day|house)\b/i;
const CLAUSE_END = /[,。;!?\n]/;

/** What names more of them is a timetable, which would take long to read. */
const MOST_TIMES = 100;
/** Where nothing else is said, "9:00-17:30" are the hours of an office, a gate or a hotline. */
const LONGEST_MIN = 300;

/** A time with its date. */
export interface Moment {
  end: number;
  occasion: Occasion;
  /** Nothing where the hour is unclear. */
  startMs: number | undefined;
  durationMin: number | undefined;
}

/** A time is of the date that was named last before it, unless its own follows at once. */
export function findMoments(text: string, zone: string): Moment[] {
  const dates = [...text.matchAll(DATE)].map(({ 0: date, index }) => ({
    date,
    index,
    end: index + date.length,
  }));
  const moments: Moment[] = [];
  for (const time of findTimes(text).slice(0, MOST_TIMES)) {
    const before = dates.findLast(({ end }) => end <= time.index);
    const between = text.slice(before?.end ?? 0, time.index);
    const isBeside = before && BESIDE.test(between);
    const behind = isBeside ? undefined : DATE_BEHIND.exec(text.slice(time.end))?.[1];
    const date = behind ?? before?.date;
    if (!date || date === SOME_DAY) continue;
    const index = isBeside ? before.index : time.index;
    const last = moments.at(-1);
    const isListed = last && LISTED.test(text.slice(last.end, index));
    const span = spanOf(time, behind ? '' : between, date, zone);
    let occasion = occasionOf(text, index, time.end);
    const isLabelAbove = last?.occasion === 'appointed' || last?.occasion === 'labelled';
    if (isListed && (occasion === 'unsaid' || (occasion === 'interview' && isLabelAbove)))
      occasion = last.occasion;
    // In a sentence without a day of its own stands something else than the interview.
    const isApart = !isListed && !behind && /[。;!?\n].*\p{L}/u.test(between);
    if (occasion === 'unsaid' && (isApart || (span.durationMin ?? 0) > LONGEST_MIN))
      occasion = time.until ? 'other' : 'beside';
    // "Could you come at 13:45?" may ask for being there early.
    const hasOwnDay = isBeside || behind;
    const mayBeOffer = hasOwnDay && (occasion === 'unsaid' || occasion === 'interview');
    // "Would Thursday at 14:00 suit you? Otherwise Friday at 10:00."
    const isSecondOffer = occasion === 'unsaid' && last?.occasion === 'offered';
    if (mayBeOffer && (isSecondOffer || isOffered(text, index, time.end))) occasion = 'offered';
    moments.push({ end: time.end, occasion, ...span });
  }
  return moments;
}

function isOffered(text: string, from: number, to: number): boolean {
  const before = text.slice(0, from).split(CLAUSE_END).at(-1) ?? '';
  const [behind] = text.slice(to).split(CLAUSE_END, 1);
  return findOffers(`${before.trimEnd()}@`).length > 0 && !OTHER_OFFER.test(`${before}@${behind}`);
}

function spanOf(time: NamedTime, wordsBefore: string, date: string, zone: string) {
  const begins = beginningOf(time, wordsBefore);
  if (begins === undefined) return { startMs: undefined, durationMin: undefined };
  const [year = 0, month = 0, day = 0] = date.split('-').map(Number);
  const wallTime = { year, month, day, hour: Math.floor(begins / 60), minute: begins % 60 };
  return { startMs: zonedWallTimeToInstant(wallTime, zone), durationMin: lengthOf(time, begins) };
}
