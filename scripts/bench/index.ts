/*
 * Runs the benches named as arguments, or all of them without any, one after another so that none
 * disturbs another's timing.
 */
import { type Bench, lineOf } from './figure';
import { benchFrontEnd, benchModels } from './hearing';

const BENCHES: readonly [name: string, run: Bench][] = [
  ['hearing', benchFrontEnd],
  ['models', benchModels],
];

const wanted = process.argv.slice(2);
for (const [name, run] of BENCHES) {
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  console.log(`\n— ${name}`);
  for (const figure of await run()) console.log(lineOf(figure));
}
