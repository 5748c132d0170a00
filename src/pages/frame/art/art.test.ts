/*
 * Reads the ids and the `url(#…)` references out of every drawing, mascot and logo alike, and
 * compares them.
 */
import { expect, test } from 'vitest';
import { LOGO_ART } from './logo';
import { KOI_ART } from './mascot';

test.each(Object.entries({ ...KOI_ART, ...LOGO_ART }))(
  '%s names its gradients so that each drawn copy can have its own',
  (_name, art) => {
    const ids = [...art.matchAll(/\bid="([^"]+)"/g)].map(([, id]) => id);
    const used = [...art.matchAll(/url\(#([^)]+)\)/g)].map(([, id]) => id);
    expect(ids.filter((id) => !id?.startsWith('__QV__-'))).toEqual([]);
    // Holds both ways: no reference without its gradient, no gradient unused.
    expect(new Set(used)).toEqual(new Set(ids));
  },
);
