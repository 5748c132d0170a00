import { CATALOGS } from '#shared/locales/index';
import type { FontFamily } from '#shared/prefs/appearance';
import type { Clock } from '#shared/time/clock';
import { FONT_FAMILIES } from './tokens';

/** The fonts lie on the disk. Where even that is slow, a page in another font is better than none. */
const LONGEST_WAIT_MS = 1000;

/**
 * A browser fetches a font when text first needs it, draws in another meanwhile, and then lets every
 * line jump. The Chinese font comes in a hundred parts: this loads those that our own texts need.
 */
export function loadFonts(family: FontFamily, clock: Clock): Promise<void> {
  const characters = [...new Set(JSON.stringify(CATALOGS['zh-CN']))].join('');
  return new Promise((resolve) => {
    const timer = clock.setTimeout(resolve, LONGEST_WAIT_MS);
    const end = (): void => {
      clock.clearTimeout(timer);
      resolve();
    };
    document.fonts.load(`1em ${FONT_FAMILIES[family]}`, characters).then(end, end);
  });
}
