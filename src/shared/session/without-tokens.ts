/** What stands in a text where a token stood. */
const REMOVED = '[token]';

/** A value this long after the word "token" is a token, not a sentence about one. */
const PATTERNS: readonly (readonly [RegExp, string])[] = [
  [/\beyJ[\w-]{8,}\.[\w-]+(?:\.[\w-]*)?/g, REMOVED],
  [/\b(bearer\s+)[^\s"'`,;]{8,}/gi, `$1${REMOVED}`],
  [/(token["'`]?\s*[:=]\s*["'`]?)[^\s"'`,;&}]{16,}/gi, `$1${REMOVED}`],
];

/**
 * A text without the tokens that let somebody act as the user. Reports and logged exceptions pass
 * through here, because a failed request may quote its own headers.
 */
export function withoutTokens(text: string): string {
  return PATTERNS.reduce((rest, [pattern, stand]) => rest.replace(pattern, stand), text);
}

/** A record as JSON text, without the tokens that it holds by name or inside a text. */
export function jsonWithoutTokens(record: unknown): string {
  return JSON.stringify(record, (name, value) => {
    if (typeof value !== 'string') return value;
    return /token$/i.test(name) ? REMOVED : withoutTokens(value);
  });
}
