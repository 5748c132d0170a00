/*
 * Builds the parser extension for a backtick run that is still unclosed where a growing text ends.
 * The steps mark the run, then the words and line endings behind it, and at the end of input
 * accept them as code only if that end is `growsAt`.
 */
import { type Code, type Construct, parserExtension, type Step } from './parser-extension';

const BACKTICK = 96;

const isLineEnding = (char: Code): boolean => char !== null && char < -2;

/** Where a text still grows, code whose other mark hasn't arrived is drawn as code already. */
export function openCode(growsAt: number | undefined) {
  // Tried after the parser's own constructs, so code that is already closed never gets here.
  const code: Construct = {
    add: 'after',
    // Keeps a failed run from being tried again from its second backtick, as a shorter one.
    previous: (char) => char !== BACKTICK,
    tokenize(effects, ok, nok) {
      // With `growsAt` undefined no offset matches, so a finished text keeps its backticks.
      const end: Step = (char) => (this.now().offset === growsAt ? ok(char) : nok(char));
      const marks: Step = (char) => {
        if (char === BACKTICK) {
          effects.consume(char);
          return marks;
        }
        effects.exit('codeTextSequence');
        if (char === null) return end(char);
        effects.enter('codeText');
        return line(char);
      };
      const line: Step = (char) => {
        if (char === null) {
          effects.exit('codeText');
          return end(char);
        }
        effects.enter(isLineEnding(char) ? 'lineEnding' : 'codeTextData');
        effects.consume(char);
        if (!isLineEnding(char)) return words;
        effects.exit('lineEnding');
        return line;
      };
      /** One token for a whole line: each costs more than its characters. */
      const words: Step = (char) => {
        if (char !== null && !isLineEnding(char)) {
          effects.consume(char);
          return words;
        }
        effects.exit('codeTextData');
        return line(char);
      };
      return (char) => {
        effects.enter('codeTextSequence');
        return marks(char);
      };
    },
  };
  return parserExtension({ text: { [BACKTICK]: code } });
}
