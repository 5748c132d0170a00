/*
 * Turns partials, finals, speech edges, probabilities and server replies into commands, with one
 * open candidate at the centre. A strong final, or a settled partial on the early path, opens it;
 * later finals extend, correct or end it, and it is committed when its window or the silence runs
 * out. Weak finals wait for a check by the server instead, and a final can also join the last
 * round without becoming a candidate. The caller has to call tick regularly, because windows,
 * holds and silence run out only there.
 */
import { isCallTalk } from '#shared/questions/call-talk';
import type { AnswerSkippedEvent } from '#shared/questions/events';
import {
  continuesQuestion,
  isBackchannel,
  isComplete,
  isCorrection,
  isSupplement,
  questionScore,
} from '#shared/questions/text-rules';
import type { TurnConfig } from '#shared/questions/turn-config';
import { TurnCandidate, type TurnContext } from './candidate';
import { adjoins, type FollowOn, FollowOnWatch } from './follow-on';
import { Heard } from './heard';
import {
  type ClearReason,
  type CommitPath,
  cleared,
  keysOf,
  partOf,
  questionLength,
  type Trace,
  type TurnCommand,
  type TurnPart,
  type TurnSentence,
  type Verdict,
} from './records';
import { addsTo, editCommitted, hasOutgrownAnswer, mergeInto, TurnRounds } from './rounds';
import { WeakSentences } from './weak-sentences';

const isWholeQuestion = (text: string): boolean =>
  questionScore(text).level === 'STRONG' && isComplete(text);

/**
 * Decides from the interviewer's text and speech edges when a question has been asked. It has no
 * timer and does nothing itself: every input brings its time and returns what is to be done.
 */
export class QuestionTurnMachine {
  readonly #cfg: TurnConfig;
  readonly #heard = new Heard();
  /**
   * The helpers share one Heard and one config through this, so what the machine notes in them is
   * what the helpers go by.
   */
  readonly #context: TurnContext;
  readonly #rounds: TurnRounds;
  readonly #weak: WeakSentences;
  readonly #followOn: FollowOnWatch;
  /** Utterances that the early path must not take (again). */
  readonly #earlyUsed = new Set<string>();
  /**
   * At most one question is open at a time. While there is one, neither the early path nor the
   * weak check starts anything.
   */
  #candidate: TurnCandidate | undefined;
  #reportedBlockedKey: string | undefined;

  /** `cfg` is read at every use, so its owner may change it in place. */
  constructor(cfg: TurnConfig, allocateRound: () => number, trace: Trace = () => {}) {
    this.#cfg = cfg;
    this.#context = { cfg, heard: this.#heard, trace };
    this.#rounds = new TurnRounds(this.#context, allocateRound);
    this.#weak = new WeakSentences(this.#context);
    this.#followOn = new FollowOnWatch(this.#context);
  }

  partial(key: string, text: string, now: number): TurnCommand[] {
    if (text.trim() === '' || this.#isCommitted(key)) return [];
    this.#noteText(key, now);
    this.#heard.partials.set(key, { key, text, at: now });
    this.#heard.lastTextAt = now;

    const candidate = this.#candidate;
    if (candidate?.provisionalKey !== key) {
      candidate?.holdForPartial(key, now);
      return [];
    }
    if (candidate.parts.some((part) => part.key === key && part.text === text)) return [];
    // The key is released before the withdrawal, so that a later tick can take the changed text.
    this.#earlyUsed.delete(key);
    return this.#withdraw(candidate, 'superseded');
  }

  sentence(final: TurnSentence, now: number): TurnCommand[] {
    const { key, text } = final;
    this.#noteText(key, now);
    this.#heard.partials.delete(key);

    // A final whose key a round already holds is an edit of that round, even if it reads like talk
    // about the call. Other such remarks return before lastTextAt is set, so they do not prolong
    // the silence that the fallbacks wait for, but they still settle a watch or hold on their key.
    const round = this.#rounds.holding(key);
    if (!round && (isCallTalk(text) || isBackchannel(text, final.endMs - final.beginMs))) {
      this.#followOn.take(key);
      this.#candidate?.resolveHold(key, now);
      return [];
    }
    this.#heard.lastTextAt = now;
    if (round) return editCommitted(round, final, now);
    if (this.#candidate?.provisionalKey !== key) return this.#judge(final, now);
    return this.#judgeProvisional(this.#candidate, final, now);
  }

  /** A final without any text. */
  closeKey(key: string, now: number): TurnCommand[] {
    this.#heard.partials.delete(key);
    this.#followOn.take(key);
    const candidate = this.#candidate;
    if (candidate?.provisionalKey === key) return this.#withdraw(candidate, 'superseded');
    candidate?.resolveHold(key, now);
    return [];
  }

  speechStart(now: number): TurnCommand[] {
    // The edge has to be noted first, because the lead-in is then told the pause that it ended.
    this.#heard.speechStart(now);
    this.#weak.leadIn.speaksAfter(this.#heard.lastPauseMs);
    this.#followOn.speechStart(now);
    this.#candidate?.holdIfResumed(now);
    return [];
  }

  speechEnd(now: number): TurnCommand[] {
    this.#heard.speechEnd(now);
    this.#followOn.speechEnd(now);
    return [];
  }

  turnProb(p: number, now: number): TurnCommand[] {
    this.#heard.turnP = p;
    this.#candidate?.resizeWindow();
    return this.#commitIfSettled(now);
  }

  /** The user has begun to answer, so whatever was asked is asked. */
  speakerChange(now: number, speechStartedAt = now): TurnCommand[] {
    this.#weak.dropAll();
    this.#followOn.end();
    if (this.#rounds.last) this.#rounds.last.userHasSpoken = true;
    const candidate = this.#candidate;
    if (!candidate) return [];
    const begunKey = this.#begunBefore(candidate, speechStartedAt, now);
    const commands = this.#commitCandidate(candidate, 'speaker-change', now);
    // A commit can also end as a duplicate, as no question or as the rest of an older round. Only
    // a new round is watched for the words that the user cut into; #commit leaves arming to this
    // method on the speaker-change path.
    const round = commands.some(({ type }) => type === 'commit') && this.#rounds.last;
    if (round && begunKey !== undefined) {
      this.#followOn.armAcrossSpeakerChange(round, begunKey, now);
    }
    return commands;
  }

  detectResult(
    keys: readonly string[],
    isQuestion: boolean,
    refined: string | undefined,
    now: number,
  ): TurnCommand[] {
    return this.#settleCheck(keys, isQuestion ? 'yes' : 'no', refined, now);
  }

  /** A question is shown rather than lost. */
  detectFailed(keys: readonly string[], now: number): TurnCommand[] {
    return this.#settleCheck(keys, 'failed', undefined, now).map((command) =>
      command.type === 'commit' ? { ...command, uncertain: true } : command,
    );
  }

  tick(now: number): TurnCommand[] {
    // Holds are lifted first, so that a candidate can be committed in the tick that ends its hold.
    // The calls in the array then run from left to right: a partial taken early keeps the weak
    // check from starting, while a commit makes room for it.
    this.#candidate?.expireHold(now);
    this.#followOn.expire(now);
    return [...this.#takeEarly(now), ...this.#commitIfDue(now), ...this.#checkWeak(now)];
  }

  /** The interview goes on after a pause, for which the caller's clock has stood still. */
  resumed(pauseMs: number): void {
    this.#weak.leadIn.speaksAfter(pauseMs);
  }

  answerStarted(round: number, now: number): void {
    this.#rounds.answerStarted(round, now);
  }

  /** Words that came since the question was sent may be what the server misses. */
  answerSkipped(number: number, kind: AnswerSkippedEvent['kind'], now: number): TurnCommand[] {
    const round = this.#rounds.answerSkipped(number, kind, now);
    if (!round) return [];
    // Words in the open candidate are left to it, since #commit joins them to the round when their
    // window ends. Without any new words the round is still asked anew if its own text has
    // outgrown the answer.
    const since = this.#weak.recent.filter(
      (final) =>
        !this.#candidate?.has(final.key) &&
        !this.#isCommitted(final.key) &&
        this.#rounds.isRestOf(round, [final], now),
    );
    if (since.length === 0 && !hasOutgrownAnswer(round)) return [];
    this.#weak.committing(keysOf(since));
    return mergeInto(round, since.map(partOf), now);
  }

  /**
   * An arrow function in a field, so that it can be passed on as a callback and keep its "this".
   */
  readonly #isCommitted = (key: string): boolean => this.#rounds.holding(key) !== undefined;

  #noteText(key: string, now: number): void {
    if (this.#heard.noteText(key, now)) this.#followOn.firstText(key);
  }

  #hasFallenSilent(now: number): boolean {
    return now - this.#heard.lastTextAt >= this.#cfg.fallbackSilenceMs;
  }

  #judgeProvisional(candidate: TurnCandidate, final: TurnSentence, now: number): TurnCommand[] {
    if (isWholeQuestion(final.text)) {
      const before = candidate.text;
      candidate.confirmProvisional(partOf(final), now);
      this.#weak.remember(final);
      const changes = candidate.text === before ? [] : [candidate.announcement];
      return [...changes, ...this.#commitIfSettled(now)];
    }
    // The candidate may survive this with its other parts. Only when nothing is left is the final
    // judged like any other, which may open a new candidate or leave it waiting as weak.
    candidate.dropUnconfirmed();
    const commands = this.#withdraw(candidate, 'not-question');
    if (!this.#candidate) return [...commands, ...this.#judge(final, now)];
    commands.push(...this.#commitIfSettled(now));
    this.#weak.remember(final);
    return commands;
  }

  #judge(final: TurnSentence, now: number): TurnCommand[] {
    this.#weak.remember(final);
    const watch = this.#followOn.take(final.key);
    if (this.#candidate) return this.#extend(this.#candidate, final, now);

    const merged = this.#mergeIntoLastRound(final, watch, now);
    // An empty array is truthy: a final that merges without anything to report ends here and does
    // not open a question.
    if (merged) return merged;
    const { level } = questionScore(final.text);
    if (level === 'WEAK') this.#weak.wait(final);
    else this.#weak.dropWaiting();
    if (level === 'STRONG') return this.#open(this.#weak.leadingTo(partOf(final)), final, now);
    this.#weak.leadIn.add(final);
    return [];
  }

  #mergeIntoLastRound(final: TurnSentence, watch: FollowOn | undefined, now: number) {
    // There are three ways into the last round: a strong question that follows closely on the
    // watched one, an addition within supplementWindowMs, and the rest of a question that the
    // server found unfinished. The first is closed once the round has been regenerated; the second
    // does not apply to a watch by capture times. Undefined means that the final is judged on its
    // own.
    const round = this.#rounds.last;
    if (!round) return undefined;
    const { level } = questionScore(final.text);
    const isAdjacent =
      watch?.round === round &&
      !round.regenerated &&
      level === 'STRONG' &&
      adjoins(watch, final, this.#cfg, now);
    if (watch) {
      const facts = `final key=${final.key} level=${level} regenerated=${round.regenerated}`;
      const outcome = isAdjacent ? 'merge' : 'no merge';
      this.#context.trace(`followOn round=${watch.round.number} ${facts} → ${outcome}`);
    }
    const isAddition =
      now - round.committedAt <= this.#cfg.supplementWindowMs &&
      watch?.by !== 'capture' &&
      addsTo(round, final.text, isWholeQuestion(final.text));
    if (!isAdjacent && !isAddition && !this.#rounds.isRestOf(round, [final], now)) return undefined;
    this.#weak.dropWaiting();
    return mergeInto(round, [partOf(final)], now);
  }

  #extend(candidate: TurnCandidate, final: TurnSentence, now: number): TurnCommand[] {
    const { key, text } = final;
    this.#weak.dropWaiting();
    if (candidate.isComplete && isCorrection(text)) {
      const takenBack = cleared(keysOf(candidate.parts), 'superseded');
      return [takenBack, ...this.#open([partOf(final)], final, now)];
    }
    const belongs =
      isSupplement(text, candidate.text) ||
      continuesQuestion(candidate.parts.at(-1)?.text ?? '', text) ||
      isWholeQuestion(text);
    if (!belongs) {
      this.#weak.leadIn.add(final);
      candidate.resolveHold(key, now);
      return [];
    }
    // The old candidate goes out at once under its own path, because only one can be open. The
    // final then starts the next one without any lead-in.
    if (questionLength([...candidate.parts, final]) > this.#cfg.maxMergedChars) {
      const commands = this.#commitCandidate(candidate, candidate.path, now);
      return [...commands, ...this.#open([partOf(final)], final, now)];
    }
    candidate.append(partOf(final), isComplete(text), now);
    return [candidate.announcement];
  }

  #open(parts: TurnPart[], last: TurnSentence, now: number): TurnCommand[] {
    const opening = { parts, path: 'sentence', complete: isComplete(last.text) } as const;
    this.#candidate = new TurnCandidate(this.#context, opening, now);
    return [this.#candidate.announcement];
  }

  /** A final can take most of a second; a partial that reads as a whole question need not wait. */
  #takeEarly(now: number): TurnCommand[] {
    const partial = !this.#candidate && this.#heard.partialInSilence(this.#cfg, now);
    if (!partial) return [];
    const { key, text } = partial;
    // These words may belong to the round just asked, so their final has to decide. Ticks repeat
    // while the partial stands, hence the remembered key, which keeps the trace to one entry.
    if (key === this.#followOn.key) {
      if (key !== this.#reportedBlockedKey) {
        this.#context.trace(`early path blocked for follow-on key=${key}`);
      }
      this.#reportedBlockedKey = key;
      return [];
    }
    if (this.#earlyUsed.has(key) || !this.#heard.isEarlyQuestion(partial, this.#cfg, now)) {
      return [];
    }
    this.#earlyUsed.add(key);
    const parts = this.#weak.leadingTo({ key, text });
    const candidate = new TurnCandidate(
      this.#context,
      { parts, path: 'early', complete: true },
      now,
    );
    candidate.provisionalKey = key;
    this.#candidate = candidate;
    return [candidate.announcement];
  }

  #withdraw(candidate: TurnCandidate, reason: ClearReason): TurnCommand[] {
    // The keys are collected before the provisional part goes, so that the cleared command names
    // everything that was announced.
    const keys = keysOf(candidate.parts);
    candidate.withdrawProvisional();
    if (candidate.parts.length > 0) return [candidate.announcement];
    this.#candidate = undefined;
    return [cleared(keys, reason)];
  }

  /** An utterance of the interviewer that was under way when the user cut in. */
  #begunBefore(candidate: TurnCandidate, userSpokeAt: number, now: number): string | undefined {
    const last = candidate.parts.at(-1);
    // Without capture times on the last part nothing is looked for. Otherwise the utterance must
    // have begun after that part, no later than the user's speech, and within supplementWindowMs
    // before now.
    const lastAt = last?.asr?.capture && this.#heard.firstTextAt.get(last.key);
    if (lastAt === undefined) return undefined;
    const since = now - this.#cfg.supplementWindowMs;
    return this.#heard.earliest(
      this.#heard.partials.keys(),
      (key, at) => !candidate.has(key) && at > lastAt && at <= userSpokeAt && at >= since,
    );
  }

  #checkWeak(now: number): TurnCommand[] {
    // takeUnasked stands last so that the weak sentence is taken only when a check can really
    // start. An older check is settled as failed before beginCheck puts the new one in its place.
    const weak = !this.#candidate && this.#hasFallenSilent(now) && this.#weak.takeUnasked();
    if (!weak) return [];
    const older = this.#weak.check;
    if (older) this.#context.trace(`detect slot overwritten keys=${older.keys}: settled as failed`);
    const commands = older ? this.detectFailed(older.keys, now) : [];
    const { text, keys } = this.#weak.beginCheck(weak, this.#isCommitted);
    return [...commands, { type: 'detect', text, keys }];
  }

  #settleCheck(
    keys: readonly string[],
    verdict: Verdict,
    refined: string | undefined,
    now: number,
  ): TurnCommand[] {
    const check = this.#weak.settle(keys);
    if (!check) return [];
    const absorbed = this.#candidate?.parts.find(
      (part) => part.absorbed && keys.includes(part.key),
    );
    if (absorbed) absorbed.verdict = verdict;
    if (absorbed || verdict === 'no' || keys.some(this.#isCommitted)) return [];
    const text = refined?.trim() || check.text;
    // The whole text goes to the first key and the others stay empty: the round then holds all the
    // keys without repeating any words.
    const parts = keys.map((key, at) => ({ key, text: at === 0 ? text : '' }));
    return this.#weak.keepingNewer(keys, () => this.#commit(parts, 'fallback', now));
  }

  #commitIfDue(now: number): TurnCommand[] {
    const candidate = this.#candidate;
    if (candidate?.isDue(now)) return this.#commitCandidate(candidate, candidate.path, now);
    const trailedOff = candidate && !candidate.isComplete && this.#hasFallenSilent(now);
    return trailedOff ? this.#commitCandidate(candidate, 'fallback', now) : [];
  }

  #commitIfSettled(now: number): TurnCommand[] {
    const candidate = this.#candidate;
    return candidate?.isSettled(now) ? this.#commitCandidate(candidate, candidate.path, now) : [];
  }

  #commitCandidate(candidate: TurnCandidate, path: CommitPath, now: number): TurnCommand[] {
    this.#candidate = undefined;
    return this.#commit(candidate.parts, path, now);
  }

  #commit(parts: TurnPart[], path: CommitPath, now: number): TurnCommand[] {
    const keys = keysOf(parts);
    this.#weak.committing(keys);
    // The probability was about the turn that ends here and must not change the window of the next
    // question.
    this.#heard.turnP = undefined;
    for (const key of keys) this.#earlyUsed.add(key);
    const last = this.#rounds.last;
    // The rest of an unfinished question becomes no round of its own: its announced candidate is
    // cleared first, then its parts are merged.
    if (last && this.#rounds.isRestOf(last, parts, now)) {
      return [cleared(keys, 'superseded'), ...mergeInto(last, parts, now)];
    }
    const { round, commands } = this.#rounds.commit(parts, path, now);
    if (!round) return commands;
    if (path !== 'speaker-change') this.#followOn.arm(round, this.#isCommitted, now);
    this.#weak.forgetRecent();
    return commands;
  }
}
