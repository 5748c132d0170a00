import { type Construct, characterOf, parserExtension } from './parser-extension';

const UNDERSCORE = 95;
const IN_NAMES = /[a-z\d]/i;

/**
 * Leaves the underscores that belong to a name: otherwise "__init__" would read as bold words. So many that
 * they are a line to write on would exhaust the parser as marks within marks.
 */
const underscores: Construct = {
  tokenize(effects, ok, nok) {
    const before = characterOf(this.previous);
    effects.enter('data');
    let count = 0;
    return function read(code) {
      if (code === UNDERSCORE) {
        effects.consume(code);
        count++;
        return read;
      }
      effects.exit('data');
      const isName = count === 2 && IN_NAMES.test(before + characterOf(code));
      return isName || count >= 50 ? ok(code) : nok(code);
    };
  },
};

export const underscoredNames = parserExtension({ text: { [UNDERSCORE]: underscores } });
