import { chineseNumeralValue } from './numerals';

type Rule = readonly [written: RegExp, plain: string | ((...parts: string[]) => string)];

const NUMERAL = '[零〇一二两三四五六七八九十]';
const MONTHS = 'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ');
const MONTH = String.raw`\b(${MONTHS.join('|')})(?:r?uary|ch|il|e|y|ust|t|(?:tem|o|em)ber)?\b\.?`;
const DAY_OF_MONTH = String.raw`\b(\d{1,2})(?:st|nd|rd|th)?\b`;
const YEAR = String.raw`(?:,?[ -]?(20\d\d))?`;
const WEEKDAYS = 'mon tue wed thu fri sat sun'.split(' ');
/** It follows a day that is written so briefly that it could also be something else. */
const TIMED = String.raw`([ (),的]*(?:at )?(?:周|凌晨|上午|中午|下午|晚上|\d{1,2}:\d)|[那当]天|见|的?[面初复]试(?![室间])|的?[初复终]面)`;

const MOVED =
  '改[期约]?|调整?|挪|换|变|变更|更改|更新|推迟?|延|延期|延后|顺延|提前|重新安排|重新约';
const DAY_OR_TIME = String.raw`20\d\d年|\d{1,2}[月日:|]|(?:[下本这]|next)?周|[今明后]天|大后天|当[天日]|[上中下]午|晚上`;
/** "We updated your interview" may speak of its link. */
const MOVE =
  '(?:moved?|changed?|updated(?= from | to |[^,:]{0,20} time )|rescheduled?|postponed?|push(?:ed)?|brought|shift(?:ed)?)(?: (?:up|back|forward))?';
/**
 * Behind these stands no old time: "We moved the link for your interview from 2:00 to 3:00" and "We moved
 * the room, the interview runs from 2:00 to 3:00".
 */
const NOT_MOVED = ` deadline | to | before | is |: |,(?! ?(?:from|until|${DAY_OR_TIME}))| for (?:${DAY_OR_TIME})|(?<!time|date|start) (?:of|for) (?:your|our) `;
/** The old time, or what is moved. "Shift" alone moves none: "day shift from 9:00 to 18:00". */
const OLD = String.raw`(?:(?:(?<!shift):? from (?=${DAY_OR_TIME})| (?:(?:by|it|your?|our|the)\b|[^\d,.。;!?\n]{1,20}'s))(?:(?!${NOT_MOVED})[^.。;!?\n]){0,80})?`;

/** Each rule finds the text as the rules above it have left it. */
const RULES: readonly Rule[] = [
  // A table's label becomes "地点: ", and so does "【地 点】".
  [/(\S):?\t+/g, '$1: '],
  [/\s+/g, (blanks) => (blanks.includes('\n') ? '\n' : ' ')],
  [/’/g, "'"],
  // The full stop of "2 p.m." can also end the sentence.
  [
    /\b([ap])\.m\.(?= (?:I|We|You|They|The|This|It|There|Your|Our|If|To|Please|Sorry|Can|Not|Need)\b)/g,
    '$1m.',
  ],
  // "won't be able to", "isn't", "unable to", "can no longer"
  [
    /\b(?:(?:ca|wo|is|are|does)n't|cannot|unable to|(?:(?:is|are|does|will|can) )?(?:not|no longer(?! than)))(?: be)?(?: (?:able|going) to)?\b/gi,
    'not',
  ],
  // Whatever calls an interview off gets one wording, so that the lists of phrases stay short. Whoever writes
  // is "we".
  [/\b(?:is |are )?unavailable\b/gi, 'not available'],
  [/\b(?:[Ww]e|[Ii])(?:'(?:d|ll|m|re|ve)| will| am| are)?(?= [a-z])/g, 'we'],
  [/\b(?<!n't )(?:have|has|needs|necessary|(?<=\bwe )need) to\b/gi, 'must'],
  [/\bcancell/gi, 'cancel'],
  [/\brearrang/gi, 'reschedul'],
  [/\b(we|is) canceling\b/g, '$1 must cancel'],
  [/\b(we|is) (?:postponing|rescheduling)\b/g, '$1 must reschedule'],
  [/\b(?:postpone|push back)\b/gi, 'reschedule'],
  // With capitals it is a name: "Go Ahead Tower".
  [/\b(?:happen(?:ing)?|taking place|go(?:ing)? ahead)\b/g, 'take place'],
  [/\bnew date\b/gi, 'new time'],
  [/时 间/g, '时间'],
  // "时间 Time" and "日期 Date" say it twice.
  [/(时间|时段|日期)(?:[ /]*(?:date(?: and time)?|time|when)\b)+/gi, '$1'],
  // It says of which clock a time is, and not of what.
  [/\(?(?:北京时间|\b(?:beijing|china)(?: standard)? time\b)\)?/gi, ' '],
  [/地 ([点址])/g, '地$1'],
  // "二面【主管面】" has no label, but says who holds the round.
  [/([面试轮]) ?【([^【】\n]{0,20}面(?!\p{L})[^【】\n]{0,20})】/gu, '$1($2)'],
  [/【(.{2,6})】/g, '$1:'],
  [/[–—~〜-]+/g, '-'],
  [/(\d) ?: ?(\d\d)/g, '$1:$2'],
  // "序号为7号" is no day.
  [/[序编考]号[为是:]? ?\d+号?/g, ' '],
  // What somebody is asked for stands in a clause of its own.
  [/(诚?邀请?您|请您?于)/g, ',$1'],
  // Every "if" becomes "如". In "王若涵" there is none.
  [/如果|假如|倘若|若([您你有不无需因未要遇能对在是本时临没信接面时当届确仍想收])/g, '如$1'],

  // "提醒一下周四的面试" means no "下周四".
  [/一下(下?周|下?星期|下?礼拜)/g, '一下 $1'],
  // Days of the week become "周四" or "下周四". The blank parts "周二十点", and "周一面试" from "一面".
  [/(下下|下|上|本|这|每)?个?(?:周|週|星期|礼拜)([一二三四五六日天])/g, '$1周$2 '],
  [/周天 /g, '周日 '],
  // "Hi Sun" and "Interviewer: Linda Sun" name people.
  [
    /(\b(?:Hi|Hello|Dear|M[rs]s?|Dr|with)\.? |(?:\bwith|\band|\bby|:) (?!This|Next)\p{Lu}\p{Ll}+ )Sun\b|(?<=: )Sun(?= \p{Lu}\p{Ll}+$)/gmu,
    '$1孙',
  ],
  [/\b(mon|tue|wed|thu|fri|sat|sun)(?:s|nes|rs?|ur)?(?:day)?\b/gi, chineseWeekday],
  [/\bevery 周/gi, '每周'],
  [/\bthis 周/gi, '周'],
  // Said on a Wednesday, "next Friday" is in two days for some, and in nine for others.
  [/\bnext 周(.) /gi, 'next周$1 或下周$1 '],
  [/周(.) +(?:of )?next week\b/gi, '下周$1 '],
  [/\bnext week\b(?:,?(?: on)? +周)?/gi, '下周'],

  // Days that are counted become "明天".
  [/\btoday\b/gi, '今天'],
  [/\btonight\b/gi, '今天晚上'],
  [/\b(?:the )?day after tomorrow\b/gi, '后天'],
  [/\b(?:tomorrow|tmrw?)\b/gi, '明天'],
  [/\b(?:days?|weeks?) from (?:now|[今明]天|周.)/gi, '某日'],
  [/([昨今明后])[日儿]/g, '$1天'],
  [/([昨今明])([早晚])上?/g, '$1天$2上'],

  // Parts of the day become 凌晨, 上午, 中午, 下午 or 晚上.
  [/早上|早晨|清晨|\bin the morning\b|\bmorning(?=,?(?: at)? \d)/gi, '上午'],
  [/傍晚|晚间|夜里|深夜|半夜|\bin the evening\b|\bevening(?=,?(?: at)? \d)/gi, '晚上'],
  [/午后|\bin the afternoon\b|\bafternoon(?=,?(?: at)? \d)/gi, '下午'],

  // Chinese numerals become digits where they count hours, minutes or days.
  [/[早晚快慢有式体单松服]一点|(?:以下|如下|注意|这) ?[\d两三四五] ?点/g, ' '],
  [/([\d一二三四五六七八九十]) ?[时時點]([^间候长段]|$)/gm, '$1点$2'],
  [/点一刻/g, '点15'],
  [/点三刻/g, '点45'],
  [new RegExp(`${NUMERAL}{1,3} ?(?:点|月|分钟|个?小时|个半小时)`, 'g'), withDigits],
  [new RegExp(`点${NUMERAL}{2,3}|点${NUMERAL}分|月 ?${NUMERAL}{1,3} ?[日号]`, 'g'), withDigits],

  // Times become "14:30" or "下午2:30".
  [/\b(?:12(?::00)? ?)?noon\b/gi, '中午12:00'],
  [/((?:周. |天) ?(?:[上下]午|晚上)? ?)at (\d{1,2})(?![:.]?\d| \p{Lu}| ?[ap]\.?m)/gu, '$1$2点'],
  [/\bat (\d{1,2})\.([0-5]\d)\b(?!\.\d)/gi, 'at $1:$2'],
  [/\b([01]\d|2[0-3])h([0-5]\d)\b/gi, '$1:$2'],
  [/\b([01]\d|2[0-3])\.?([0-5]\d) ?hrs\b/gi, '$1:$2'],
  [/(\d{1,2})([、或])(\d{1,2}) ?点/g, '$1点$2$3点'],
  [/点 ?半/g, '点30'],
  [/点(\d+[楼层])/g, '点 $1'],
  // "2-3 p.m.", but not "October 28 - 2 PM"
  [
    new RegExp(
      String.raw`(?<!(?<!\d ?)${MONTH} ?)\b(\d{1,2}) ?([-至到]|\b(?:to|and|or)\b) ?(?=\d{1,2}(?:[:.]\d\d)? ?(?:点|[ap]\.?m\b))`,
      'gi',
    ),
    '$2:00 $3 ',
  ],
  [/早(\d{1,2} ?[点:])/g, '上午$1'],
  [/(^|[^最])晚(\d{1,2} ?[点:])/gm, '$1晚上$2'],
  [/(?:(凌晨|上午|中午|下午|晚上) ?)?\b(\d{1,2}) ?点[整钟]? ?(\d\d)?分?/g, clock],
  [/\b(\d{1,2})(?:[:.](\d\d))?(?::\d\d)? ?([ap])(?:m\b|\.m\b\.?)/gi, halfDayClock],
  [/\bam ?(\d{1,2}:\d\d)/gi, '上午$1'],
  [/\bpm ?(\d{1,2}:\d\d)/gi, '下午$1'],
  [/(\d:\d\d)(?::\d\d|分|左右|前后| sharp| ?(?:h|hrs|hours|uhr)\b)+/gi, '$1'],
  [/(\d:\d\d)\+08:?00/g, '$1'],
  // Latin words begin behind a blank: "3点HR面".
  [/(\d:\d\d)(?=[a-z])/gi, '$1 '],
  [/\b(between .{0,6}\d:\d\d) and /gi, '$1-'],
  // "03:00 下午 北京"
  [/\b(\d{1,2}:\d\d) ([上下]午)( ?(?:[^\d ]|$))/gm, '$2$1$3'],

  // Dates become "2026年10月22日", "10月22日" or "22日".
  [/\b(20\d\d) ?[-/.年] ?(\d{1,2}) ?[-/.月] ?(\d{1,2})(?: ?[日号]|T|\b)/g, '$1年$2月$3日 '],
  // In "11/12" either may be the month. A weekday beside it tells which.
  [/\b([0-3]?\d)([-/.])([0-3]?\d)\2(20\d\d)\b,?/g, '$4年$1|$3日 '],
  // "16/04/26", but "26/04/16" begins with the year, and of "21/04/26" nobody can tell.
  [/\b([01]?\d|3[01])([/.])([0-3]?\d)\2(2\d)\b,?(?![/.]?\d)/g, '20$4年$1|$3日 '],
  [/\b2\d([/.])[01]?\d\1(?:2\d)\b/g, '某日 '],
  [/(周. [(, ]*)(\d{1,2})\/(\d{1,2})\b(?!号[楼会]|[楼层轮])/g, '$1$2|$3日 '],
  [/\b(\d{1,2})\/(\d{1,2})(?=[ (,]*周)/g, '$1|$2日 '],
  // So it may in English, which says "on 5/11" and "5/11 at". In Chinese the month comes first.
  [/(\bon )(\d{1,2})\/(\d{1,2})\b,?/gi, '$1$2|$3日 '],
  [/\b(\d{1,2})\/(\d{1,2}),? (?=at [^ ]{0,2}\d{1,2}:\d)/gi, '$1|$2日 '],
  // "11/12/2026 at 14:00 (Friday)"
  [/(\|\d{1,2}日 )([^\n()]{1,20})\((周. )\)/g, '$1$3$2'],
  // A form that holds only a day prints it as "2026-10-22 00:00".
  [/日 +0?0:00/g, '日 '],
  [/下个?月 ?(\d{1,2}) ?[日号]/g, '下月$1日'],
  [/\b(\d{1,2}) ?月 ?(\d{1,2})(?: ?[日号]|\b)/g, '$1月$2日'],
  [new RegExp(`${MONTH} ?${DAY_OF_MONTH}(?!:)${YEAR}`, 'gi'), monthFirst],
  [new RegExp(`${DAY_OF_MONTH}[ -](?:of )?${MONTH}${YEAR}`, 'gi'), dayFirst],
  [
    /(周. ,? ?(?:the )?|\d:\d\d on the )(\d{1,2})(?:st|nd|rd|th)\b(?! (?:round|interview|floor|avenue|street))/gi,
    '$1$2日 ',
  ],
  [
    new RegExp(String.raw`\bthe (\d{1,2})(?:st|nd|rd|th)(?=${TIMED}| (?:or|and|to) the \d)`, 'gi'),
    '$1日',
  ],
  [new RegExp(String.raw`\b(0?[1-9]|1[0-2])[-/.](\d{1,2})(?:日|\b${TIMED})`, 'g'), '$1月$2日$3'],
  [/日期:? ?(\d{1,2})[-/.](\d{1,2})\b/g, '日期:$1月$2日 '],
  [/日期:? ?(\d{1,2})号/g, '日期:$1日 '],
  [new RegExp(String.raw`(^|[^\d路街道巷弄里段村])(\d{1,2})[日号]${TIMED}`, 'gm'), '$1$2日$3'],

  // "Wednesday at 2 PM (October 28)" and "Friday, 4-5 PM on the 30th" name one day. So does "Thursday,
  // October 22, 2 PM", and what follows there is another.
  [
    /(?<!日[ ,(]*)(周. )([^\d\n]{0,9}\d+:\d\d(?:\D{1,5}\d+:\d\d)?)(?: on| the|[ ,(])+((?:[\d年]+月)?\d+日)(?!前) ?\)?/g,
    '$1$3 $2',
  ],
  // "on Wednesday, not Tuesday, at 14:00"
  [/, ?not (?:on |at )?(?:周. |\d{1,2}月\d{1,2}日|[上下]午\d{1,2}:\d\d)/g, ' '],

  // A time below its day or its label belongs to it. "10月18日 17:42 王芳：明天…" goes above what was said.
  [/(日|周. \)?|时间)\n(\d{1,2}:\d)/g, '$1 $2'],
  [/^((?:\S{1,12}日 +)?\d{1,2}:\d\d \p{L}{1,12}):/gmu, '$1\n'],

  // Lengths become "90分钟".
  [/(\d{1,2})个半小时/g, '$1.5小时'],
  [/半个?小时|half an hour/gi, '30分钟'],
  [/\b(?:an|one) hour\b/gi, '60分钟'],
  [/(\d{1,2}(?:\.\d)?)[ -]?(?:个?小时|h\b|hours?\b)(?: ?(\d{1,2}) ?分钟?)?/gi, inMinutes],
  [/(\d{1,3})[ -]?(?:分钟|(?:min|mins|minutes?)\b)/gi, '$1分钟'],
  [/\b\d{1,3}(?:分钟)? ?[-至到] ?(\d{1,3}分钟)/g, '$1'],

  // "Your interview is delayed" and "we switched your call" move it, but "our hours have been adjusted" doesn't.
  // "Delayed by an hour" names no new time.
  [
    /(\b(?:interview|meeting|call)\b[^.;!?\n]{0,60})(?<! have been) (?:switched|adjusted|delayed)\b(?! by)/gi,
    '$1 moved',
  ],
  [
    /\b(?:switch|adjust|delay|updat)(?:ed)?(?= (?:your|our|the) (?:interview|meeting|call|time) )/gi,
    'moved',
  ],
  // "A change to Wednesday's interview" moves it nowhere.
  [/\bchange to (?=[^\d']{1,15}'s [a-z])/gi, 'change of '],

  // "调整为明天" and "推迟至14:00" become "改期到", and so does "to" in "moved from 14:00 to 15:00",
  // but not in "changed from Zoom to Teams".
  [new RegExp(`(?:(?:${MOVED})[到至为成在]了?|→|->) ?(${DAY_OR_TIME})`, 'g'), '改期到$1'],
  [
    new RegExp(
      String.raw`(\b(?:${MOVE}${OLD} to|rescheduled${OLD} for|(?<!not )reschedule (?:you|it) for|(?:moved|postponed)${OLD} until)):?\s(?:the )?(?=${DAY_OR_TIME})`,
      'gi',
    ),
    '$1 改期到',
  ],

  // "Does Thursday at 14:00 suit you? If not, Friday at 10:00 would be fine."
  [new RegExp(String.raw`\b(?:if not|otherwise),? (?:how about )?(?=${DAY_OR_TIME})`, 'gi'), 'or '],

  // An English sentence ends like a Chinese one.
  [/([a-z)]|:\d\d *)\.(\s)/gi, '$1。$2'],
];

/** Writes days, times and lengths in one way each. Whatever reads them knows only that one. */
export function inOneSpelling(text: string): string {
  return RULES.reduce(
    (rest, [written, plain]) => rest.replace(written, plain as (...parts: string[]) => string),
    text,
  );
}

function withDigits(words: string): string {
  const [numeral = ''] = words.match(new RegExp(`${NUMERAL}+`)) ?? [];
  const value = String(chineseNumeralValue(numeral.replace(/^[零〇]/, '')) ?? numeral);
  // "点五分" is five past.
  return words.replace(numeral, words.startsWith('点') ? value.padStart(2, '0') : value);
}

function chineseWeekday(_: string, name = ''): string {
  return `周${'一二三四五六日'[WEEKDAYS.indexOf(name.toLowerCase())]} `;
}

/** "3点" is in the afternoon, where nothing else is said. */
function clock(_: string, period: string | undefined, hour = '', minute = '00'): string {
  const isAfternoon = Number(hour) >= 1 && Number(hour) <= 6;
  return `${period ?? (isAfternoon ? '下午' : '')}${hour}:${minute}`;
}

function halfDayClock(_: string, hour = '', minute = '00', half = ''): string {
  const morning = hour === '12' ? '凌晨' : '上午';
  return `${half.toLowerCase() === 'a' ? morning : '下午'}${hour}:${minute}`;
}

function monthFirst(_: string, month = '', day = '', year = ''): string {
  const number = MONTHS.indexOf(month.toLowerCase()) + 1;
  return `${year && `${year}年`}${number}月${day}日 `;
}

function dayFirst(_: string, day = '', month = '', year = ''): string {
  return monthFirst(_, month, day, year);
}

function inMinutes(_: string, hours = '', minutes = '0'): string {
  return `${Math.round(Number(hours) * 60) + Number(minutes)}分钟`;
}
