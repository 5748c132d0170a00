/**
 * Removes markers such as "[K12]" from prose and leaves fenced code as it is. The group in this
 * pattern makes split keep the fences, which therefore land at the odd indexes, and only the parts
 * between them are cleaned.
 */
const FENCED_CODE = /(```[\s\S]*?```)/;
const MARKER = /([ \t\u3000]*)\[K[1-9]\d{0,2}\]([ \t\u3000]*)([。！？!?；;，,、：:]?)/g;
const PUNCTUATION = /[。！？!?；;，,、：:]/;
const CJK = /[\u3400-\u9fff]/;

/** Takes "[K1]" out of running text, so that no stray blank or doubled punctuation stays behind. */
export function stripCitationMarkers(text: string): string {
  return text
    .split(FENCED_CODE)
    .map((part, index) => (index % 2 === 1 ? part : stripFromProse(part)))
    .join('');
}

function stripFromProse(prose: string): string {
  return prose.replace(MARKER, (whole, left: string, right: string, mark: string, at: number) => {
    const [before, after] = [prose.charAt(at - 1), prose.charAt(at + whole.length)];
    // The marker's own mark goes too: "好。[K1]。" becomes "好。".
    if (PUNCTUATION.test(before)) return '';
    if (mark) return mark;
    // `before` is empty at the start of a part, where no blank may remain; between two CJK
    // characters none is wanted either.
    if (!before.trim() || (CJK.test(before) && CJK.test(after))) return '';
    // Blanks on both sides shrink to one: "see [K1] this" becomes "see this".
    return left || right ? ' ' : '';
  });
}
