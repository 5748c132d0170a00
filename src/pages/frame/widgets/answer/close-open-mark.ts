/** As much of a node of the Markdown tree as is needed here. */
interface MarkdownNode {
  type: string;
  value?: string | undefined;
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
  if (last.type === 'text') closeOpenCode(children, last);
  else closeOpenMark(last);
  closeOpenBold(children);
  if (last.type === 'text') last.value = last.value?.replace(/\*$/, '');
}

function closeOpenCode(children: MarkdownNode[], last: MarkdownNode): void {
  const open = OPEN_CODE.exec(last.value ?? '');
  if (!open) return;
  last.value = last.value?.slice(0, open.index);
  if (open[1]) children.push({ type: 'inlineCode', value: open[1] });
}

/** Bold words can hold code and formulas. */
function closeOpenBold(children: MarkdownNode[]): void {
  const isOpen = ({ type, value = '' }: MarkdownNode) => type === 'text' && OPEN_BOLD.test(value);
  const at = children.findLastIndex((node) => node.type === 'strong' || isOpen(node));
  const text = children[at];
  const open = OPEN_BOLD.exec(text?.value ?? '');
  if (!text || !open) return;
  text.value = text.value?.slice(0, open.index);
  const words = [{ type: 'text', value: open[1] ?? '' }, ...children.splice(at + 1)];
  if (words.some(({ value }) => value)) children.push({ type: 'strong', children: words });
}
