/*
 * Keeps the transcript of the interview and what the user does with its paragraphs: selecting,
 * editing, deleting and asking. Speech events and user actions alike go through update, which runs
 * them through the reducer and writes the result in one step. A paragraph is locked while it is
 * selected or edited, and for good once deleted. Since selection and edit share that lock, each
 * checks for the other before it unlocks.
 */
import { parseTranscriptDrain } from '#shared/interview/transcript-drain';
import {
  continuedRoundParagraphs,
  isLiveOnly,
  paragraphText,
  sentenceKeys,
  type TranscriptParagraph,
} from '#shared/interview/transcript-model';
import { parseTranscriptEvent } from '#shared/interview/transcript-reader';
import { reduceTranscript, type TranscriptAction } from '#shared/interview/transcript-reducer';
import { joinSpoken } from '#shared/questions/join-spoken';
import { core, tryCore } from '../../frame/bridge';
import type { Live } from './live';
import { askText } from './rounds';
import { type TranscriptState, without } from './state';

export function followTranscript(live: Live): () => void {
  return core().on('stt:transcript', (payload) => {
    const barrier = parseTranscriptDrain(payload);
    // A barrier of another interview is neither noted nor confirmed.
    if (barrier?.interviewId === live.get().interviewId) {
      live.set({ isDrained: true });
      // Every event is applied as it arrives, so nothing that came before the barrier is still open.
      void tryCore('interview:drained', barrier);
    }
    const event = parseTranscriptEvent(payload);
    if (event) update(live, {}, event);
  });
}

export function visibleParagraphs({ model, hidden }: TranscriptState): TranscriptParagraph[] {
  return model.paragraphs.filter(({ id }) => !hidden.has(id));
}

/**
 * After an edit the live words are left out, so that the user's text stands alone.
 */
export function liveText({ live, edited }: TranscriptParagraph): string {
  return live && !edited ? live.text : '';
}

export function fullText(paragraph: TranscriptParagraph): string {
  return joinSpoken(paragraphText(paragraph), liveText(paragraph)).trim();
}

/** A selected paragraph is locked, so that what is asked is what was seen. */
export function toggleParagraph(live: Live, paragraph: TranscriptParagraph): void {
  const { selected } = live.get().transcript;
  const { id } = paragraph;
  if (isLiveOnly(paragraph)) return;
  select(live, selected.has(id) ? without(selected, id) : new Set(selected).add(id));
}

export function selectAllParagraphs(live: Live): void {
  // The same rule as for a single paragraph: one that has only live words can't be selected.
  const selectable = visibleParagraphs(live.get().transcript).filter((each) => !isLiveOnly(each));
  select(live, new Set(selectable.map(({ id }) => id)));
}

export function deselectAllParagraphs(live: Live): void {
  select(live, new Set());
}

export function askSelectedParagraphs(live: Live): void {
  // If the question isn't accepted, the selection stays for another try.
  if (askParagraphs(live, live.get().transcript.selected)) deselectAllParagraphs(live);
}

/** A correction that is still being written counts. */
export function askParagraphs(live: Live, ids: ReadonlySet<number>): boolean {
  const { editing } = live.get().transcript;
  if (editing && ids.has(editing.id)) endEditParagraph(live, editing.draft);
  // Read only now, because ending the edit has just replaced the model.
  const { paragraphs } = live.get().transcript.model;
  // The texts follow the order of the transcript, not the order in which they were selected.
  const texts = paragraphs.filter(({ id }) => ids.has(id)).map(fullText);
  return askText(live, texts.filter(Boolean).join(' '));
}

/** An edit of another paragraph is saved first. */
export function startEditParagraph(live: Live, { id, sentences }: TranscriptParagraph): void {
  const other = live.get().transcript.editing;
  // Blank sentences are left out of the text, yet the keys below cover them too.
  const text = paragraphText({ sentences: sentences.filter((each) => each.text.trim()) });
  if (!text || other?.id === id) return;
  // Comes before the new edit is set, since it clears the editing field. With no other edit it
  // does nothing.
  endEditParagraph(live, other?.draft);
  const editing = { id, text, draft: text, keys: sentences.flatMap(sentenceKeys) };
  update(live, { editing }, { type: 'lock', paragraphId: id });
}

export function draftParagraph(live: Live, draft: string): void {
  const { editing } = live.get().transcript;
  // No action goes with a draft, so the model stays untouched until the edit ends.
  if (editing) update(live, { editing: { ...editing, draft } });
}

/** Without a text, or with one that changes nothing, the edit is dropped. */
export function endEditParagraph(live: Live, written = ''): void {
  const { editing, selected } = live.get().transcript;
  if (!editing) return;
  const { id: paragraphId, keys } = editing;
  const text = written.trim();
  const actions: TranscriptAction[] = [];
  // With the text "Hello", a draft of " Hello " is trimmed to the same and makes no edit.
  if (text && text !== editing.text) actions.push({ type: 'edit', paragraphId, text, keys });
  // A selected paragraph keeps its lock, which deselecting will release.
  if (!selected.has(paragraphId)) actions.push({ type: 'unlock', paragraphId });
  update(live, { editing: undefined }, ...actions);
}

/**
 * The paragraph leaves the selection here directly, because going through select would unlock it.
 */
export function deleteParagraph(live: Live, id: number): void {
  const { hidden, selected, editing } = live.get().transcript;
  const change = {
    hidden: new Set(hidden).add(id),
    selected: without(selected, id),
    editing: editing?.id === id ? undefined : editing,
  };
  update(live, change, { type: 'lock', paragraphId: id });
}

export function select(live: Live, selected: ReadonlySet<number>): void {
  const before = live.get().transcript;
  const added = [...selected].filter((id) => !before.selected.has(id));
  // Going from 1 and 2 to 2 and 3 locks 3 and frees 1. A paragraph being edited isn't freed; the
  // end of its edit does that.
  const freed = [...before.selected].filter((id) => !selected.has(id) && id !== before.editing?.id);
  update(
    live,
    { selected },
    ...added.map((paragraphId) => ({ type: 'lock', paragraphId }) as const),
    ...freed.map((paragraphId) => ({ type: 'unlock', paragraphId }) as const),
  );
}

/**
 * Applies the actions in the order given, so an edit can be followed by its unlock. Subscribers
 * get the changed fields and the new model together, never one without the other.
 */
function update(live: Live, change: Partial<TranscriptState>, ...actions: TranscriptAction[]) {
  const before = live.get().transcript;
  const transcript = {
    ...before,
    ...change,
    model: actions.reduce(reduceTranscript, before.model),
  };

  // If nextId goes from 4 to 6, paragraphs 4 and 5 are new and get the current time. The times of
  // older ones are kept, in a new map because the old one belongs to the previous state.
  if (transcript.model.nextId > before.model.nextId) {
    const seenAt = new Map(before.seenAt);
    for (let id = before.model.nextId; id < transcript.model.nextId; id++)
      seenAt.set(id, live.clock.now());
    transcript.seenAt = seenAt;
  }
  // Partials are nearly all of the events, and change no paragraph's round.
  if (actions.some(({ type }) => type !== 'partial'))
    transcript.continued = continuedRoundParagraphs(visibleParagraphs(transcript));
  live.set({ transcript });
}
