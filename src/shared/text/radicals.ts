const RADICALS = /[\u2E80-\u2FDF]/g;

/**
 * For most radicals Unicode itself names the character that looks the same. Here are the others, each before
 * its character. ⻑ and ⻱ aren't simplified: some fonts draw them and the traditional 長 and 龜 with one glyph.
 */
const LOOK_ALIKES =
  '⺒巳⺓幺⺜日⺝月⺠民⺩王⺫目⺬示⻁虎⻄西⻅见⻆角⻉贝⻋车⻑長⻓长⻔门⻘青⻙韦⻚页⻛风⻜飞⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻬齐⻮齿⻰龙⻱龜⼾户';

/** Many fonts name a character by the radical that looks the same: no search finds "⼤数据". */
export function withoutRadicals(text: string): string {
  return text.replace(RADICALS, (radical) => {
    const at = LOOK_ALIKES.indexOf(radical);
    return at < 0 ? radical.normalize('NFKC') : LOOK_ALIKES.charAt(at + 1);
  });
}
