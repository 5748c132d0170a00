/** A character's number; below zero, or none at all, where a line or the text ends. */
export type Code = number | null;
export type Step = (code: Code) => Step | undefined;

/** Changes how Markdown is read, as a plugin of its own. */
export function parserExtension(extension: object) {
  return function remarkParserExtension(this: { data(): object }): void {
    const parser: { micromarkExtensions?: object[] } = this.data();
    parser.micromarkExtensions ??= [];
    parser.micromarkExtensions.push(extension);
  };
}

export function isCharacter(code: Code, kind: RegExp): boolean {
  return code !== null && code > 0 && kind.test(String.fromCharCode(code));
}
