/**
 * Draws the pictures that the system shows and that can't be vectors: the application's icon and
 * the four of the tray. Run it after a change to the logo.
 *
 *   node scripts/draw-icons.mjs
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { runnerImport } from 'vite';
import { findBrowser, root } from './machine.mjs';

/** For menu bars, which tint it: the carp over its wave, as one shape on a grid of 16 pixels. */
const TRAY_TEMPLATE = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16"><path fill-rule="evenodd" d="M9.5 2.2C13 2.2 15.5 4 15.5 6.6S13 11 9.5 11C7.4 11 5.7 10.4 4.6 9.3C3.7 10.3 2.6 10.9 1.5 11C.8 11 .5 10.4.8 9.8C1.2 8.8 1.9 8 2.8 7.3C1.9 6.6 1.2 5.7.8 4.7C.5 4.1.8 3.5 1.5 3.5C2.7 3.6 3.9 4.2 4.9 5.2C5.9 4 6.2 2.9 6 1.6C5.9 1 6.5.7 7 .8C8.3 1 9.4 1.5 10.3 2.2ZM12 4.5a1.3 1.3 0 1 0 0 2.6a1.3 1.3 0 1 0 0-2.6Z"/><path d="M1.2 13.9Q2.9 12.5 4.6 13.9T8 13.9T11.4 13.9T14.8 13.9" fill="none" stroke="#000" stroke-width="1.5" stroke-linecap="round"/></svg>`;

const { module } = await runnerImport(join(root, 'src/pages/frame/art/logo.ts'));
const logo = (variant) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512">${module.LOGO_ART[variant].replaceAll('__QV__', 'icon')}</svg>`;

const browser = await chromium.launch({
  executablePath: findBrowser(),
  // Chromium refuses to run as root with its sandbox on; it draws nothing but our own pictures.
  args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
});
const page = await browser.newPage();

async function draw(svg, size) {
  await page.setViewportSize({ width: size, height: size });
  await page.setContent(`<style>*{margin:0}svg{display:block}</style>${svg}`);
  return page.screenshot({ omitBackground: true });
}

const trayIcons = {
  TRAY_TEMPLATE_16: await draw(TRAY_TEMPLATE, 16),
  TRAY_TEMPLATE_32: await draw(TRAY_TEMPLATE, 32),
  TRAY_COLOR_16: await draw(logo('tiny'), 16),
  TRAY_COLOR_32: await draw(logo('tiny'), 32),
};
const constants = Object.entries(trayIcons).map(
  ([name, png]) => `export const ${name} =\n  '${png.toString('base64')}';`,
);
writeFileSync(
  join(root, 'src/main/tray/tray-icons.generated.ts'),
  `/** PNG pictures in Base64, drawn by scripts/draw-icons.mjs. */\n\n${constants.join('\n\n')}\n`,
);

mkdirSync(join(root, 'resources'), { recursive: true });
writeFileSync(join(root, 'resources/icon.svg'), `${logo('small')}\n`);
writeFileSync(join(root, 'resources/icon.png'), await draw(logo('small'), 512));
await browser.close();
