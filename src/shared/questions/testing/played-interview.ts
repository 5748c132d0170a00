/*
 * Plays a scripted interview against the real turn machine on a clock of its own, so that seconds
 * of talk pass without waiting. The constructor does it all: every line becomes dated events on an
 * agenda, #runFor hands them to the machine in order of time, and the commands it returns go
 * through #obey, which plays the server and schedules its replies as further events. Each round
 * that is asked is kept with its lines, and faultOf afterwards only reads these records. Lines are
 * told apart by identity, so faultOf needs the very objects that the constructor got.
 */
import { joinSpoken } from '#shared/questions/join-spoken';
import { QuestionTurnMachine } from '#shared/questions/turn/machine';
import type { TurnCommand } from '#shared/questions/turn/records';
import { DEFAULT_TURN_CONFIG } from '#shared/questions/turn-config';
import { type Recogniser, type SpokenLine, speechMs, wordsOf, written } from './spoken-lines';

const TICK_MS = 50;
const SPEECH_HEARD_MS = 250;
const PARTIAL_EVERY_MS = 250;
const PARTIAL_LAG_MS = 275;
const TURN_MODEL_MS = 380;
const SERVER_CHECK_MS = 450;
const SERVER_SKIPS_MS = 700;
const ANSWER_BEGINS_MS = 1200;
const BREATH_MS = 1250;
/** The user reads the beginning of an answer before speaking, and speaks without one after a while. */
const READING_MS = 1500;
const PATIENCE_MS = 7000;
const ANSWERING_MS = 14_000;
const LATE_MS = 3000;

export type Fault = 'late' | 'missed' | 'in halves' | 'taken';

interface Heard {
  key: string;
  text: string;
  line: SpokenLine;
}

interface Asked {
  atMs: number;
  round: number;
  text: string;
  lines: SpokenLine[];
}

/** An interviewer who speaks to the turn machine, a careful server, and a user who answers. */
export class PlayedInterview {
  readonly #recogniser: Recogniser;
  readonly #machine: QuestionTurnMachine;
  readonly #heard: Heard[] = [];
  readonly #asked: Asked[] = [];
  readonly #endsMs = new Map<SpokenLine, number>();
  readonly #agenda: { atMs: number; run: () => TurnCommand[] }[] = [];
  #now = 0;

  constructor(lines: readonly SpokenLine[], recogniser: Recogniser) {
    this.#recogniser = recogniser;
    let rounds = 0;
    this.#machine = new QuestionTurnMachine({ ...DEFAULT_TURN_CONFIG }, () => ++rounds);
    for (const line of lines) {
      this.#say(line);
      if (line.asks) this.#answer(line);
      else this.#runFor(BREATH_MS);
    }
    // The last line may be a statement, with just a breath after it: the server's reply to it may
    // still have to come in.
    this.#runFor(PATIENCE_MS);
  }

  /**
   * Gives undefined if all went well. A statement is 'taken' only if some round holds no asking
   * line at all; one swept into a question's round isn't a fault.
   */
  faultOf(line: SpokenLine): Fault | undefined {
    const asked = this.#askedAbout(line);
    if (!line.asks) {
      const isAlone = asked.some(({ lines }) => lines.every(({ asks }) => !asks));
      return isAlone ? 'taken' : undefined;
    }
    if (asked.length === 0) return 'missed';
    // The earliest round with every core counts, so a later repeat can't make a line late. With
    // the cores 他不听 and 怎么办, a round of 如果他不听 alone leaves the line 'in halves'.
    const whole = asked.find(({ text }) =>
      line.core.every((words) => wordsOf(text).includes(words)),
    );
    if (!whole) return 'in halves';
    return whole.atMs - (this.#endsMs.get(line) ?? 0) > LATE_MS ? 'late' : undefined;
  }

  #askedAbout(line: SpokenLine): Asked[] {
    return this.#asked.filter(({ lines }) => lines.includes(line));
  }

  #say(line: SpokenLine): void {
    for (const [at, part] of line.parts.entries()) {
      this.#runFor(line.pausesMs[at - 1] ?? 0);
      this.#speak(line, part, at === line.parts.length - 1);
    }
    this.#endsMs.set(line, this.#now);
  }

  #speak(line: SpokenLine, part: string, isLast: boolean): void {
    const machine = this.#machine;
    const text = written(part, isLast, this.#recogniser);
    const key = `${this.#heard.length}`;
    this.#heard.push({ key, text, line });
    const [beginMs, durationMs] = [this.#now, speechMs(part)];
    const endMs = beginMs + durationMs;

    this.#in(SPEECH_HEARD_MS, (now) => machine.speechStart(now));
    // Runs one step past the end, so that the last partial has the whole text: 400 ms of speech
    // give the shares 250/400 = 0.625 and 1, shown 525 and 675 ms after the beginning.
    for (
      let saidMs = PARTIAL_EVERY_MS;
      saidMs < durationMs + PARTIAL_EVERY_MS;
      saidMs += PARTIAL_EVERY_MS
    ) {
      const share = Math.min(1, saidMs / durationMs);
      this.#in(share * durationMs + PARTIAL_LAG_MS, (now) =>
        machine.partial(key, begun(text, share), now),
      );
    }
    this.#in(durationMs + DEFAULT_TURN_CONFIG.interviewerOffMs, (now) => machine.speechEnd(now));
    this.#in(durationMs + TURN_MODEL_MS, (now) =>
      machine.turnProb(line.asks && isLast ? 0.7 : 0.35, now),
    );
    const final = { key, text, beginMs, endMs, asr: { session: 'interview', beginMs, endMs } };
    // Falls due after this method has run its time, during the pause or breath that follows. With
    // a finalMs of 350 it comes before the turn model's 380 ms, with 850 after it.
    this.#in(durationMs + this.#recogniser.finalMs, (now) => machine.sentence(final, now));
    this.#runFor(durationMs);
  }

  #answer(line: SpokenLine): void {
    const endMs = this.#now;
    this.#runFor(READING_MS);
    const hasRead = ({ atMs }: Asked): boolean => atMs + READING_MS <= this.#now;
    // If a round is asked 2000 ms after the end, the user speaks at 3500; without one, at 7000.
    while (this.#now < endMs + PATIENCE_MS && !this.#askedAbout(line).some(hasRead)) {
      this.#runFor(TICK_MS);
    }
    const speaksMs = this.#now;
    this.#in(600, (now) => this.#machine.speakerChange(now, speaksMs));
    this.#runFor(ANSWERING_MS);
  }

  #obey(commands: readonly TurnCommand[]): void {
    for (const command of commands) {
      if (command.type === 'detect') this.#check(command.keys);
      if (command.type === 'commit') this.#ask(command, this.#linesOf(command.keys));
      if (command.type === 'regenerate') {
        const before = this.#asked.findLast(({ round }) => round === command.round);
        const added = this.#heard.slice(-3).filter(({ text }) => command.text.includes(text));
        this.#ask(command, [...(before?.lines ?? []), ...added.map(({ line }) => line)]);
      }
    }
  }

  /** The server waits for the rest where the case was told, but nothing asked about it yet. */
  #ask({ round, text }: { round: number; text: string }, lines: SpokenLine[]): void {
    this.#asked.push({ atMs: this.#now, round, text, lines });
    const question = lines.at(-1)?.asks ? lines.at(-1)?.core.at(-1) : undefined;
    if (question && !wordsOf(text).includes(question)) {
      this.#in(SERVER_SKIPS_MS, (now) => this.#machine.answerSkipped(round, 'incomplete', now));
    } else {
      this.#in(ANSWER_BEGINS_MS, (now) => {
        this.#machine.answerStarted(round, now);
        return [];
      });
    }
  }

  /** The server picks out what asks. */
  #check(keys: string[]): void {
    const asking = this.#heard.filter(({ key, line }) => keys.includes(key) && line.asks);
    const question = joinSpoken(...asking.map(({ text }) => text));
    this.#in(SERVER_CHECK_MS, (now) =>
      this.#machine.detectResult(keys, question !== '', question, now),
    );
  }

  #linesOf(keys: string[]): SpokenLine[] {
    return this.#heard.filter(({ key }) => keys.includes(key)).map(({ line }) => line);
  }

  #in(delayMs: number, run: (now: number) => TurnCommand[]): void {
    const atMs = Math.round(this.#now + delayMs);
    this.#agenda.push({ atMs, run: () => run(atMs) });
    this.#agenda.sort((one, other) => one.atMs - other.atMs);
  }

  #runFor(ms: number): void {
    const endMs = this.#now + ms;
    while (this.#now < endMs) {
      // Ticks fall on multiples of 50, however long the run: from 1275 the next is 1300, unless
      // endMs comes first.
      const tickMs = Math.min(endMs, (Math.floor(this.#now / TICK_MS) + 1) * TICK_MS);
      // The agenda is read afresh each time, since obeying one event may schedule another that is
      // due before the same tick.
      for (let next = this.#agenda[0]; next && next.atMs <= tickMs; next = this.#agenda[0]) {
        this.#agenda.shift();
        this.#now = next.atMs;
        this.#obey(next.run());
      }
      this.#now = tickMs;
      this.#obey(this.#machine.tick(tickMs));
    }
  }
}

/** What a recogniser shows while somebody is still speaking: no half words, and no mark at the end. */
function begun(text: string, share: number): string {
  // Half of 'Tell me about' is 'Tell m'; the cut word goes, then the blank, and 'Tell' is left.
  const said = text.slice(0, Math.max(1, Math.floor(text.length * share)));
  const words = share < 1 ? said.replace(/(?<=\s)[a-z]+$/i, '') : said;
  return words.replace(/[，。？,.?\s]+$/, '');
}
