/** As much of an element as is needed here. */
interface HtmlNode {
  value?: string;
  properties?: { className?: unknown };
  children?: HtmlNode[];
}

const WORDS = /(\\text(?!color)\w*\{)([^{}]*)\}/g;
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
  const marked = formula
    .replace(WORDS, (_, start, words) => `${start}${words.replace(/(?<!\\)[_&#]/g, '\\$&')}}`)
    .replace(/(\\.)|%/g, (_, escaped) => escaped ?? '\\%');
  const isAligned = /(?<!\\)&/.test(marked) && !ENVIRONMENT.test(marked);
  return isAligned ? `\\begin{aligned}${marked}\\end{aligned}` : marked;
}
