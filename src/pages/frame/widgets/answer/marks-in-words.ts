import { parserExtension } from './parser-extension';

/** A character's number; below zero, or none at all, where a line or the text ends. */
type Code = number | null;
type Step = (code: Code) => Step | undefined;

/** As much of the Markdown parser as is needed here. */
interface Effects {
  enter(type: 'data'): void;
  consume(code: Code): void;
  exit(type: 'data'): void;
}

interface Construct {
  tokenize(this: { previous: Code }, effects: Effects, ok: Step, nok: Step): Step;
}

const isProduct = (before: boolean, mark: string, after: boolean) =>
  mark === '*' && before && after;
const isName = (before: boolean, mark: string, after: boolean) =>
  mark === '__' && (before || after);

/**
 * Leaves the marks that belong to words: without them, "60*60*24" would read as another number, and
 * "__init__" as another name.
 */
export const remarkMarksInWords = parserExtension({
  text: { [codeOf('*')]: plainText(isProduct), [codeOf('_')]: plainText(isName) },
});

function plainText(isPlain: typeof isProduct): Construct {
  return {
    tokenize(effects, ok, nok) {
      const before = isInWord(this.previous);
      let mark = '';
      return function read(code) {
        if (!mark) effects.enter('data');
        if (code && (!mark || code === codeOf(mark))) {
          effects.consume(code);
          mark += String.fromCharCode(code);
          return read;
        }
        effects.exit('data');
        return isPlain(before, mark, isInWord(code)) ? ok(code) : nok(code);
      };
    },
  };
}

function codeOf(char: string): number {
  return char.charCodeAt(0);
}

const isInWord = (code: Code): boolean =>
  code !== null && code > 0 && /[a-z\d]/i.test(String.fromCharCode(code));
