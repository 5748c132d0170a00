/** Sizes and likenesses of recognised texts. Lengths count UTF-16 code units. */

const PUNCT = /[\s，,。.？?！!、；;：:“”"'‘’（）()…—-]/g;

/** The text without white space and punctuation; letter case stays. */
export function bareText(text: string): string {
  return text.replace(PUNCT, '');
}

/** The form in which two texts are compared, and looked up in word lists. */
export function foldedText(text: string): string {
  return bareText(text).toLowerCase();
}

/**
 * The text as the rules read it: "啥" is "什么" for them, "咋" is "怎么", and "讲1讲" is "讲一讲". A mark
 * at its beginning belongs to the sentence before.
 */
export function plain(text: string): string {
  return text
    .trim()
    .replace(/^[\s，,。.？?！!]+(?=[\p{L}\p{N}])/u, '')
    .replaceAll('啥', '什么')
    .replaceAll('咋', '怎么')
    .replace(/(?<!\d)1(?=[个件段]|下(?!子))|(?<=([说讲聊谈]))1(?=\1)/g, '一')
    .replace(/(?<!\d)2(?=个)/g, '两');
}

/** The key under which a question that was asked before is recognised. */
export function normalizeQuestion(text: string): string {
  return plain(text)
    .toLowerCase()
    .replace(/\s/g, '')
    .replace(/(?<![。?？!！,，.])[。?？!！,，.]+$/, '');
}

/** The edit distance as a share of the longer text: 0 for the same words, 1 for none in common. */
export function textDistance(first: string, second: string): number {
  const [a, b] = [foldedText(first), foldedText(second)];
  if (!a && !b) return 0;
  const row = Uint32Array.from({ length: b.length + 1 }, (_, j) => j);
  for (let i = 1; i <= a.length; i++) {
    let diagonal = i - 1;
    let left = i;
    for (let j = 1; j <= b.length; j++) {
      const above = row[j] ?? 0;
      left = Math.min(above + 1, left + 1, diagonal + (a[i - 1] === b[j - 1] ? 0 : 1));
      row[j] = left;
      diagonal = above;
    }
  }
  return (b ? (row[b.length] ?? 0) : a.length) / Math.max(a.length, b.length);
}

/** The longest common subsequence as a share of the longer text; 0 when either is empty. */
export function echoSimilarity(first: string, second: string): number {
  const [a, b] = [foldedText(first), foldedText(second)];
  if (!a || !b) return 0;
  const row = new Uint32Array(b.length + 1);
  for (let i = 1; i <= a.length; i++) {
    let diagonal = 0;
    let left = 0;
    for (let j = 1; j <= b.length; j++) {
      const above = row[j] ?? 0;
      left = a[i - 1] === b[j - 1] ? diagonal + 1 : Math.max(above, left);
      row[j] = left;
      diagonal = above;
    }
  }
  return (row[b.length] ?? 0) / Math.max(a.length, b.length);
}
