import {
  currentText,
  fillPlaceholder,
  hasSameVerdictIn,
  isFilledIn,
  type LineVerdict,
  linesDirty,
  mergeRephrased,
  TAILOR_LINE_MAX,
  type TailoredResume,
  type TailorLine,
  unfilledLineIds,
  verdictOf,
} from './tailor';

/** One line at a time is typed in: its whole text, or the figure for one of its placeholders. */
export type LineEditor =
  | { kind: 'text'; lineId: string; value: string }
  | { kind: 'figure'; lineId: string; index: number; value: string };

/** A tailored résumé while the candidate goes through it. */
export interface TailorReview {
  /** As the server has it. */
  readonly version: TailoredResume;
  /** With every change, saved or not. */
  readonly lines: readonly TailorLine[];
  readonly editor: LineEditor | null;
  /** The lines in which the server has found a placeholder. */
  readonly refusedIds: readonly string[];
  /** A final version that is open for changes again, as it was before them. */
  readonly reopened: TailorReview | null;
}

export type ReviewEvent =
  | { type: 'decide'; lineId: string; state: 'ACCEPTED' | 'REJECTED' }
  | { type: 'edit'; editor: LineEditor | null }
  | { type: 'commit' }
  /** With `editor`, only while that one is open. */
  | { type: 'settle'; editor?: LineEditor }
  | { type: 'reopen' }
  | { type: 'discard' }
  /** With the line as it was when another wording was asked for. */
  | { type: 'rephrased'; version: TailoredResume; asked: TailorLine }
  | { type: 'saved'; version: TailoredResume; sent: readonly TailorLine[]; finalized: boolean }
  | { type: 'refused'; versionId: string; lineIds: readonly string[] };

export function beginReview(version: TailoredResume): TailorReview {
  return { version, lines: version.tailor.lines, editor: null, refusedIds: [], reopened: null };
}

export function isPreview({ version, reopened }: TailorReview): boolean {
  return Boolean(version.tailor.finalizedAt) && !reopened;
}

/** Nothing of a final version is, until it is edited again: what was decided is in the résumé. */
export function isUnsaved(review: TailorReview): boolean {
  return !isPreview(review) && linesDirty(review.lines, review.version.tailor.lines);
}

/** Something would be lost with it: a change that isn't saved, or words that are still being typed. */
export function holdsWork(review: TailorReview): boolean {
  return isUnsaved(review) || isTyping(review);
}

function isTyping({ editor, lines }: TailorReview): boolean {
  const line = lines.find(({ id }) => id === editor?.lineId);
  const typed = editor?.value.trim();
  return Boolean(line && typed && typed !== currentText(line).trim());
}

/**
 * As it is saved: with what is being typed, and without an editor in which nothing was changed. Only
 * a line whose whole text was deleted stays open, since a line can't be empty.
 */
export function settled(review: TailorReview): TailorReview {
  const isEmptied = review.editor?.kind === 'text' && !review.editor.value.trim();
  return isTyping(review) || isEmptied ? committed(review) : { ...review, editor: null };
}

/** The lines that hold up the final version for want of a figure. */
export function flaggedIds({ lines, refusedIds }: TailorReview): ReadonlySet<string> {
  return new Set([...unfilledLineIds(lines), ...refusedIds]);
}

/** What the server says of another version than the one in hand changes nothing. */
export function reviewAfter(review: TailorReview, event: ReviewEvent): TailorReview {
  if ('version' in event && event.version.id !== review.version.id) return review;
  switch (event.type) {
    case 'decide':
      return decided(review, event);
    case 'edit':
      return withEditor(review, event.editor);
    case 'commit':
      return committed(review);
    case 'settle':
      return event.editor && event.editor !== review.editor ? review : settled(review);
    case 'reopen':
      return { ...review, reopened: review };
    case 'discard':
      return review.reopened ?? review;
    case 'rephrased':
      return rephrased(review, event);
    case 'saved':
      return saved(review, event);
    case 'refused':
      return event.versionId === review.version.id
        ? { ...review, refusedIds: event.lineIds }
        : review;
  }
}

function judged({ edited: _, ...line }: TailorLine, verdict: LineVerdict): TailorLine {
  return { ...line, ...verdict };
}

function withVerdict(review: TailorReview, verdict: LineVerdict): TailorReview {
  return {
    ...review,
    lines: review.lines.map((line) => (line.id === verdict.id ? judged(line, verdict) : line)),
    refusedIds: review.refusedIds.filter((id) => id !== verdict.id),
  };
}

function decided(
  review: TailorReview,
  { lineId, state }: Extract<ReviewEvent, { type: 'decide' }>,
): TailorReview {
  const isOpen = review.editor?.lineId === lineId;
  // Who accepts a line in which they have just typed a figure means it with that figure.
  if (isOpen && isTyping(review) && state === 'ACCEPTED') return committed(review);
  const closed = isOpen ? { ...review, editor: null } : review;
  const line = review.lines.find(({ id }) => id === lineId);
  // Nor does accepting bring back a placeholder that they have already replaced.
  if (line && isFilledIn(line) && state === 'ACCEPTED') return closed;
  return withVerdict(closed, { id: lineId, state });
}

/** Who turns to another place hasn't taken back what they typed in this one. */
function withEditor(review: TailorReview, editor: LineEditor | null): TailorReview {
  const left = review.editor;
  const turnsAway = editor && left && placeOf(editor) !== placeOf(left);
  if (!turnsAway || !isTyping(review)) return { ...review, editor };
  const kept = committed(review);
  return { ...kept, editor: editor.lineId === left.lineId ? reread(editor, left, kept) : editor };
}

function placeOf(editor: LineEditor): string {
  return `${editor.lineId} ${editor.kind === 'figure' ? editor.index : 'text'}`;
}

/**
 * Filling in the figure that was `left` has changed the line's text and taken a placeholder out of
 * it. An editor that opens in the same line gets the new text, or the new number of its placeholder.
 */
function reread(editor: LineEditor, left: LineEditor, { lines }: TailorReview): LineEditor {
  const line = lines.find(({ id }) => id === editor.lineId);
  if (editor.kind === 'text') return line ? { ...editor, value: currentText(line) } : editor;
  const isBehind = left.kind === 'figure' && left.index < editor.index;
  return isBehind ? { ...editor, index: editor.index - 1 } : editor;
}

function committed(review: TailorReview): TailorReview {
  const { editor } = review;
  const line = review.lines.find(({ id }) => id === editor?.lineId);
  const value = editor?.value.trim();
  const closed = { ...review, editor: null };
  // A figure may be left for later, but a line can't be empty.
  if (!editor || !line || !value) return editor?.kind === 'text' ? review : closed;
  const edited =
    editor.kind === 'text'
      ? value.slice(0, TAILOR_LINE_MAX)
      : fillPlaceholder(currentText(line), editor.index, value);
  return withVerdict(closed, { id: line.id, state: 'EDITED', edited });
}

/**
 * Another wording takes the place of the one that was asked about. What the candidate has done with
 * that one meanwhile stays, and the new wording waits behind it.
 */
function rephrased(
  review: TailorReview,
  event: Extract<ReviewEvent, { type: 'rephrased' }>,
): TailorReview {
  const { version, asked } = event;
  const line = review.lines.find(({ id }) => id === asked.id);
  const news = version.tailor.lines.find(({ id }) => id === asked.id);
  if (!line || !news) return review;

  const reworded: TailorReview = {
    ...review,
    version,
    lines: mergeRephrased(review.lines, version.tailor.lines, asked.id),
    refusedIds: review.refusedIds.filter((id) => id !== asked.id),
    reopened: review.reopened && rephrased(review.reopened, event),
  };
  // The server has dropped what was decided, though the words are the same.
  if (news.suggested === line.suggested) return withVerdict(reworded, verdictOf(line));

  const editor = review.editor?.lineId === asked.id ? review.editor : null;
  const isFilling = editor?.kind === 'figure' && editor.value.trim() !== '';
  const hasDecided = !hasSameVerdictIn([asked], line);
  const meansOldWords = isFilling || (hasDecided && line.state === 'ACCEPTED');
  const verdict = meansOldWords
    ? { id: line.id, state: 'EDITED' as const, edited: currentText(line) }
    : verdictOf(line);
  const kept = hasDecided || isFilling ? withVerdict(reworded, verdict) : reworded;
  if (editor?.kind === 'figure' && !isFilling) return { ...kept, editor: null };
  const isUntouched = editor?.kind === 'text' && editor.value === currentText(line);
  return isUntouched ? { ...kept, editor: reread(editor, editor, kept) } : kept;
}

/** The candidate has gone on while the request was under way; none of that may get lost or hidden. */
function saved(
  review: TailorReview,
  { version, sent, finalized }: Extract<ReviewEvent, { type: 'saved' }>,
): TailorReview {
  // Who has stopped editing a final version meanwhile has nothing in hand.
  if (isPreview(review)) return beginReview(version);
  const changed = review.lines.filter((line) => !hasSameVerdictIn(sent, line));
  const lines = version.tailor.lines.map((stored) => {
    const newer = changed.find(({ id }) => id === stored.id);
    return newer ? judged(stored, verdictOf(newer)) : stored;
  });
  const isAtWork = linesDirty(lines, version.tailor.lines) || review.editor !== null;
  const isOpen = finalized ? isAtWork : version.tailor.finalizedAt;
  const reopened = isOpen ? beginReview(version) : null;
  return { version, lines, editor: review.editor, refusedIds: [], reopened };
}
