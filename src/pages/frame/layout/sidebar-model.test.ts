/*
 * Checks which entries the sidebar has for given offers and pages, and which of them counts as
 * active on a page.
 */
import { describe, expect, test } from 'vitest';
import { isActiveItem, type SidebarKey, sidebarSections } from './sidebar-model';

const NOTHING = { jobs: false, knowledge: false, practice: false };
const EVERYTHING = { jobs: true, knowledge: true, practice: true };

/**
 * Joins main and footer into one list of keys, so a single comparison covers both sections and
 * their order. Unless a test says otherwise, every path has a page.
 */
const keys = (offers: typeof NOTHING, hasPage = (_path: string) => true): SidebarKey[] => {
  const { main, footer } = sidebarSections(offers, hasPage);
  return [...main, ...footer].map(({ key }) => key);
};

describe('the sidebar shows', () => {
  test('what the server offers, in the order of a preparation', () => {
    expect(keys(EVERYTHING)).toEqual([
      'home',
      'resume',
      'jobs',
      'knowledge',
      'practice',
      'history',
      'settings',
      'about',
    ]);
    expect(keys(NOTHING)).toEqual(['home', 'resume', 'history', 'settings', 'about']);
  });

  test('nothing that has no page', () => {
    // Having a page is needed on top of being offered: even home or settings would go without one.
    expect(keys(EVERYTHING, (path) => path === '/' || path === '/jobs')).toEqual(['home', 'jobs']);
  });
});

test.each([
  ['/', '/', true],
  ['/', '/history', false],
  ['/history', '/history/42', true],
])('the entry of %s on the page %s is the active one: %s', (path, page, active) => {
  // Only the path matters to the result; key and label are there to complete the item.
  expect(isActiveItem({ key: 'home', path, label: 'layout.nav.home' }, page)).toBe(active);
});
