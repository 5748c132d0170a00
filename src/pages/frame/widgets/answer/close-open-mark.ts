/** As much of a node of the Markdown tree as is needed here. */
interface MarkdownNode {
  type: string;
  value?: string;
  children?: MarkdownNode[];
}

/** A mark whose other half hasn't arrived; not the power in "2**10", nor the product in "a * b". */
const OPEN_BOLD = /(?<![\w*])\*\*(?!\s)([^*]*)\*?$/;
const OPEN_CODE = /`([^`]*)$/;

/**
 * While a text grows, a mark that is still open at its end is drawn as it will be once it is closed,
 * so that no word moves or changes its colour afterwards.
 */
export function remarkCloseOpenMark() {
  return closeOpenMark;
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
  if (!open?.[1]) return;
  const text = { type: 'text', value: open[1] };
  children.push(code ? { ...text, type: 'inlineCode' } : { type: 'strong', children: [text] });
}
