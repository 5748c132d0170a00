/** What happens on a day, or at a time, that an invitation names. The words around it tell. */
export type Role =
  /** Something else: the deadline for an answer, the arrival of the application, the results. */
  | 'other'
  /** Somebody can't come then. */
  | 'refused'
  /** The interview, which was moved to this time. */
  | 'new'
  | 'test'
  | 'interview'
  | 'plain';

interface Sign {
  role: Role;
  /** What the words right before and right behind say, within the same clause. */
  before?: RegExp;
  behind?: RegExp;
}

const either = (...words: string[]): RegExp => new RegExp(words.join('|'), 'i');

const TEST = either('笔试', '测评', '机试');
const INTERVIEW = either(
  '面试|面谈|面聊|[一二三四五终初复群叉管术频话场R] ?面|初试|复试|会议|准时开始',
  'interview|meeting',
);
/** What a letter asks for, or tells of, besides. */
const ERRAND = either(
  '投递|应聘|申请|报名|收到|登录|预约|填写|确认|回复|提交|完成|致电(?![您你]|$)|联系|咨询',
  '签到|报到|入职|入场|入会|宣讲|体检|发布|公布|发送|发出|开放|关闭|反馈',
  '选择|可选|任选|任意|任一|之间|期间|都可以|均可|都行|可约|有空(?!.*[吗么不没])',
);

/** The first sign that is there decides. */
const SIGNS: readonly Sign[] = [
  // "18:00前回复", "15:00以后"; but not "14:00前往公司", "14:00前端面试" or "14:00内推面试".
  {
    role: 'other',
    before:
      /截止|截至|最晚|最迟|不晚于|差(?:一刻|.{1,2}分)?$|有效[期至时]|过期|\b(?:by|before|until|due|deadline|ddl)\b/i,
    behind:
      /^(?:(?!面试(?!结果)).)*结果|^\s*(?:之?前(?![往来台后端沿])|之?内(?![推部])|之?后(?![天台端续])|以[前后]|截止|为止|起|间|差)/,
  },
  // "改到周四", "那就15:00", "新时间:"
  {
    role: 'new',
    before: either(
      String.raw`(?:改|调整?|挪|变更|更新|推[迟后]|延[期后]?|顺延|(?<!请)提前|换|重新安排)[期约]?[到至为成在]?(?:同[日天]|当[日天])?\s*$`,
      // "不是2点，是3点", "看错行了，是周四"
      String.raw`^\s*(?:而|应该?)?是\s*$|那[就么]?[定约]?在?\s*$|(?:moved|rescheduled|changed|postponed) to\s*$`,
      '(?:新|现)(?:安排)?的?(?:面试)?(?:时间|日期)|[改整更]后',
    ),
  },
  // "原10月20日", "不是周三", "明天不行"; but not "明天不行的话请告知".
  {
    role: 'refused',
    before: /原(?:[定来本先约计时日]|面试)|[原非]\s*$|不是/,
    behind:
      /^(?!.*(?:的话|请|提前)).*(?:取消|(?<![如若可].*)重新安排|无法|不能|不行|没空|(?<!方便)不方便|有[课事会]|上课|(?<![如若]果?有?|无|不)冲突|not work)/i,
  },
  // "通过者将于10月24日", "14:00 - 15:00"
  {
    role: 'other',
    before: /通过[后者]|未(?!来)|没|错过|cancel|^(?:\s+[-–—~至到]\s*|[-–—~至到])$/i,
    behind: /失效|[过到]期|表现|上班|结束(?!时间)|已经?(?:通过|完成)|cancel/i,
  },
  { role: 'other', before: /(?:感谢|谢谢|已经?(?:于|在|通过|完成|参加))(?!.*(?:邀|约|请|安排))/ },
  // "签到时间:", "10月8日投递"; but not "14:00参加您应聘岗位的面试".
  {
    role: 'other',
    before:
      /(?:投递|报名|签到|报到|入职|宣讲会?|体检|咨询|结果|结束|工作|办公)(?:时间|日期)?[将于在为:]*\s*$/,
    behind: either(`^(?:(?!参加|进行|${INTERVIEW.source})[^])*?(?:${ERRAND.source})`),
  },
  { role: 'test', before: TEST, behind: TEST },
  { role: 'interview', before: INTERVIEW, behind: INTERVIEW },
];

/** "13:30（请提前15分钟签到）" begins something new as well. */
const CLAUSE_END = /[,。!?;\n]|\.\s|\(请/;
export const SENTENCE_END = /[。!?;\n]|\.\s/;

/** "如不方便可改到周五" moves nothing yet, and "如果明天不行" refuses nothing. */
const ONLY_IF = /如(?!下)|若|要是|万一|可否|可以(?![的啊,])|(?<![没只])能/;

/** Both texts reach to the next day or time. */
export function roleBetween(textBefore: string, textBehind: string): Role {
  const before = textBefore.split(CLAUSE_END).at(-1) ?? '';
  const behind = textBehind.split(CLAUSE_END)[0] ?? '';
  const { role } = SIGNS.find((sign) => sign.before?.test(before) || sign.behind?.test(behind)) ?? {
    role: 'plain',
  };
  const isOffer =
    (role === 'new' || role === 'refused') &&
    ONLY_IF.test(textBefore.split(SENTENCE_END).at(-1) ?? '');
  return isOffer ? 'other' : role;
}

/** What the words at its day and those at its time tell of a moment. */
export function commonRole(ofDay: Role, ofTime: Role): Role {
  // "原定周三2点，改到3点" moves within the day.
  if (ofTime === 'new') return 'new';
  const order: readonly Role[] = ['other', 'refused', 'new', 'test', 'interview'];
  return order.find((role) => role === ofDay || role === ofTime) ?? 'plain';
}

/** "改到周四" and "改到下周", but not "改为线上". */
const MOVED = String.raw`(?:[改调挪换]整?[期约]?[到至为成在]?|提前[到至])\s*(?:[今明后]天|[上下]午|晚|[下本这]?个?(?:周|星期|礼拜)|\d+\s*[月日号点:/.])`;

/** "可申请取消" calls nothing off, and "已重新安排" only refuses the time before it. */
const CALLED_OFF = either(
  String.raw`(?<!(?:想|可|勿|申请|不得|随意|自动|视为)[^,。;!?\n]{0,30})` +
    String.raw`(?:取消|暂[停缓]|改期|改天|推[迟后到]|延[期后到]|顺延|往后|(?<!请[^,。;!?\n]{0,10})(?:重新|[另再])约(?!来)|(?:[将得需要]|(?<!接)待|会(?!议室))[^,]{0,4}重新安排|故重新安排[^,]{0,4}时间(?![为到至在]|.{0,6}:)|时间有变|[改换]个?时间|${MOVED})(?![^,。;!?\n]{0,8}(?:请|提前))`,
  '不再(?:进行|安排|举行)|先不(?:安排|约|面)|(?:不用|不必|无需)再?(?:过?来|参加)了',
  String.raw`(?:面试(?:时间)?提前|晚)\s*(?:半|[一两\d]+)个?(?:小时|天)`,
  // "提前一天"; but not "请提前一天回复" or "提前半小时入会".
  String.raw`(?<![请需须应][^,。;!?\n]{0,6})提前\s*(?:半|[一两\d]+)个?(?:小时|天)(?![^。;!?\n]{0,8}[到入进联告通提确发准登回])`,
  'cancelled|canceled|postponed|rescheduled',
);

/** "迟到将取消面试", "来不了的话我们再约"; but not what stands before it in "面试取消，如有疑问请联系". */
const CONDITION = either(
  // But not "如题", "如您所知" or the names in "王若涵您好" and "【如家酒店】".
  '(?<!正)[如若](?!下(?![午周情])|期(?!间)|[题其约干]|[^,]*(?:所[知说述见]|沟通的?,|】)|.?(?:同学|先生|女士|[您你]好)*[,:])',
  '(?<!主)要是|万一|否则|(?<![^,])[^,]*(?:(?<!(?<!不)方便|说)的话|者,?(?=[^,]{0,4}取消))',
  // But not "由于您迟到", which gives a reason.
  '(?<!(?:因(?!故)|由于)[^,]{0,20}|已)(?:逾期|迟到(?!了)|超[过时]|(?:无法|不能)[^,]{0,4}参加[^,]{0,4}(?:同学|请))',
);

/** An interview that was there won't take place, or not then. What follows a condition calls nothing off. */
export function isCalledOff(text: string): boolean {
  return text
    .split(SENTENCE_END)
    .some((sentence) => CALLED_OFF.test(sentence.split(CONDITION)[0] ?? ''));
}

/** The letter invites to something, but to no interview. */
export function isOtherEvent(text: string): boolean {
  return (
    /宣讲|双选会|招聘会|开放日|讲座|体检|入职|报到/.test(text) &&
    !INTERVIEW.test(text) &&
    !TEST.test(text)
  );
}
