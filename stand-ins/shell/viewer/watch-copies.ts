/** Runs in the pages. Only they can read what they copy: the browser keeps its clipboard to itself. */
declare function standInShellCopied(text: string): void;

const { writeText } = Clipboard.prototype;
Clipboard.prototype.writeText = async function (text) {
  await writeText.call(this, text);
  standInShellCopied(text);
};

for (const name of ['copy', 'cut'] as const) {
  window.addEventListener(name, ({ defaultPrevented, clipboardData }) => {
    const text = defaultPrevented ? clipboardData?.getData('text/plain') : `${getSelection()}`;
    if (text) standInShellCopied(text);
  });
}
