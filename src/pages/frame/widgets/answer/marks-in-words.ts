import { type Code, isCharacter, parserExtension, type Step } from './parser-extension';

const IN_WORDS = /[a-z\d]/i;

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
      const before = isCharacter(this.previous, IN_WORDS);
      let mark = '';
      return function read(code) {
        if (!mark) effects.enter('data');
        if (code && (!mark || code === codeOf(mark))) {
          effects.consume(code);
          mark += String.fromCharCode(code);
          return read;
        }
        effects.exit('data');
        return isPlain(before, mark, isCharacter(code, IN_WORDS)) ? ok(code) : nok(code);
      };
    },
  };
}

function codeOf(char: string): number {
  return char.charCodeAt(0);
}
