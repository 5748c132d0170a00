/** What stands in a text where a token stood. */
const REMOVED = '[token]';

/** A value this long after the word "token" is a token, not a sentence about one. */
const PATTERNS: readonly (readonly [RegExp, string])[] = [
  [/\beyJ[\w-]{8,}\.[\w-]+(?:\.[\w-]*)?/g, REMOVED],
  [/\b(bearer\s+)[^\s"'`,;]{8,}/gi, `$1${REMOVED}`],
  [/(token["'`]?\s*[:=]\s*["'`]?)[^\s"'`,;&}]{16,}/gi, `$1${REMOVED}`],
];

/**
 * A text without the tokens that let somebody act as the user. Everything that leaves the program
 * as a log line or a report passes through here, because a failed request may quote its own headers.
 */
export function withoutTokens(text: string): string {
  return PATTERNS.reduce((rest, [pattern, stand]) => rest.replace(pattern, stand), text);
}
