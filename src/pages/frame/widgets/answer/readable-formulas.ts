/** As much of an element as is needed here. */
interface HtmlNode {
  value?: string;
  properties?: { className?: unknown };
  children?: HtmlNode[];
}

const WORDS = /(\\text(?!color)\w*\{)([^{}]*)\}/g;
/**
 * Two dollars around a formula among words, as in "\text{if $0 \le x$}". Between those of two prices the
 * first brace closes, or the last one opens, or a digit follows: "$30 + \text{$5 or $6}".
 */
const MARKED = String.raw`(?<!\d(?=\$ ))\$(?![^{}$]*\})(?:\\.|[^\\$])+(?<!\{[^{}$]*)\$(?!\d)`;
const SIGN_IN_WORDS = new RegExp(String.raw`(\\.|${MARKED})|[_&#]`, 'g');
const PRICE = new RegExp(String.raw`(\\.|${MARKED})|\$`, 'g');
const ENVIRONMENT = /\\begin\b/;

/** Models leave out what TeX wants: without it, the rest of a formula is lost, or all of it is red. */
export function rehypeReadableFormulas() {
  return mendFormulas;
}

function mendFormulas({ properties, children = [] }: HtmlNode): void {
  const names = properties?.className;
  const isFormula = Array.isArray(names) && names.includes('language-math');
  for (const child of children) {
    if (isFormula && child.value) child.value = readableFormula(child.value);
    else mendFormulas(child);
  }
}

function readableFormula(formula: string): string {
  const withBackslash = (sign: string, kept?: string) => kept ?? `\\${sign}`;
  const marked = formula
    .replace(WORDS, (_, start, words) => `${start}${words.replace(SIGN_IN_WORDS, withBackslash)}}`)
    .replace(PRICE, withBackslash)
    .replace(/(\\.)|%/g, withBackslash);
  const isAligned = /(?<!\\)&/.test(marked) && !ENVIRONMENT.test(marked);
  return isAligned ? `\\begin{aligned}${marked}\\end{aligned}` : marked;
}
