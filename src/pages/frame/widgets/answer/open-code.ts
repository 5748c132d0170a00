import { type Construct, parserExtension, type Step } from './parser-extension';

const BACKTICK = 96;

/** Where a text still grows, code whose other mark hasn't arrived is drawn as code already. */
export function openCode(growsAt: number | undefined) {
  const code: Construct = {
    add: 'after',
    previous: (char) => char !== BACKTICK,
    tokenize(effects, ok, nok) {
      const take = (type: string, next: Step): Step => {
        return (char) => {
          effects.enter(type);
          effects.consume(char);
          effects.exit(type);
          return next;
        };
      };
      const end: Step = (char) => (this.now().offset === growsAt ? ok(char) : nok(char));
      const words: Step = (char) => {
        if (char !== null) return take(char < -2 ? 'lineEnding' : 'codeTextData', words)(char);
        effects.exit('codeText');
        return end(char);
      };
      const marks: Step = (char) => {
        if (char === BACKTICK) return take('codeTextSequence', marks)(char);
        if (char === null) return end(char);
        effects.enter('codeText');
        return words(char);
      };
      return marks;
    },
  };
  return parserExtension({ text: { [BACKTICK]: code } });
}
