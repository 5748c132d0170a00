const RADICALS = /[\u2E80-\u2FDF]/g;

/**
 * Radicals of which Unicode doesn't know it, each before the character that looks the same. Some fonts draw
 * ⻑ and the traditional 長 with one glyph, so it isn't simplified.
 */
const LOOK_ALIKES =
  '⺒巳⺓幺⺜日⺝月⺠民⺩王⺫目⺬示⻁虎⻄西⻅见⻆角⻉贝⻋车⻑長⻓长⻔门⻘青⻙韦⻚页⻛风⻜飞⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻬齐⻮齿⻰龙⻱龟⼾户';

/** Many fonts name a character by the radical that looks the same: no search finds "⼤数据". */
export function withoutRadicals(text: string): string {
  return text.replace(RADICALS, (radical) => {
    const at = LOOK_ALIKES.indexOf(radical);
    return at < 0 ? radical.normalize('NFKC') : LOOK_ALIKES.charAt(at + 1);
  });
}
