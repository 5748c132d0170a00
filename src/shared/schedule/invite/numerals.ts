const DIGITS = '零一二三四五六七八九';

/** The value of digits, or of a Chinese numeral below a hundred. */
export function chineseNumeralValue(text: string): number | undefined {
  if (/^\d+$/.test(text)) return Number(text);
  const plain = text.replaceAll('〇', '零').replaceAll('两', '二');
  const digit = (character: string): number => DIGITS.indexOf(character);
  if (!/^[零一二三四五六七八九十]+$/.test(plain)) return undefined;
  const ten = plain.indexOf('十');
  if (ten < 0) return plain.length === 1 ? digit(plain) : undefined;
  const [tens, units] = [digit(plain[ten - 1] ?? '一'), digit(plain[ten + 1] ?? '零')];
  return units < 0 ? undefined : tens * 10 + units;
}
