/*
 * Builds the packaged form in a temporary folder, joins every `licences.md` found at any depth in
 * it, and compares their headings with the dependencies in `package.json`.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { makePackagedForm } from '../scripts/packaged-form';

test('what people install brings the licences of the packages that went into it', () => {
  const into = mkdtempSync(join(tmpdir(), 'packaged-form-'));
  onTestFinished(() => rmSync(into, { recursive: true }));
  makePackagedForm({ into, config: {} });
  const licences = readdirSync(into, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('licences.md'))
    .map((name) => readFileSync(join(into, name), 'utf8'))
    .join('\n');

  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8'));
  // The blank after the name matters: `## react-router-dom` followed by a version does not count
  // as a heading for `react-router`.
  const isNamed = (name: string) => new RegExp(`^## ${name}\\s`, 'm').test(licences);

  // It only hands on what "react-router" offers.
  expect(Object.keys(dependencies).filter((name) => !isNamed(name))).toEqual(['react-router-dom']);
});
