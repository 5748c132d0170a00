/** As much of a node of the Markdown tree as is needed here. */
interface MarkdownNode {
  type: string;
  value?: string;
  children?: MarkdownNode[];
}

const BOLD = /\*\*(?=\S)([^*]+)\*\*/;
/** A mark whose other half hasn't arrived; not the power in "2**10", nor the product in "a * b". */
const OPEN_BOLD = /(?<![\w*])\*\*(?!\s)([^*]*)\*?$/;
const OPEN_CODE = /`([^`]*)$/;

/**
 * Markdown sees no emphasis in "**要点：**先说", because punctuation stands inside the mark and a letter
 * outside. In Chinese, which has no blanks, that is the usual case.
 *
 * While a text is `growing`, a mark that is still open at its end is drawn as it will be once it is
 * closed, so that no word moves or changes its colour afterwards.
 */
export function remarkMendEmphasis({ growing }: { growing: boolean }) {
  return (root: MarkdownNode): void => {
    mendBold(root);
    if (growing) closeOpenMark(root);
  };
}

function mendBold(parent: MarkdownNode): void {
  if (!parent.children) return;
  parent.children = parent.children.flatMap((node) => {
    mendBold(node);
    if (node.type !== 'text' || !node.value) return node;
    return node.value.split(BOLD).map((part, index) => (index % 2 ? bold(part) : text(part)));
  });
}

function closeOpenMark({ children = [] }: MarkdownNode): void {
  const [before, last] = [children.at(-2), children.at(-1)];
  if (!last) return;
  // With half of its closing mark, "**扩容*" reads as a star and words in italics.
  if (last.type === 'emphasis' && before?.value?.endsWith('*')) {
    before.value = before.value.slice(0, -1);
    last.type = 'strong';
  }
  if (last.type !== 'text' || !last.value) {
    closeOpenMark(last);
    return;
  }
  const code = OPEN_CODE.exec(last.value);
  const open = code ?? OPEN_BOLD.exec(last.value);
  last.value = open ? last.value.slice(0, open.index) : last.value.replace(/\*$/, '');
  if (open?.[1]) children.push(code ? { type: 'inlineCode', value: open[1] } : bold(open[1]));
}

const text = (value: string): MarkdownNode => ({ type: 'text', value });
const bold = (value: string): MarkdownNode => ({ type: 'strong', children: [text(value)] });
