/** As much of a node of the Markdown tree as is needed here. */
export interface MarkdownNode {
  type: string;
  value?: string;
  children?: MarkdownNode[];
}
