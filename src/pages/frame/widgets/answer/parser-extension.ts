/** Changes how Markdown is read, as a plugin of its own. */
export function parserExtension(extension: object) {
  return function remarkParserExtension(this: { data(): object }): void {
    const parser: { micromarkExtensions?: object[] } = this.data();
    parser.micromarkExtensions ??= [];
    parser.micromarkExtensions.push(extension);
  };
}
