const FENCE = /^\s*(`{3,}|~{3,}|\$\$(?!.*\$))/;
/** After a blank line, these still belong to the list or the quotation above. */
const GOES_ON = /^(\s|[-+*>]|\d)/;

/**
 * Cuts Markdown where the pieces read the same alone as together. Of a streaming answer only the
 * last piece changes, so a new word costs the same however long the answer has grown.
 */
export function markdownBlocks(text: string): string[] {
  const blocks: string[][] = [];
  let openFence = '';
  let followsBlank = false;
  for (const line of text.split('\n')) {
    const block = blocks.at(-1);
    if (!block || (followsBlank && !openFence && line && !GOES_ON.test(line))) blocks.push([line]);
    else block.push(line);
    const fence = FENCE.exec(line)?.[1];
    if (!openFence) openFence = fence ?? '';
    else if (fence?.startsWith(openFence)) openFence = '';
    followsBlank = line.trim() === '';
  }
  return blocks.map((lines) => lines.join('\n').trimEnd()).filter(Boolean);
}
