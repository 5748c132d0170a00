/** A run of Chinese characters, or a Latin word with what belongs to one: "Node.js", "C#", "don't". */
const WORD = /([\u4e00-\u9fff\u3400-\u4dbf]+|[\w.@#$%&]+(?:[-'][A-Za-z]+)*)/;

interface Token {
  text: string;
  /** It can be clicked into the question. What stands between the words is only shown. */
  isWord: boolean;
}

export function tokensOf(text: string): Token[] {
  return text
    .split(WORD)
    .map((part, index) => ({ text: part, isWord: index % 2 === 1 }))
    .filter((token) => token.text !== '');
}
