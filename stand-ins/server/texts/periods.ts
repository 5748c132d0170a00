const MONTH = '(jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]{0,6}\\.? ';
const DATE = `((\\d\\d?/|${MONTH})?(19|20)\\d\\d( ?[年./-] ?\\d{0,2} ?月?|[01]\\d)?)`;

/** From when to when: "2013/07-2019/04", "2015年4月至今", "Jan. 2021 – Present", "2022.03 – 至今 Present". */
export const PERIOD = new RegExp(
  `${DATE} ?(to|[\\p{Pd}~～至到]+) ?(${DATE}|(至?今|现在(?!\\p{L})|now|present)( ?(至今|present))?)`,
  'iu',
);
