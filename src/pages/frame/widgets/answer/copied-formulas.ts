/** Drawn formulas with an exponent, a fraction or anything else that doesn't stand in their line. */
const RAISED = '.katex-html:has(.vlist)';

/**
 * A formula that is drawn in several lines would be copied in pieces, and a fraction upside down. So the
 * browser copies a second time, while sources stand in the place of drawings. These are back before
 * anything else happens to the page. Where the browser refuses, it goes on with its first copy.
 */
export function copyFormulaSources(event: ClipboardEvent): void {
  const selection = window.getSelection();
  // Words within one line are copied as they are read, also those of a formula.
  if (event.defaultPrevented || !selection?.toString().includes('\n')) return;
  const range = selection.getRangeAt(0);
  // The range alone doesn't tell: after "select all" it lags behind an answer that grows.
  const isWhole = (formula: Element) => selection.containsNode(formula);
  const isPart = (formula: Element) =>
    selection.containsNode(formula, true) && holdsSigns(range, formula);
  const formulas = [...document.querySelectorAll(RAISED)].filter(
    (formula) => isWhole(formula) || isPart(formula),
  );
  if (formulas.length === 0) return;

  // Sources take less room, so the browser pulls back what is scrolled: the answer, or a wide formula.
  const scrolled = [...document.querySelectorAll('*')]
    .map((element) => ({ element, left: element.scrollLeft, top: element.scrollTop }))
    .filter(({ left, top }) => left || top);
  // Half a source says nothing: a formula in which the selection begins or ends is taken whole. Asked
  // between two changes to the page, the browser would lay it out anew for each formula.
  for (const formula of formulas.filter((formula) => !isWhole(formula))) {
    if (formula.contains(range.startContainer)) range.setStartBefore(formula);
    if (formula.contains(range.endContainer)) range.setEndAfter(formula);
  }
  const drawings = formulas.map((formula) => {
    const source = formula.parentElement?.querySelector('annotation')?.textContent ?? '';
    const drawing = [...formula.childNodes];
    formula.replaceChildren(source.trim());
    return () => formula.replaceChildren(...drawing);
  });
  if (document.execCommand('copy')) event.preventDefault();
  for (const drawAgain of drawings) drawAgain();
  for (const { element, left, top } of scrolled) element.scrollTo(left, top);
}

/** A selection that reaches just up to a formula may also end inside, before its first sign. */
function holdsSigns(range: Range, formula: Element): boolean {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const part = document.createRange();
  part.selectNodeContents(formula);
  if (formula.contains(startContainer)) part.setStart(startContainer, startOffset);
  if (formula.contains(endContainer)) part.setEnd(endContainer, endOffset);
  return part.toString() !== '';
}
