import type { MarkdownNode } from './markdown-node';

/** A cell can't hold lines in Markdown, so models break them as HTML does. */
const CELL_LINE_END = /<br\s*\/?>/i;

/** Each line of an answer is one that a reader sees, also in a list. */
export function remarkLineBreaks() {
  return (tree: MarkdownNode): void => breakLines(tree, /\n/);
}

function breakLines(node: MarkdownNode, lineEnd: RegExp): void {
  if (!node.children) return;
  node.children = node.children.flatMap((child) => {
    if (child.type !== 'text') {
      breakLines(child, child.type === 'tableCell' ? CELL_LINE_END : lineEnd);
      return child;
    }
    const [first = '', ...lines] = child.value?.split(lineEnd) ?? [];
    if (lines.length === 0) return child;
    const textOf = (value: string) => ({ type: 'text', value });
    return [textOf(first), ...lines.flatMap((line) => [{ type: 'break' }, textOf(line)])];
  });
}
