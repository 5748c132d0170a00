/**
 * Turns a rendered answer into lines of plain text. `outlineOf` walks the child nodes: `partOf`
 * gives the lines of a block, and words between blocks gather until the next block or the end
 * turns them into a paragraph. Containers, quotes and list items go back through `outlineOf`, so
 * nesting shows as indentation.
 */
const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE;
const indented = (line: string): string => `  ${line}`;

/** What a reader sees of an answer: a line for each part, and in brackets the words that stand out. */
export function outlineOf(parent: Element): string[] {
  const lines: string[] = [];
  let words = '';
  const endParagraph = (): void => {
    // "a\nb" gives "p a" and "br b"; blanks alone give no line.
    if (words.trim()) lines.push(...`p ${words.trim()}`.replaceAll('\n', '\nbr ').split('\n'));
    words = '';
  };
  for (const child of parent.childNodes) {
    const part = isElement(child) && partOf(child);
    if (part) {
      endParagraph();
      lines.push(...part);
    } else words += wordsOf(child);
  }
  endParagraph();
  return lines;
}

/** Nothing for what stands among the words of a line. */
function partOf(element: Element): string[] | undefined {
  if (element.matches('.katex-display')) return [`formula ${sourceOf(element)}`];
  // Has to come before the test for `div`, which would match this element too and lose its
  // letters.
  if (element.matches('.qv-answer-choice')) {
    const [letters, ...reason] = [...element.children].map(wordsOf);
    return [`choice ${letters}: ${reason.join('')}`];
  }
  if (element.matches('h1, h2, h3, h4, h5, h6')) {
    return [`${element.localName} ${wordsOf(element)}`];
  }
  if (element.matches('p, div, table, thead, tbody')) return outlineOf(element);
  if (element.matches('ol, ul')) return [...element.children].flatMap(itemOf);
  switch (element.localName) {
    case 'hr':
      return ['hr'];
    case 'pre':
      return `pre ${element.textContent}`.trimEnd().replaceAll('\n', '\n    ').split('\n');
    case 'blockquote':
      return ['blockquote', ...outlineOf(element).map(indented)];
    case 'tr': {
      const cells = [...element.children].map((cell) => wordsOf(cell).replaceAll('\n', ' / '));
      // An empty first cell leaves "row ¦ b", without a double blank.
      return [`row ${cells.join(' ¦ ').trimStart()}`];
    }
  }
}

function itemOf(item: Element, index: number): string[] {
  const list = item.parentElement;
  // A list with `start` 3 numbers its second item 3 + 1 = 4; without the attribute, counting
  // begins at 1.
  const number = Number(list?.getAttribute('start') ?? 1) + index;
  const mark = list?.localName === 'ol' ? `${number}.` : '-';
  const [first = '', ...others] = outlineOf(item);
  // Only the leading "p" is replaced, so "p 加锁" becomes "4. 加锁". An item that begins with another
  // block, such as "pre", keeps its mark on a line of its own.
  return first.startsWith('p ')
    ? [first.replace('p', mark), ...others.map(indented)]
    : [mark, ...[first, ...others].map(indented)];
}

function wordsOf(node: Node): string {
  if (!isElement(node)) return node.textContent ?? '';
  if (node.matches('.katex')) return `[formula ${sourceOf(node)}]`;
  const words = [...node.childNodes].map(wordsOf).join('');
  // Marks nest as the elements do: "[strong a [code b]]".
  return node.matches('strong, em, del, code') ? `[${node.localName} ${words}]` : words;
}

/** What is drawn of a formula stands in many small pieces, but its source beside them is whole. */
const sourceOf = (formula: Element): string =>
  formula.querySelector('annotation')?.textContent.replaceAll('\n', ' ') ?? '';
