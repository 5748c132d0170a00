/*
 * Folds recognition events and the user's own actions into the transcript, returning a new model
 * instead of changing the old one. An event is first matched by its key to the paragraph that
 * already holds those words; only unknown words go to the tail, where they become an aside, join
 * the paragraph or open a new one. Changed paragraphs go back through `replace`, which also
 * carries the gap marks along, and new ones through `append`. Paragraphs and marks draw their ids
 * from one counter.
 */
import type { SttChannel } from '#shared/audio/channel';
import { continuesParagraph } from '#shared/interview/transcript-merge';
import {
  isLiveOnly,
  type TranscriptLive as Live,
  lastEndMs,
  type TranscriptParagraphModel as Model,
  type TranscriptParagraph as Paragraph,
  paragraphRound,
  type TranscriptSentence as Sentence,
  sentenceKeys,
} from '#shared/interview/transcript-model';
import { isBackchannel } from '#shared/questions/text-rules';
import { isFiller } from '#shared/questions/turn/records';
import type { TranscriptEvent } from '#shared/recognition/transcript-event';

/**
 * An edit without `keys` takes in all sentences of its paragraph.
 */
export type TranscriptAction =
  | TranscriptEvent
  | { type: 'lock'; paragraphId: number }
  | { type: 'unlock'; paragraphId: number }
  | { type: 'edit'; paragraphId: number; text: string; keys?: readonly string[] };

type ActionOf<Type> = Extract<TranscriptAction, { type: Type }>;

/** Paragraphs that an action doesn't touch stay the same objects, so they aren't drawn again. */
export function reduceTranscript(model: Model, action: TranscriptAction): Model {
  switch (action.type) {
    case 'partial':
      return onPartial(model, action);
    case 'sentence':
      return onSentence(model, action.speaker, action.sentence);
    case 'mark':
      return onMark(model, action);
    case 'question':
      return onQuestion(model, action);
  }
  // Only lock, unlock and edit get this far. An id that no longer exists leaves the model as it
  // is.
  const paragraph = model.paragraphs.findLast(({ id }) => id === action.paragraphId);
  if (!paragraph) return model;
  if (action.type === 'edit') return onEdit(model, paragraph, action);
  // Unlocking an edited paragraph sets `locked` to true again.
  return change(model, paragraph, { locked: action.type === 'lock' || Boolean(paragraph.edited) });
}

function onPartial(model: Model, { speaker, key, text, atMs }: ActionOf<'partial'>): Model {
  const live = { key, text };
  const owner = ownerOf(model, key);
  // A partial behind its own final is late and is dropped. Otherwise the new text goes over the
  // old live words, which keep their candidate flag and round.
  if (owner)
    return finalOf(owner, key) ? model : change(model, owner, { live: { ...owner.live, ...live } });

  const tail = tailFor(model, speaker);
  // A partial has no length yet, so it is judged with a span of 0, and a short "嗯" never flashes
  // up as live text.
  if (takesAsAside(tail, speaker, text, 0)) return model;
  // An interviewer's paragraph with a question takes no new live words; the candidate's own may.
  if (isOpen(model, tail, speaker) && (speaker === 'me' || paragraphRound(tail) === undefined))
    return change(model, tail, { live });
  return append(model, { ...emptyParagraph(model.nextId, speaker, atMs), live });
}

function onSentence(model: Model, speaker: SttChannel, sentence: Sentence): Model {
  const { key } = sentence;
  const owner = ownerOf(model, key);
  // A blank final takes back live words, but never wipes a final that is already there.
  if (!sentence.text.trim()) return owner?.live?.key === key ? dropLive(model, owner) : model;
  if (!owner) return place(model, speaker, sentence);

  const earlier = finalOf(owner, key);
  // The order of the spreads below decides who wins. Normally the new sentence overwrites the
  // shown text and inherits its flags; for a filler after a question, the shown text and key stay.
  const shown = earlier ?? owner.live;
  const isAsked = shown?.questionRound !== undefined;
  // A question doesn't turn into an "啊？": that was misheard.
  const final =
    isAsked && isFiller(sentence.text) ? { ...sentence, ...shown } : { ...shown, ...sentence };
  // A correction stays where the first final stands, even in a locked paragraph, and no pause or
  // length is checked again.
  if (earlier) {
    // What the user wrote wins over a late correction of the provider's.
    const correct = (old: Sentence) => (old === earlier && !old.keys ? final : old);
    return change(model, owner, {
      sentences: owner.sentences.map(correct),
      asides: owner.asides.map(correct),
      live: owner.live?.key === key ? undefined : owner.live,
    });
  }
  // Asked words, and words with a later paragraph behind them, turn final on the spot. Sending
  // them through `place` could move them away from their question or behind newer speech.
  if (isAsked || owner !== model.paragraphs.at(-1))
    return change(model, owner, { sentences: [...owner.sentences, final], live: undefined });
  // The words keep their element on screen when they turn from live to final.
  return place(dropLive(model, owner), speaker, final, isLiveOnly(owner) ? owner.id : undefined);
}

/**
 * `id` differs from the default only when a final takes over the id of the live-only paragraph
 * just dropped.
 */
function place(model: Model, speaker: SttChannel, sentence: Sentence, id = model.nextId): Model {
  const { text, beginMs, endMs } = sentence;
  const tail = tailFor(model, speaker);
  // Asides don't count towards the paragraph's length or its last end, so the candidate's pause
  // runs on beneath them.
  if (tail && takesAsAside(tail, speaker, text, endMs - beginMs))
    return change(model, tail, { asides: [...tail.asides, sentence] });
  if (isOpen(model, tail, speaker) && continuesParagraph(tail, sentence))
    return change(model, tail, { sentences: [...tail.sentences, sentence] });
  return append(model, { ...emptyParagraph(id, speaker, beginMs), sentences: [sentence] });
}

function onMark(model: Model, { seconds, atMs, reason }: ActionOf<'mark'>): Model {
  // With no paragraph yet this is undefined, and such a mark closes nothing.
  const afterParagraphId = model.paragraphs.at(-1)?.id;
  const mark = { id: model.nextId, seconds, atMs, reason, afterParagraphId };
  return { ...model, marks: [...model.marks, mark], nextId: model.nextId + 1 };
}

function onQuestion(model: Model, { key, round, state }: ActionOf<'question'>): Model {
  const owner = ownerOf(model, key);
  if (!owner) return model;
  const mark = <Words extends Live>(words: Words): Words => {
    if (!holds(words, key)) return words;
    // Only a commit sets the round. A later "candidate" or "cleared" changes the flag and leaves
    // an earlier round alone.
    const questionRound = state === 'committed' ? round : words.questionRound;
    return { ...words, candidate: state === 'candidate', questionRound };
  };
  const { sentences, asides, live } = owner;
  const marked = {
    ...owner,
    sentences: sentences.map(mark),
    asides: asides.map(mark),
    live: live && mark(live),
  };
  const pieces = state === 'committed' ? splitAtRound(marked, round, model.nextId) : [marked];
  // The first piece keeps the old id, so three pieces use up two new ones: from 3, they take 3 and
  // 4, and 5 is next.
  return { ...replace(model, owner, pieces), nextId: model.nextId + pieces.length - 1 };
}

/** A question gets a paragraph of its own, together with the words that led up to it. */
function splitAtRound(paragraph: Paragraph, round: number, nextId: number): Paragraph[] {
  const { speaker, sentences, live } = paragraph;
  // Live words count as one more entry at the end, so an index here may lie one past the last
  // sentence.
  const rounds = [...sentences, ...(live ? [live] : [])].map(({ questionRound }) => questionRound);
  const first = rounds.indexOf(round);
  if (speaker !== 'interviewer' || paragraph.locked || first < 0) return [paragraph];

  // The lead-in reaches back to just behind the last sentence with a round. For rounds [3, –, 4,
  // –, –] and round 4, `first` is 2, `begin` 1 and `end` 3, which gives pieces from 0, 1 and 3.
  // With no earlier round, findLastIndex gives -1 and `begin` is 0.
  const begin = rounds.slice(0, first).findLastIndex((earlier) => earlier !== undefined) + 1;
  const end = rounds.lastIndexOf(round) + 1;
  // The set removes a cut that coincides with the start, and the filter one with nothing behind
  // it, so no piece comes out empty.
  const begins = [...new Set([0, begin, end])].filter((at) => at < rounds.length);
  return begins.map((from, index) => {
    const group = sentences.slice(from, begins[index + 1]);
    // A piece of live words alone has no sentence to take its start from.
    const startedAt = group[0]?.beginMs ?? lastEndMs(paragraph);
    return {
      ...(index === 0 ? paragraph : emptyParagraph(nextId + index - 1, speaker, startedAt)),
      sentences: group,
      live: index === begins.length - 1 ? live : undefined,
    };
  });
}

function onEdit(model: Model, paragraph: Paragraph, { text, keys }: ActionOf<'edit'>): Model {
  // Sentences that arrived after the user began to edit aren't among `keys` and stay behind the
  // edited text.
  const isEdited = (sentence: Sentence) => !keys || keys.some((key) => holds(sentence, key));
  const edited = paragraph.sentences.filter(isEdited);
  const [first, last] = [edited[0], edited.at(-1)];
  if (!first || !last) return model;
  // The merged sentence keeps all replaced keys, those of earlier edits included, so late events
  // still find it. It also keeps the round, or the question would lose its paragraph.
  const merged: Sentence = {
    key: first.key,
    keys: edited.flatMap(sentenceKeys),
    text,
    beginMs: first.beginMs,
    endMs: last.endMs,
    questionRound: paragraphRound({ sentences: edited }),
  };
  const sentences = [merged, ...paragraph.sentences.filter((sentence) => !isEdited(sentence))];
  return change(model, paragraph, { sentences, live: undefined, locked: true, edited: true });
}

/** Looked for from the end, where nearly every event belongs. */
function ownerOf(model: Model, key: string): Paragraph | undefined {
  return model.paragraphs.findLast((each) => each.live?.key === key || finalOf(each, key));
}

function finalOf({ sentences, asides }: Paragraph, key: string): Sentence | undefined {
  const hasKey = (sentence: Sentence) => holds(sentence, key);
  return asides.find(hasKey) ?? sentences.find(hasKey);
}

function holds(words: Live, key: string): boolean {
  return words.keys ? words.keys.includes(key) : words.key === key;
}

/** The last paragraph; but a passing partial of the other side doesn't cut a speaker's own. */
function tailFor(model: Model, speaker: SttChannel): Paragraph | undefined {
  const [last, before] = [model.paragraphs.at(-1), model.paragraphs.at(-2)];
  if (!last || last.speaker === speaker || before?.speaker !== speaker) return last;
  // Reaching past the other side's paragraph is allowed only while it has nothing final, no
  // question and no mark behind it.
  return isLiveOnly(last) && !paragraphRound(last) && !closedByMark(model, last) ? before : last;
}

function isOpen(model: Model, tail: Paragraph | undefined, speaker: SttChannel): tail is Paragraph {
  return tail?.speaker === speaker && !tail.locked && !closedByMark(model, tail);
}

function closedByMark({ marks }: Model, { id }: Paragraph): boolean {
  return marks.some(({ afterParagraphId }) => afterParagraphId === id);
}

function takesAsAside(tail: Paragraph | undefined, by: SttChannel, text: string, spanMs: number) {
  const interrupts = by === 'interviewer' && tail?.speaker === 'me' && !tail.locked;
  return interrupts && isBackchannel(text, spanMs);
}

function emptyParagraph(id: number, speaker: SttChannel, startedAt: number): Paragraph {
  return { id, speaker, startedAt, sentences: [], asides: [], locked: false };
}

function append(model: Model, paragraph: Paragraph): Model {
  // A reused id mustn't turn the counter back: id 2 with `nextId` at 5 leaves it at 5.
  const nextId = Math.max(model.nextId, paragraph.id + 1);
  return { ...model, paragraphs: [...model.paragraphs, paragraph], nextId };
}

function dropLive(model: Model, owner: Paragraph): Model {
  // Without its live words a live-only paragraph would be empty, so it goes altogether.
  return replace(model, owner, isLiveOnly(owner) ? [] : [{ ...owner, live: undefined }]);
}

function change(model: Model, paragraph: Paragraph, fields: Partial<Paragraph>): Model {
  return replace(model, paragraph, [{ ...paragraph, ...fields }]);
}

/** The marks behind the old paragraph stay behind whatever stands in its place. */
function replace(model: Model, old: Paragraph, pieces: readonly Paragraph[]): Model {
  // The search is by identity, so `old` must come from this very model. A copy would give -1, and
  // toSpliced would then replace the last paragraph.
  const index = model.paragraphs.lastIndexOf(old);
  const paragraphs = model.paragraphs.toSpliced(index, 1, ...pieces);
  // With no pieces this is the paragraph before, or undefined at the top, which puts the marks
  // above the first paragraph.
  const afterParagraphId = paragraphs[index + pieces.length - 1]?.id;
  if (afterParagraphId === old.id || !closedByMark(model, old)) return { ...model, paragraphs };
  const marks = model.marks.map((mark) =>
    mark.afterParagraphId === old.id ? { ...mark, afterParagraphId } : mark,
  );
  return { ...model, paragraphs, marks };
}
