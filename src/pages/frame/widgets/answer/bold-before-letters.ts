import { type Code, isCharacter, type Step } from './parser-extension';

const ASTERISK = 42;
/** What marked words end in: "10w+", "99.9%", "C#". A bracket that opens, or a comma, begins "**kwargs". */
const END_OF_WORDS = /[%+#)"'”’]/;
const LETTER = /[a-z]/i;

/** As much of the Markdown parser as is needed here. */
interface Parsing {
  previous: Code;
  events: [string, { start: { offset: number }; end: { offset: number }; _close?: boolean }][];
}

interface Construct {
  tokenize(this: Parsing, effects: object, ok: Step, nok: Step): Step;
}

interface Extension {
  text?: Record<number, Construct>;
}

/**
 * For Markdown, the second mark in "支撑**10w+**QPS" can only begin bold words, since it stands between
 * a sign and a letter. Here it can end them too. It builds on the reader of marks that is there already.
 */
export function remarkBoldBeforeLetters(this: { data(): object }): void {
  const { micromarkExtensions: extensions = [] }: { micromarkExtensions?: Extension[] } =
    this.data();
  const marks = extensions.findLast(({ text }) => text?.[ASTERISK])?.text?.[ASTERISK];
  if (!marks) return;
  extensions.push({
    text: {
      [ASTERISK]: {
        ...marks,
        tokenize(effects, ok, nok) {
          const endsWords = isCharacter(this.previous, END_OF_WORDS);
          const afterMark: Step = (next) => {
            const mark = this.events.at(-1)?.[1];
            const isBold = mark && mark.end.offset - mark.start.offset > 1;
            if (isBold && endsWords && isCharacter(next, LETTER)) mark._close = true;
            return ok(next);
          };
          return marks.tokenize.call(this, effects, afterMark, nok);
        },
      },
    },
  });
}
