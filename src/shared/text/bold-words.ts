/**
 * A model marks bold words with stars, also where its text isn't drawn as Markdown: "**拆包**：按路由".
 * Others have to stay: of powers ("2**10"), of secret names and figures ("王**，138****0000",
 * "**银行、**证券"), of formulas ("f^{**}") and of code ("f(**options)").
 */
const BOLD_WORDS =
  /(?<![*{]|\w(?=\*{2,3}\d))\*{2,3}(?![\s*，。、；])((?:[^*\n`]|`[^`\n]*`|\*(?!\*))+)(?<![\s(、]|\w(?=\*{2,3}\d))\*{2,3}(?!\*)/;

/** Code within a line, or in lines of its own, where the end may be missing. Its stars are its own. */
const CODE = /```[\s\S]*?(?:```|$)|`[^`\n]*`/;
const CODE_OR_BOLD_WORDS = new RegExp(`${CODE.source}|${BOLD_WORDS.source}`, 'g');

/** The text in pieces, of which every second one is bold. */
export function boldPieces(text: string): string[] {
  return text.split(BOLD_WORDS);
}

export function withoutBoldMarks(text: string): string {
  return text.replace(CODE_OR_BOLD_WORDS, (marked, words = marked) => words);
}
