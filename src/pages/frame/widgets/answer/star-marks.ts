import {
  type Construct,
  characterOf,
  type ParserEvent,
  type Parsing,
  type Point,
  parserExtension,
  type Token,
} from './parser-extension';

const STAR = 42;
/** No marked words end behind these: "f(**kwargs)". */
const BEFORE_WORDS = /(^|[\s\p{Ps}\p{Pi}])$/u;
/** And none begin before these: "COUNT(*)", or a name made secret, "张**，". */
const AFTER_WORDS = /[\s\p{Pe}\p{Pf}，。、；：！？]/u;
/** Before a number stands a power, "2**10" or "n**2". In "P99**50ms**" it is a name that ends. */
const BASE = /(?<![A-Za-z\d.])(?:[a-z]|[\d.]+)$/;
const EXPONENT = /\d/;
/**
 * One star more often belongs to code or a product than to slanted words: "int*", "src/*.ts",
 * "流量*转化率*客单价". So it only opens where words can begin, and closes where they can end.
 */
const OPENS_ALONE = /(^|[\s\p{Ps}\p{Pi}，。、；：！？])[^.,;]$/u;
const GOES_ON = /[\p{L}\d(]/u;

/** One star or several, beside each other. */
interface Stars extends Token {
  opens: boolean;
  closes: boolean;
}

/**
 * A model writes bold words between two marks, whatever stands beside them, so marks pair in the order
 * in which they come. Markdown's own rule expects blanks between words, which Chinese doesn't have.
 * Where a text still grows, its end closes what is open, so that no word changes its look afterwards.
 */
export function starMarks(growsAt: number | undefined) {
  const stars: Construct = {
    tokenize(effects, ok) {
      const start = this.events[0]?.[1].start ?? this.now();
      const before = this.sliceSerialize({ start, end: this.now() });
      effects.enter('stars');
      return function read(code) {
        if (code === STAR) {
          effects.consume(code);
          return read;
        }
        const token = effects.exit('stars');
        // So many are a line, or a model that is stuck: marks within marks would exhaust the parser.
        if (sizeOf(token) >= 50) return ok(code);
        // At the end, one star may still get its second, and then it closes no slanted words.
        const mayGrow = sizeOf(token) === 1 && token.end.offset === growsAt;
        const { opens, closes } = roles(before, sizeOf(token), characterOf(code));
        Object.assign(token, { opens, closes: closes && !mayGrow });
        return ok(code);
      };
    },
    resolveAll(events, parsing) {
      const read: ParserEvent[] = [];
      for (const event of events) {
        read.push(event);
        if (event[0] === 'exit' && isStars(event[1]) && event[1].closes) closeWords(read, parsing);
      }
      if (read.at(-1)?.[1].end.offset === growsAt) closeAtEnd(read, parsing);
      // The parser goes on with the list that it gave.
      events.length = 0;
      for (const event of read) {
        if (isStars(event[1])) event[1].type = 'data';
        events.push(event);
      }
      return events;
    },
  };
  return parserExtension({ text: { [STAR]: stars }, insideSpan: { null: [stars] } });
}

function roles(before: string, size: number, after: string): Pick<Stars, 'opens' | 'closes'> {
  const isPower = BASE.test(before) && EXPONENT.test(after);
  return {
    opens: !AFTER_WORDS.test(after) && (size > 1 ? !isPower : OPENS_ALONE.test(before + after)),
    closes: !BEFORE_WORDS.test(before) && (size > 1 ? !isPower : !GOES_ON.test(after)),
  };
}

/**
 * Gathers the words between the last mark and the one that opens them. Two stars make them bold, one
 * slants them, and three do both.
 */
function closeWords(events: ParserEvent[], parsing: Parsing): void {
  const closing = events.at(-1)?.[1];
  while (closing && sizeOf(closing) > 0) {
    const at = openingFor(sizeOf(closing), events.slice(0, -2));
    const opening = events[at]?.[1];
    if (!opening) return;
    const stars = Math.min(2, sizeOf(opening), sizeOf(closing));
    const start = moved(opening.start, sizeOf(opening) - stars);
    const end = moved(closing.start, stars);
    opening.end = start;
    closing.start = end;
    const words = { type: stars === 2 ? 'strong' : 'emphasis', start, end };
    let inside = events.slice(at + 1, -2);
    for (const { resolveAll } of parsing.parser.constructs.insideSpan.null) {
      inside = resolveAll(inside, parsing);
    }
    inside = [['enter', words, parsing], ...inside, ['exit', words, parsing]];
    events.splice(at + 1, events.length - at - 3, ...inside);
  }
}

/** Bold words that are complete, or begin anew, leave an earlier mark without a partner. */
function openingFor(size: number, events: ParserEvent[]): number {
  const at = events.findLastIndex(([, token]) =>
    size === 2 ? token.type === 'strong' || opens(token, 2) : opens(token, 1),
  );
  const opening = events[at]?.[1];
  const isPartner = opening && isStars(opening) && !(size === 1 && sizeOf(opening) === 2);
  return isPartner ? at : -1;
}

/**
 * A mark at the very end may still get its second star, or its words. Until then it isn't drawn: the
 * tree takes no token of a type that it doesn't know.
 */
function closeAtEnd(events: ParserEvent[], parsing: Parsing): void {
  const last = events.at(-1)?.[1];
  if (last && isStars(last)) last.type = 'unfinishedMark';
  const opening = events[openingFor(2, events)]?.[1];
  if (!opening) return;
  const start = parsing.now();
  const closing = { type: 'stars', start, end: moved(start, sizeOf(opening)) };
  events.push(['enter', closing, parsing], ['exit', closing, parsing]);
  closeWords(events, parsing);
  events.splice(-2);
}

function isStars(token: Token): token is Stars {
  return token.type === 'stars';
}

function opens(token: Token, size: number): boolean {
  return isStars(token) && token.opens && sizeOf(token) >= size;
}

function sizeOf({ start, end }: Token): number {
  return end.offset - start.offset;
}

function moved(point: Point, by: number): Point {
  const { offset, column, _bufferIndex } = point;
  return { ...point, offset: offset + by, column: column + by, _bufferIndex: _bufferIndex + by };
}
