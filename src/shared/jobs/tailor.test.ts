/*
 * Checks the pure functions on tailored lines and the reducer that carries a candidate's review of
 * them. The first group calls the line helpers directly: gaps, finality, saving, counting and
 * headings. The second folds lists of events through `reviewAfter`, starting from a fresh
 * `beginReview`, and then looks at the lines, the open editor and the derived flags. The order of
 * events within a list is what many cases are about, since typing, pressing a button and a server
 * reply can overlap.
 */
import { describe, expect, test } from 'vitest';
import {
  canFinalize,
  currentText,
  fillPlaceholder,
  TAILOR_NUMBER_PLACEHOLDER as GAP,
  lineLabel,
  linesDirty,
  rephraseRemaining,
  saveBody,
  splitPlaceholders,
  type TailoredResume,
  type TailorLine,
} from './tailor';
import {
  beginReview,
  flaggedIds,
  holdsWork,
  isPreview,
  isUnsaved,
  type LineEditor,
  type ReviewEvent,
  reviewAfter,
  settled,
  type TailorReview,
} from './tailor-review';

const TWO_GAPS = `从${GAP}降到${GAP}`;

/**
 * A pending line unless told otherwise. The default proposal "新" matters further down: a text
 * editor holding exactly "新" counts as opened but unchanged.
 */
const line = (id: string, more: Partial<TailorLine> = {}): TailorLine => ({
  id,
  section: 'experience',
  index: 0,
  field: 'description',
  original: '旧',
  suggested: '新',
  reason: '',
  state: 'PENDING',
  ...more,
});

/**
 * The id stays "v1" because `reviewAfter` drops an event whose version has another id, so replies
 * built here reach the review that was begun here.
 */
const version = (lines: TailorLine[], finalizedAt: string | null = null): TailoredResume => ({
  id: 'v1',
  fileName: '定制版',
  baseResumeId: null,
  parsedData: {},
  tailor: { lines, finalizedAt },
  rephraseLimit: 3,
});

describe('the lines', () => {
  test('a text falls into its words and its placeholders', () => {
    const pieces = (text: string) =>
      splitPlaceholders(text).map((one) => one.placeholder || one.text);
    // Splitting GAP + GAP gives three empty segments, and the empty ones are left out, so just the
    // two placeholders between them remain. An empty text gives no piece at all.
    expect([TWO_GAPS, GAP + GAP, ''].map(pieces)).toEqual([
      ['从', true, '降到', true],
      [true, true],
      [],
    ]);
  });

  // The value is trimmed but otherwise goes in literally: "$&" would stand for the match in a
  // replacement string, yet not in what a replacer function returns. An index that matches no gap,
  // or a blank value, leaves the text as it was.
  test.each([
    [1, ' $& 秒 ', `从${GAP}降到$& 秒`],
    [2, '1', TWO_GAPS],
    [-1, '1', TWO_GAPS],
    [0, ' ', TWO_GAPS],
  ])('placeholder %i filled with %j', (index, value, filled) => {
    expect(fillPlaceholder(TWO_GAPS, index, value)).toBe(filled);
  });

  // A gap holds up the final version only where its line would enter the résumé. In the first case
  // the line with the gap is still pending, so its final text is null and it doesn't count.
  test.each<[string, Partial<TailorLine>[], boolean]>([
    ['one accepted line', [{ state: 'ACCEPTED' }, { suggested: GAP }], true],
    ['an accepted gap', [{ state: 'ACCEPTED' }, { state: 'ACCEPTED', suggested: GAP }], false],
    ['a rejected gap', [{ state: 'ACCEPTED' }, { state: 'REJECTED', suggested: GAP }], true],
    ['nothing but rejections', [{ state: 'REJECTED' }], false],
    ['an edit of blanks', [{ state: 'EDITED', edited: '  ' }], false],
  ])('%s can be final: %s', (_, lines, can) => {
    expect(canFinalize(lines.map((more, at) => line(`${at}`, more)))).toBe(can);
  });

  test('only what the candidate has said is saved, and only that makes a difference', () => {
    const lines = [line('a', { state: 'EDITED' }), line('b', { edited: '残留' })];
    // The strict comparison also tells a missing `edited` from one that is undefined: the leftover
    // text of the pending line must not be sent as a key at all.
    expect(saveBody(lines)).toStrictEqual([
      { id: 'a', state: 'EDITED', edited: '' },
      { id: 'b', state: 'PENDING' },
    ]);
    // Lines are matched by id, so their order makes no difference, and a missing own text equals
    // an empty one.
    expect(linesDirty(lines, [line('b'), line('a', { state: 'EDITED', edited: '' })])).toBe(false);
    expect(linesDirty(lines, [line('b'), line('a', { state: 'EDITED', edited: '改' })])).toBe(true);
    // Without the comparison of lengths an empty list would pass as unchanged, since `every` is
    // true of no lines.
    expect(linesDirty([], lines)).toBe(true);
  });

  test('rephrasings are counted over all lines', () => {
    const lines = [line('a', { rephraseCount: 2 }), line('b'), line('c', { rephraseCount: 2 })];
    // Four are used, 2 + 0 + 2: a limit of 5 leaves 1, and a limit of 3 gives 0 instead of -1.
    expect([5, 3].map((limit) => rephraseRemaining(lines, limit))).toEqual([1, 0]);
  });

  // Index 4 has no entry and the title 3 isn't text, so in both cases the heading simply goes
  // without that name.
  test.each<[Partial<TailorLine>, string]>([
    [{}, '工作经历 · 青禾'],
    [{ index: 4 }, '工作经历'],
    [{ section: 'projects' }, '项目 · 结算台'],
    [{ section: 'skills' }, '技能（只调整顺序或删减）'],
  ])('the line %j is headed %s', (more, label) => {
    const parsed = {
      experience: [{ company: ' 青禾 ', title: 3 }],
      projects: [{ name: '结算台' }],
    };
    expect(lineLabel(line('a', more), parsed)).toBe(label);
  });
});

describe('the review', () => {
  const LINES = [line('a'), line('b', { suggested: TWO_GAPS }), line('c')];
  // Flattening by one level lets single events stand beside helpers that return several. The
  // starting lines are shared by the tests, so this relies on the reducer copying instead of
  // changing them.
  const reviewed = (...events: (ReviewEvent | ReviewEvent[])[]) =>
    events.flat().reduce(reviewAfter, beginReview(version(LINES)));
  const accept = (lineId: string): ReviewEvent => ({ type: 'decide', lineId, state: 'ACCEPTED' });
  const type = (lineId: string, value: string): ReviewEvent => ({
    type: 'edit',
    editor: { kind: 'text', lineId, value },
  });
  const write = (lineId: string, value: string): ReviewEvent[] => [
    type(lineId, value),
    { type: 'commit' },
  ];
  // Without a value this is a field that was opened but not typed in, which counts as no work.
  const figure = (index: number, value = ''): ReviewEvent => ({
    type: 'edit',
    editor: { kind: 'figure', lineId: 'b', index, value },
  });
  const fill = (index: number, value: string): ReviewEvent[] => [
    figure(index, value),
    { type: 'commit' },
  ];

  test('a line is flagged until its last figure is there', () => {
    expect([...flaggedIds(reviewed(fill(1, '1.4')))]).toEqual(['b']);
    // After the second gap is filled, one is left and its number is 0. The blank figure in between
    // just closes the field and changes nothing.
    const filled = reviewed(fill(1, '1.4'), fill(0, ' '), fill(0, '3.8'));
    expect(filled.lines[1]).toMatchObject({ state: 'EDITED', edited: '从3.8降到1.4' });
    expect(flaggedIds(filled).size).toBe(0);
  });

  test('bold marks are the model’s, and go where its text is edited; the own text keeps its stars', () => {
    const marked = reviewAfter(beginReview(version([line('a', { suggested: `**降到**${GAP}` })])), {
      type: 'edit',
      editor: { kind: 'figure', lineId: 'a', index: 0, value: '**1.4** 秒' },
    });
    // The model's stars are removed when its text is read for filling in, before the figure goes
    // in, so those typed with the figure survive.
    expect(settled(marked).lines[0]?.edited).toBe('降到**1.4** 秒');
    expect(reviewed(write('a', '**我的**')).lines.map(currentText)[0]).toBe('**我的**');
  });

  test('accepting drops the own text; an empty one isn’t taken', () => {
    expect(reviewed(write('a', '我的'), accept('a')).lines[0]).not.toHaveProperty('edited');
    expect(reviewed(write('a', ' '))).toMatchObject({ lines: LINES, editor: { lineId: 'a' } });
  });

  const ONE_GAP = `从3.8降到${GAP}`;
  const reject: ReviewEvent = { type: 'decide', lineId: 'b', state: 'REJECTED' };
  // Accepting compares the number of gaps. The proposal has two, so an own text with one or none
  // is kept as EDITED, while one that still has two is dropped for the proposal. Rejecting has
  // already removed the own text, so nothing is left to keep.
  test.each<[string, ReviewEvent[], string | undefined]>([
    ['its figures', [...fill(1, '1.4'), ...fill(0, '3.8')], '从3.8降到1.4'],
    ['the one of two, also beside an open field', [...fill(0, '3.8'), figure(0)], ONE_GAP],
    ['the words that need none', write('b', '快了很多'), '快了很多'],
    ['no words that lack as many', write('b', `${GAP}到${GAP}`), undefined],
    ['nothing that was rejected', [...fill(0, '3.8'), reject], undefined],
  ])('accepting a proposal that lacks figures keeps %s', (_, events, edited) => {
    const review = reviewed(events, accept('b'));
    expect(review).toMatchObject({ lines: [{}, { suggested: TWO_GAPS }, {}], editor: null });
    expect(review.lines[1]?.edited).toBe(edited);
    expect(review.lines[1]?.state).toBe(edited ? 'EDITED' : 'ACCEPTED');
  });

  // Opening another place commits what was typed, but an editor set to null is a cancel and throws
  // it away.
  test.each<[string, ReviewEvent[], string | undefined]>([
    ['kept when another line is opened', [type('a', '我的'), type('c', '新')], '我的'],
    ['no edit while it is the old text', [type('a', '新'), type('c', '新')], undefined],
    ['given up on request', [type('a', '我的'), { type: 'edit', editor: null }], undefined],
  ])('what was typed is %s', (_, events, edited) => {
    const review = reviewed(events);
    expect([review.lines[0]?.edited, holdsWork(review)]).toEqual([edited, edited !== undefined]);
  });

  // Filling gap 0 turns the old gap 1 into gap 0, so the next field must open with index 0. An
  // editor for the whole line must likewise start from the text with 3.8 in it, or committing it
  // would bring the gap back.
  test.each<[string, ReviewEvent, string | undefined, Partial<LineEditor> | null]>([
    ['accepting', accept('b'), ONE_GAP, null],
    ['rejecting', reject, undefined, null],
    ['rewriting', type('b', TWO_GAPS), ONE_GAP, { kind: 'text', value: ONE_GAP }],
    ['the next figure', figure(1), ONE_GAP, { kind: 'figure', index: 0 }],
  ])('%s follows from the figure just typed in that line', (_, press, edited, editor) => {
    const typed: LineEditor = { kind: 'figure', lineId: 'b', index: 0, value: '3.8' };
    // The field that was left settles after the press.
    const events: ReviewEvent[] = [{ type: 'edit', editor: typed }, press];
    // The late settle carries the very object that was open. The press has already closed or
    // replaced that editor, so the identity check ignores the event and the new field stays open.
    const review = reviewed(events, { type: 'settle', editor: typed });
    expect(review.lines[1]?.edited).toBe(edited);
    expect(review).toMatchObject({ editor });
  });

  test.each<[string, ReviewEvent, Partial<TailorLine>, boolean]>([
    ['what is being typed', type('a', '我的'), { state: 'EDITED', edited: '我的' }, false],
    ['no word of a text that was only opened', type('a', '新'), { state: 'PENDING' }, false],
    ['nothing while a line is empty', type('a', ' '), { state: 'PENDING' }, true],
  ])('a save takes %s', (_, event, line, isOpen) => {
    const { lines, editor } = settled(reviewed(event));
    expect(lines[0]).toMatchObject(line);
    expect(editor !== null).toBe(isOpen);
  });

  test('what the server flags stays so until that line changes', () => {
    const review = reviewed({ type: 'refused', versionId: 'v1', lineIds: ['a', 'c'] }, accept('a'));
    expect([...flaggedIds(review)]).toEqual(['c']);
  });

  // The other lines come back as they were at the start, pending, so a reducer that took over the
  // server's whole list would lose decisions made meanwhile.
  const reworded = (id: string, suggested: string): ReviewEvent => ({
    type: 'rephrased',
    version: version(LINES.map((one) => (one.id === id ? { ...one, suggested } : one))),
    asked: LINES.find((one) => one.id === id) ?? line(id),
  });

  test('another wording replaces one line, and only in its own version', () => {
    const begun = [...write('a', '我的'), type('b', '写到一半')];
    const review = reviewed(begun, reworded('c', '另一种'));
    expect(review).toMatchObject({
      lines: [{ edited: '我的' }, { suggested: TWO_GAPS }, { suggested: '另一种' }],
      editor: { value: '写到一半' },
    });
    const other = { ...reworded('c', '另一种'), version: { ...version(LINES), id: 'v2' } };
    expect(reviewed(begun, other as ReviewEvent)).toEqual(reviewed(begun));
  });

  // An accepted wording becomes an edit with the old words, because ACCEPTED would now mean words
  // the candidate hasn't seen. A figure being typed fixes the old text too, so that its index
  // still points at a gap. An empty figure field closes, and an untouched text field takes the new
  // wording.
  test.each<[string, ReviewEvent[], string, Partial<TailorLine>, string | undefined]>([
    ['a confirmed text', write('c', '我的'), 'c', { state: 'EDITED', edited: '我的' }, undefined],
    ['a text in writing', [type('c', '写到一半')], 'c', { suggested: '另一种' }, '写到一半'],
    ['an emptied field', [type('c', '')], 'c', { suggested: '另一种' }, ''],
    ['a field just opened', [type('c', '新')], 'c', { suggested: '另一种' }, '另一种'],
    ['an accepted wording', [accept('c')], 'c', { state: 'EDITED', edited: '新' }, undefined],
    ['a figure in writing', [figure(1, '3.8')], 'b', { state: 'EDITED', edited: TWO_GAPS }, '3.8'],
    ['a figure’s empty field', [figure(1)], 'b', { suggested: '另一种' }, undefined],
  ])('a late wording leaves %s', (_, meanwhile, id, expected, typed) => {
    const { lines, editor } = reviewed(meanwhile, reworded(id, '另一种'));
    expect(lines.find((one) => one.id === id)).toMatchObject(expected);
    expect(editor?.value).toBe(typed);
  });

  const sameWords: ReviewEvent = {
    type: 'rephrased',
    version: version([line('a', { rephraseCount: 1 }), ...LINES.slice(1)]),
    asked: line('a'),
  };

  test.each<[string, ReviewEvent[]]>([
    ['accepted', [accept('a')]],
    ['rejected', [{ type: 'decide', lineId: 'a', state: 'REJECTED' }]],
    ['edited', write('a', '我的')],
  ])('a line is still %s, but not saved, when the same words come once more', (_, events) => {
    // Makes the decided lines the server's own, so that nothing is unsaved before the reply
    // arrives.
    const save = (review: TailorReview) => beginReview(version([...review.lines]));
    const before = save(reviewed(events));
    const review = reviewAfter(before, sameWords);
    expect(review.lines[0]).toEqual({ ...before.lines[0], rephraseCount: 1 });
    // The reply has the line as pending again, so the decision that was kept now differs from the
    // server's version and has to be sent once more.
    expect(isUnsaved(review)).toBe(true);
  });

  const reopen: ReviewEvent = { type: 'reopen' };

  // With other words, the accepted "新" is kept as an edit. In the last case the reply comes while
  // the version is reopened, so it must also reach the copy that `discard` goes back to.
  test.each<[string, ReviewEvent[], string]>([
    ['the same words for a final version', [], '新'],
    ['other words for a final version', [], '另一种'],
    ['the same words for an edit of it that is given up', [reopen], '新'],
  ])('%s leave its decision to be saved by the next edit', (_, begun, suggested) => {
    const final = (more: Partial<TailorLine>) =>
      version([line('a', more)], '2026-03-01T08:00:00.000Z');
    const reply = final({ suggested, rephraseCount: 1 });
    const events: ReviewEvent[] = [
      ...begun,
      { type: 'rephrased', version: reply, asked: line('a') },
      { type: 'discard' },
    ];
    const review = events.reduce(reviewAfter, beginReview(final({ state: 'ACCEPTED' })));
    // A preview reports nothing unsaved even though its lines differ from the version. The
    // difference shows once it is reopened.
    expect([isPreview(review), isUnsaved(review)]).toEqual([true, false]);
    const again = reviewAfter(review, reopen);
    expect([again.lines.map(currentText), isUnsaved(again)]).toEqual([['新'], true]);
  });

  test.each([false, true])('work that goes on during a save (final: %s) stays', (finalized) => {
    const sent = [...reviewed(accept('a')).lines];
    const stored = version(sent, finalized ? '2026-03-01T08:00:00.000Z' : null);
    const reply: ReviewEvent = { type: 'saved', version: stored, sent, finalized };

    // The reply knows only that "a" was accepted. The later edit of "c" is laid over the stored
    // lines, and the open editor is carried along. If the version became final, it is reopened at
    // once, or the preview would hide that work.
    const review = reviewed(accept('a'), write('c', '后来改的'), type('a', '还在写'), reply);
    expect(review).toMatchObject({
      lines: [{ state: 'ACCEPTED' }, { state: 'PENDING' }, { edited: '后来改的' }],
      editor: { value: '还在写' },
    });
    expect([isUnsaved(review), isPreview(review)]).toEqual([true, false]);

    // With nothing going on meanwhile, a final save ends in the preview and an ordinary one
    // doesn't.
    const idle = reviewed(accept('a'), reply);
    expect([isUnsaved(idle), isPreview(idle)]).toEqual([false, finalized]);
  });

  // This save didn't ask for a final version, yet the stored one has a final date. It opens for
  // changes even though no work is pending.
  test('what is saved of a version that was made final elsewhere stays in sight', () => {
    const sent = [...reviewed(accept('a')).lines];
    const stored = version(sent, '2026-03-01T08:00:00.000Z');
    const saved: ReviewEvent = { type: 'saved', version: stored, sent, finalized: false };
    expect(isPreview(reviewed(accept('a'), saved))).toBe(false);
  });
});
