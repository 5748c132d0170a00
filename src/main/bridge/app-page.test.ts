import { expect, test } from 'vitest';
import { isAppPageUrl } from './app-page';

test.each([
  ['file:///Applications/Quorvel.app/Contents/Resources/app/dist/renderer/index.html#/login', true],
  ['file:///C:/Program%20Files/Quorvel/dist/renderer/index.html', true],
  ['file:///C:\\Quorvel\\dist\\renderer\\index.html', true],
  ['file:///C:/Users/me/Downloads/index.html', false],
  ['file://evil-host/share/dist/renderer/index.html', false],
  ['file:////evil-host/share/dist/renderer/index.html', false],
  ['file:///%5C%5Cevil-host/share/dist/renderer/index.html', false],
  ['file:///C:/%E0%A4%A/dist/renderer/index.html', false],
  ['https://quorvel.example/dist/renderer/index.html', false],
  ['http://127.0.0.1:5173/', false],
  [undefined, false],
])('packaged, %s is our page: %s', (address, ours) => {
  expect(isAppPageUrl(address, true)).toBe(ours);
});

test.each([
  ['http://127.0.0.1:5173', true],
  ['http://127.0.0.1:5173/#/floating?bg=window', true],
  ['http://127.0.0.1:51730/', false],
  ['http://127.0.0.1:5173.evil.example/', false],
  ['file:///app/dist/renderer/index.html', false],
])('in development, %s is our page: %s', (address, ours) => {
  expect(isAppPageUrl(address, false)).toBe(ours);
});
