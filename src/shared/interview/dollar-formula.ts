/**
 * Two dollars that could enclose a formula. Others belong to a price ("US$5", "$20-$30"), to variables
 * ("$HOME/bin:$PATH") or to patterns ("^a$|^b$").
 */
const DOLLARS =
  /(?<![\\$])\$(?=[\w\\([{|+-])(?!\|[^|\n]*\$)([^\n$]*[\w)\]}|'!%*])\$(?!(?!th\b)[\w{])/y;
const TEX_WORDS = /\\text\w*\{[^{}]*\}|\\[a-z]+/gi;
/** Chinese, or words beside each other. */
const PLAIN_TEXT = /[\u2E80-\u9FFF\uFF00-\uFFEF]|[A-Za-z]{2} [A-Za-z]{2}| [a-z]{2,}[ ,]/;
/** "$user_id$" is a place to fill in, and "$(pwd)" a command. "$NPV$", "$dp$" and "$FCF_t$" are formulas. */
const NAME = /^(?!(?:[A-Z]+|[a-z]{2})(?:_\w)?$)\(?[A-Za-z]{2}[\w.]*\)?$/;

/** The formula between single dollars that begins here, if it can be nothing else. */
export function dollarFormulaAt(text: string, at: number): string | undefined {
  DOLLARS.lastIndex = at;
  const formula = DOLLARS.exec(text)?.[1];
  if (!formula || NAME.test(formula)) return undefined;
  return PLAIN_TEXT.test(formula.replace(TEX_WORDS, '')) ? undefined : formula;
}
