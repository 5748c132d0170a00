import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { SourceMap } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { makePackagedForm } from '../scripts/packaged-form';

const dist = join(import.meta.dirname, '../dist');

test.each([
  ['main/index.js', 'utilityProcess.fork(', 'src/main/inference/worker-process.ts'],
  ['main/inference-worker.js', 'process.parentPort', 'src/main/inference/worker/main.ts'],
  ['bridge/index.cjs', 'exposeInMainWorld', 'src/bridge/index.ts'],
])('a debugger shows %s by its sources', (program, words, source) => {
  const lines = readFileSync(join(dist, program), 'utf8').split('\n');
  const line = lines.findIndex((text) => text.includes(words));
  const map = new SourceMap(JSON.parse(readFileSync(join(dist, `${program}.map`), 'utf8')));
  expect(map.findEntry(line, lines[line]?.indexOf(words) ?? 0)).toMatchObject({
    originalSource: expect.stringContaining(source),
  });
});

test('what people install has no maps, which hold all sources', () => {
  const into = mkdtempSync(join(tmpdir(), 'packaged-form-'));
  onTestFinished(() => rmSync(into, { recursive: true }));
  makePackagedForm({ into, config: {} });
  const files = readdirSync(into, { recursive: true, encoding: 'utf8' });
  expect(files).toContain(join('dist', 'main', 'index.js'));
  expect(files.filter((name) => name.endsWith('.map'))).toEqual([]);
});
