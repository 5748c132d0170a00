const ENDS_IN_LATIN = /[A-Za-z0-9.?!,;:]$/;
const BEGINS_IN_LATIN = /^[A-Za-z0-9]/;

/**
 * Puts utterances one after the other. Recognisers deliver them without outer blanks, which is
 * right for Chinese and would run English words together.
 */
export function joinSpoken(...texts: readonly string[]): string {
  return texts.reduce(
    (soFar, next) =>
      ENDS_IN_LATIN.test(soFar) && BEGINS_IN_LATIN.test(next) ? `${soFar} ${next}` : soFar + next,
    '',
  );
}
