import { CATALOGS } from '#shared/locales/index';
import type { FontFamily } from '#shared/prefs/appearance';
import { FONT_FAMILIES } from './tokens';

/**
 * A browser fetches a font when text first needs it, draws in another meanwhile, and then lets every
 * line jump. The Chinese font comes in a hundred parts: this loads those that our own texts need.
 */
export async function loadFonts(family: FontFamily): Promise<void> {
  const characters = [...new Set(JSON.stringify(CATALOGS['zh-CN']))].join('');
  // They lie on the disk beside the page's code. One that can't be read has its fallback.
  await document.fonts.load(`1em ${FONT_FAMILIES[family]}`, characters).catch(() => {});
}
