/*
 * Feeds probabilities 50 ms apart through the switch and compares the moments at which it flips,
 * under the default waits of 250 ms for speech and 300 ms for silence.
 */
import { expect, test } from 'vitest';
import { Hysteresis } from '#shared/audio/hysteresis';

const times = (count: number, prob: number) => Array<number>(count).fill(prob);

/** Gives the edges of probabilities that come 50 ms apart. */
function edges(probs: number[], hysteresis = new Hysteresis(), fromMs = 0): string[] {
  return probs.flatMap((prob, at) => {
    const { edge } = hysteresis.update(prob, fromMs + at * 50);
    return edge ? `${edge} ${fromMs + at * 50}` : [];
  });
}

// In the last case silence begins at 300, but 0.35 is not below the threshold and clears the wait
// at 500. It begins again at 550, hence the end at 850.
test.each([
  ['speech, then silence', [...times(10, 0.6), ...times(10, 0.2)], ['start 250', 'end 800']],
  ['a cough', [...times(5, 0.9), ...times(10, 0)], []],
  ['doubt within the onset', [...times(4, 0.9), 0.5, ...times(6, 0.9)], ['start 500']],
  [
    'doubt within the silence',
    [...times(6, 0.9), ...times(4, 0.2), 0.35, ...times(8, 0.2)],
    ['start 250', 'end 850'],
  ],
])('%s', (_, probs, expected) => {
  expect(edges(probs)).toEqual(expected);
});

test('a silence that is under way is measured against a new length', () => {
  const hysteresis = new Hysteresis();
  // Silence has run since 300, so 500 ms are full at 800.
  edges([...times(6, 0.9), ...times(4, 0)], hysteresis);
  hysteresis.setOffMs(500);
  expect(edges(times(10, 0), hysteresis, 500)).toEqual(['end 800']);
});
