/*
 * Checks that a second `ensureLoaded` leaves the cards alone: two samples come confirmed,
 * confirming 'sample-4' makes three of six, and loading anew would bring that back to two.
 */
import { expect, test } from 'vitest';
import { experienceProgress } from '#shared/resumes/experience-cards';
import { useExperienceCardsStore } from './experience-cards-store';

test('the samples are loaded once, and not again over what was done with them', () => {
  const store = useExperienceCardsStore.getState;
  store().ensureLoaded();
  expect(store().currentId).toBe('sample-3');

  store().dispatch({ type: 'confirm', id: 'sample-4' });
  store().ensureLoaded();
  expect(experienceProgress(store().cards)).toEqual({ confirmed: 3, total: 6, done: false });
});
