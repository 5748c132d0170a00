/*
 * Translates print options into the parameters of the browser's PDF command, with paper and
 * margins renamed and all other options passed on unchanged.
 */
import type { PrintToPDFOptions } from 'electron';
import type { Protocol } from '../chromium/connection';

/** Width and height in inches. */
const PAPER = { A3: [11.7, 16.54], A4: [8.27, 11.7], A5: [5.83, 8.27], Letter: [8.5, 11] } as const;

export function printSettings(options: PrintToPDFOptions): Protocol.Page.printToPDFParameters {
  const { pageSize = 'Letter', margins = {}, ...alike } = options;
  return { ...alike, ...paper(pageSize), ...marginSettings(margins) };
}

function paper(size: NonNullable<PrintToPDFOptions['pageSize']>) {
  if (typeof size === 'object') return { paperWidth: size.width, paperHeight: size.height };
  // Only the four sizes of the table are known by name; 'Legal', for example, throws.
  if (!(size in PAPER)) throw new Error(`The stand-in shell has no paper of size ${size}`);
  const [paperWidth, paperHeight] = PAPER[size as keyof typeof PAPER];
  return { paperWidth, paperHeight };
}

/**
 * `{ top: 0.4 }` becomes `{ marginTop: 0.4 }`. A side that isn't given stays out, which leaves it
 * to the browser.
 */
function marginSettings(margins: NonNullable<PrintToPDFOptions['margins']>) {
  return Object.fromEntries(
    Object.entries(margins).map(([side, inches]) => [
      `margin${side.charAt(0).toUpperCase()}${side.slice(1)}`,
      inches,
    ]),
  );
}
