import { expect, test } from 'vitest';
import {
  type Career,
  careerPatch,
  EMPTY_CAREER,
  pickCategory,
  pickStage,
  pickTechSub,
  shouldShowCareerAsk,
} from './career-profile';

const OPS: Career = { careerStage: 'CAMPUS', roleTrack: 'TECH_OPS' };

test.for([
  ['the chosen stage again', pickStage(OPS, 'CAMPUS'), { careerStage: null }],
  ['the category of the sub-track', pickCategory(OPS, 'TECH'), { roleTrack: null }],
  ['another category', pickCategory(OPS, 'BUSINESS'), { roleTrack: 'BUSINESS' }],
  ['the chosen sub-track again', pickTechSub(OPS, 'TECH_OPS'), { roleTrack: 'TECH' }],
  ['another sub-track', pickTechSub(OPS, 'TECH_TEST'), { roleTrack: 'TECH_TEST' }],
  ['nothing at all', EMPTY_CAREER, { careerStage: null, roleTrack: null }],
  ['the same', { ...OPS }, null],
] as const)('picking %s sends only what has changed', ([, after, patch]) => {
  expect(careerPatch(OPS, after)).toEqual(patch);
});

test('only somebody who has neither said anything nor declined is asked', () => {
  const blank = { ...EMPTY_CAREER, careerProfileAskedAt: null };
  const declined = { ...blank, careerProfileAskedAt: '2026-03-01T08:00:00.000Z' };
  const profiles = [blank, undefined, declined, pickStage(blank, 'CAMPUS')];
  expect(profiles.map(shouldShowCareerAsk)).toEqual([true, false, false, false]);
});
