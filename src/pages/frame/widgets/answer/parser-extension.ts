/** A character's number; below zero, or none at all, where a line or the text ends. */
export type Code = number | null;
export type Step = (code: Code) => Step | undefined;

/** As much of the Markdown parser as is needed here. */
export interface Point {
  offset: number;
  column: number;
  _bufferIndex: number;
}

export interface Token {
  type: string;
  start: Point;
  end: Point;
}

export type ParserEvent = ['enter' | 'exit', Token, Parsing];
export type Resolve = (events: ParserEvent[], parsing: Parsing) => ParserEvent[];

export interface Parsing {
  previous: Code;
  events: ParserEvent[];
  now(): Point;
  sliceSerialize(range: Pick<Token, 'start' | 'end'>): string;
  parser: { constructs: { insideSpan: { null: { resolveAll: Resolve }[] } } };
}

export interface Effects {
  enter(type: string): Token;
  consume(code: Code): void;
  exit(type: string): Token;
}

export interface Construct {
  tokenize(this: Parsing, effects: Effects, ok: Step, nok: Step): Step;
  resolveAll?: Resolve;
  /** Whether it can begin behind this character. */
  previous?(code: Code): boolean;
  /** Without it, a construct is tried before the parser's own. */
  add?: 'after';
}

/** Changes how Markdown is read, as a plugin of its own. */
export function parserExtension(extension: object) {
  return function remarkParserExtension(this: { data(): object }): void {
    const parser: { micromarkExtensions?: object[] } = this.data();
    parser.micromarkExtensions ??= [];
    parser.micromarkExtensions.push(extension);
  };
}

/** Where a line or the text ends, this is a blank. */
export function characterOf(code: Code): string {
  return code !== null && code > 0 ? String.fromCharCode(code) : ' ';
}
