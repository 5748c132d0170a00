/**
 * The one carp that mascot and logo share, facing right on a canvas of 512 by 512 units.
 * Ids begin with a placeholder that each drawn copy replaces by a prefix of its own.
 */

const OUTLINE = '#0A1530';

/**
 * Only what differs between the two carps. The outline colour is shared, and so are the shapes.
 */
interface CarpColours {
  bodyTop: string;
  bodyBottom: string;
  fins: string;
  belly: string;
}

const GOLD: CarpColours = {
  bodyTop: '#F8C56A',
  bodyBottom: '#EE9A2E',
  fins: '#F7C873',
  belly: '#FCE7B8',
};

const GREY_BLUE: CarpColours = {
  bodyTop: '#D5DCEA',
  bodyBottom: '#AEB9CE',
  fins: '#9FABC2',
  belly: '#E6EBF4',
};

/**
 * Tail and fins each start with an absolute `M` and close with `Z`, so `carp` can join the three
 * strings into one path. Their open ends lie inside the body's ellipse, which is painted later and
 * hides the joints.
 */
const TAIL =
  'M160 242C142 206 108 178 64 168C42 164 28 180 36 200C46 222 62 238 84 252C96 260 96 276 84 284C62 298 46 314 36 336C28 356 42 372 64 368C108 358 142 330 160 294Z';
const DORSAL_FIN =
  'M346 176C326 130 270 98 212 100C194 100 188 114 198 126C212 144 206 170 176 206Z';
const BELLY_FIN =
  'M296 384C286 412 258 430 222 428C208 427 204 415 213 406C226 393 228 380 220 366Z';

/** One eye a cross, the other shut, and the mouth says the rest. */
export function saltedCarp(bodyId: string): string {
  // The face comes after the body because SVG paints in document order. The mouth curves up to y
  // 290 between ends at 314, and as y grows downwards, its corners hang.
  return `${carp(bodyId, GREY_BLUE)}
<g fill="none" stroke="${OUTLINE}" stroke-width="13" stroke-linecap="round"><path d="M282 222L312 258M312 222L282 258"/><path d="M356 250Q374 226 392 250"/><path d="M318 314Q337 290 356 314"/></g>`;
}

/**
 * The opposite mouth: its curve is pulled down to 314 between ends at 288, a smile. The pupils sit
 * 5 and 4 units right of the whites' centres, so it looks the way it faces.
 */
export function goldenCarp(bodyId: string): string {
  return `${carp(bodyId, GOLD)}
<g fill="#fff"><circle cx="298" cy="240" r="31"/><circle cx="372" cy="240" r="29"/></g>
<g fill="${OUTLINE}"><circle cx="303" cy="242" r="21"/><circle cx="376" cy="242" r="20"/></g>
<g fill="#fff"><circle cx="311" cy="234" r="7.5"/><circle cx="384" cy="234" r="7"/></g>
<path d="M316 288Q338 314 360 288" fill="none" stroke="${OUTLINE}" stroke-width="12" stroke-linecap="round"/>
<g fill="#F08C8C" opacity=".55"><ellipse cx="264" cy="290" rx="20" ry="13"/><ellipse cx="396" cy="288" rx="15" ry="12"/></g>`;
}

/**
 * Paints from back to front: fins, body, belly, scales. `bodyId` names the gradient and is also
 * what the body's fill refers to, so two carps in one document need different ids. The belly's
 * lower edge is an arc with the body's own radii, 150 and 122; whoever resizes the ellipse must
 * change that path as well.
 */
function carp(bodyId: string, colours: CarpColours): string {
  return `
<defs><linearGradient id="${bodyId}" x1="0" y1="0" x2="0" y2="1"><stop stop-color="${colours.bodyTop}"/><stop offset="1" stop-color="${colours.bodyBottom}"/></linearGradient></defs>
<path d="${TAIL}${DORSAL_FIN}${BELLY_FIN}" fill="${colours.fins}"/>
<ellipse cx="275" cy="270" rx="150" ry="122" fill="url(#${bodyId})"/>
<path d="M149 337A150 122 0 0 0 401 337C366 326 326 322 276 322C226 322 184 328 149 337Z" fill="${colours.belly}" opacity=".55"/>${SCALES}`;
}

/**
 * Read only when `carp` is called, so it may stand below it. A call made while this module still
 * loads would fail.
 */
const SCALES = `
<path d="M222 188Q200 206 222 224M184 226Q162 244 184 262M222 240Q200 258 222 276M184 278Q162 296 184 314" fill="none" stroke="${OUTLINE}" stroke-width="9" stroke-linecap="round" opacity=".16"/>`;
