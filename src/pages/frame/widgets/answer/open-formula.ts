import type { MarkdownNode } from './markdown-node';

/**
 * While a text grows, its last formula would be drawn as an error again and again. Until its end has
 * arrived, its source stands there.
 */
export function remarkOpenFormula() {
  return (tree: MarkdownNode, source: object): void => {
    let last: MarkdownNode | undefined = tree;
    while (last?.children) last = last.children.at(-1);
    if (last?.type !== 'math' || String(source).endsWith('$$')) return;
    const text = { type: 'text', value: last.value };
    Object.assign(last, { type: 'paragraph', data: {}, children: [text] });
  };
}
