/*
 * Plays lists of events through the reducer, starting from a freshly loaded pile, and compares the
 * statuses of the cards and the current card. Progress is checked on the cards that such a run
 * leaves behind.
 */
import { expect, test } from 'vitest';
import {
  type ExperienceCard,
  type ExperienceCardsEvent,
  experienceCardsReducer,
  experienceProgress,
} from './experience-cards';

/**
 * The action is filled in because a card with a blank one cannot be confirmed.
 */
const card = (id: string, status: ExperienceCard['status'] = 'draft'): ExperienceCard => ({
  id,
  status,
  title: '',
  meta: '',
  situation: '',
  action: '重写了对账任务',
  result: '',
});
/**
 * B is confirmed from the start, so loading picks A and the search for the next draft has a card
 * to skip.
 */
const PILE = [card('A'), card('B', 'confirmed'), card('C'), card('D')];

const confirm = (id: string): ExperienceCardsEvent => ({ type: 'confirm', id });
const unuse = (id: string): ExperienceCardsEvent => ({ type: 'unuse', id });
const select = (id: string): ExperienceCardsEvent => ({ type: 'select', id });
const edit = (id: string, text: string): ExperienceCardsEvent => ({
  type: 'edit',
  id,
  segment: 'action',
  text,
});

function played(events: ExperienceCardsEvent[]) {
  const loaded = experienceCardsReducer(
    { cards: [], currentId: null },
    { type: 'load', cards: PILE },
  );
  return events.reduce(experienceCardsReducer, loaded);
}

// Statuses are written as first letters in the order of the pile, so "dccd" means that B and C are
// confirmed. In the last row the unknown id counts as the first place, so the search begins at B
// and finds C.
test.each<[string, ExperienceCardsEvent[], statuses: string, current: string | null]>([
  ['confirming leads to the next draft', [confirm('C')], 'dccd', 'D'],
  ['and from the last one to the first', [confirm('C'), confirm('D')], 'dccc', 'A'],
  ['until none is left', [confirm('C'), confirm('D'), confirm('A')], 'cccc', null],
  ['a card that tells no deed stays a draft', [edit('A', '  '), confirm('A')], 'dcdd', 'A'],
  ['a card that was set aside returns by an edit', [unuse('A'), edit('A', '改')], 'dcdd', 'C'],
  ['a confirmed card stays so', [select('D'), edit('B', '改')], 'dcdd', 'D'],
  ['an unknown card is neither chosen nor confirmed', [select('?'), confirm('?')], 'dcdd', 'A'],
  ['setting an unknown one aside goes on from the first', [unuse('?')], 'dcdd', 'C'],
])('%s', (_, events, statuses, currentId) => {
  const state = played(events);
  expect([state.cards.map(({ status }) => status[0]).join(''), state.currentId]).toEqual([
    statuses,
    currentId,
  ]);
});

test('the work is done when there are cards and none is a draft', () => {
  // B was confirmed already and C is now; A and D, set aside, count in the total but do not keep
  // the work open.
  const { cards } = played([unuse('A'), confirm('C'), unuse('D')]);
  expect(experienceProgress(cards)).toEqual({ confirmed: 2, total: 4, done: true });
  expect([PILE, []].map((pile) => experienceProgress(pile).done)).toEqual([false, false]);
});
