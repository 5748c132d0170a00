/*
 * Plays constant or patterned levels into the gate on a simulated clock, and checks when its route
 * changes and which echo coupling it learns. Most cases go through room(), whose clock runs on
 * from one until() to the next, so each phase builds on what the gate learned before.
 */
import { expect, test } from 'vitest';
import { envelopeProportional } from '#shared/audio/echo-coupling';
import { EchoGate } from '#shared/audio/echo-gate';

const INTERVIEWER = { sysProb: 0.9, sysRms: 0.1 };
const NOBODY = { sysProb: 0, sysRms: 0 };
const echo = (micRms: number) => ({ micProb: 0.1, micRms });
const voice = (micRms: number) => ({ micProb: 0.9, micRms });

/** Windows come 20 ms apart here, so that the times are easy to read. */
function room() {
  const gate = new EchoGate();
  const changes: string[] = [];
  let now = 0;
  // One silent window before time 0 gives the first route to compare with.
  let last = gate.update({ now: -20, ...NOBODY, ...echo(0) });
  function until(endMs: number, sys: typeof NOBODY, mic: ReturnType<typeof echo>) {
    for (; now < endMs; now += 20) {
      const decision = gate.update({ now, ...sys, ...mic });
      if (decision.route !== last.route) changes.push(`${decision.route} ${now}`);
      last = decision;
    }
    return last;
  }
  return { until, changes };
}

test('echo is held, talking over it releases the hold, and the hold returns afterwards', () => {
  const { until, changes } = room();
  expect(until(740, INTERVIEWER, echo(0.01)).coupling).toBeCloseTo(0.1);
  until(2000, INTERVIEWER, voice(0.05));
  until(2400, INTERVIEWER, echo(0.01));
  until(3000, NOBODY, echo(0));
  // Speech counts about 260 ms after it starts: the output from 0, the voice from 740, so from
  // 1000. Its 0.05 beats 3 × 0.1 × 0.1 + 0.002 = 0.032, and 300 ms of that release the hold. From
  // 2000 on, double talk lingers for 160 ms.
  expect(changes).toEqual(['hold 260', 'release 1300', 'pass 1320', 'hold 2160', 'pass 2700']);
});

test('with headphones the candidate is let through as soon as they speak', () => {
  const { until, changes } = room();
  until(740, INTERVIEWER, echo(0.0005));
  until(1100, INTERVIEWER, voice(0.05));
  // The coupling is 0.0005 / 0.1 = 0.005, below the headphone limit of 0.01, so the wait of 300 ms
  // falls away.
  expect(changes).toEqual(['hold 260', 'release 1000', 'pass 1020']);
});

test.each([
  [0.6, false],
  [0.61, true],
])(
  'before anything is learned, a level of %d over 0.1 is too loud to be echo: %s',
  (level, expected) => {
    // The assumed coupling of 2 puts the limit at 3 × 2 × 0.1 + 0.002 = 0.602.
    expect(room().until(400, INTERVIEWER, voice(level)).aboveEcho).toBe(expected);
  },
);

test("the microphone's own noise is not taken for echo", () => {
  const { until } = room();
  until(3000, NOBODY, echo(0.004));
  // Noise is taken off as power: √(0.005² − 0.004²) / 0.1 = 0.03, not 0.05.
  expect(until(3500, INTERVIEWER, echo(0.005)).coupling).toBeCloseTo(0.03, 3);
});

test('an echo that sounds like speech is learned from how it follows the output', () => {
  const gate = new EchoGate();
  const couplings = Array.from({ length: 30 }, (_, at) => {
    const sysRms = 0.05 + 0.02 * (at % 4);
    return gate.update({ now: at * 32, sysProb: 0.9, sysRms, ...voice(0.3 * sysRms) }).coupling;
  });
  // The microphone never counts as quiet here, so learning waits for 16 windows of output speech,
  // 8 to 23.
  expect(couplings[22]).toBe(2);
  expect(couplings[23]).toBeCloseTo(0.3);
});

test.each([
  ['a level of its own beneath it', (sys: number) => 0.3 * sys + 0.05, 0.02],
  ['an output that hardly moves', (sys: number) => 0.3 * sys, 0.001],
  ['a level that goes the other way', (sys: number) => 0.2 - sys, 0.02],
])('no echo: %s', (_, micOf, swing) => {
  // 16 levels are just enough to be compared, so it is their shape that fails.
  const levels = Array.from({ length: 16 }, (_, at) => 0.05 + swing * (at % 4));
  const window = levels.map((sysRms) => ({ sysRms, micRms: micOf(sysRms) }));
  expect(envelopeProportional(window)).toBe(false);
});
