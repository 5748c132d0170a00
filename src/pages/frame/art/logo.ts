import { goldenCarp } from './carp';

/** The full mark, and one that still reads at the size of an icon. */
type LogoVariant = 'small' | 'tiny';

const BEAM =
  'M110 320C150 343 200 352 256 352S362 343 402 320L387 362Q385 368 379 370C344 387 303 394 256 394S168 387 133 370Q127 368 125 362Z';
const PILLARS =
  'M176 380h40v88a8 8 0 0 1-8 8h-24a8 8 0 0 1-8-8zM296 380h40v88a8 8 0 0 1-8 8h-24a8 8 0 0 1-8-8z';

/** Its lower edge is the mark's own, with the rounded corners. */
const WAVE =
  'M7 440C50 420 96 420 140 440S226 462 268 444S352 420 396 440S470 454 504 442A112 112 0 0 1 400 512H112A112 112 0 0 1 7 440Z';

/** The carp leaps from a wave over the gate. Fragments for a canvas of 512 by 512 units. */
export const LOGO_ART: Record<LogoVariant, string> = {
  small: mark(
    '__QV__-qv-small',
    BEAM + PILLARS,
    (koiId) =>
      `<g transform="translate(262 192) rotate(-20) scale(.8) translate(-240 -270)">${goldenCarp(koiId)}</g>`,
  ),
  tiny: mark(
    '__QV__-qv-tiny',
    BEAM,
    (koiId) =>
      `<g transform="translate(262 204) rotate(-16) scale(.98) translate(-240 -270)">${goldenCarp(koiId)}</g>`,
  ),
};

function mark(id: string, gate: string, leapingCarp: (koiId: string) => string): string {
  return `
<defs>
<linearGradient id="${id}-bg" x1="0" y1="0" x2="1" y2="1"><stop stop-color="#12203D"/><stop offset="1" stop-color="#050912"/></linearGradient>
<linearGradient id="${id}-gate" gradientUnits="userSpaceOnUse" x1="0" y1="280" x2="0" y2="460"><stop stop-color="#9DBBFF"/><stop offset="1" stop-color="#5B7FE8"/></linearGradient>
</defs>
<rect width="512" height="512" rx="112" fill="url(#${id}-bg)"/>
<path d="${gate}" fill="url(#${id}-gate)"/>
<path d="${WAVE}" fill="#7AA2FF"/>
${leapingCarp(`${id}-koi`)}`;
}
