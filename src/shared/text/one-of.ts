/** A pattern for any of the words, which are patterns themselves and have blanks between them. */
export function oneOf(words: string): string {
  return `(?:${words.trim().replace(/\s+/g, '|')})`;
}
