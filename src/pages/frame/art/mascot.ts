import { goldenCarp, saltedCarp } from './carp';

/** The salted fish, for what is empty or went wrong; 阿澄, who has turned over and swims. */
export type MascotState = 'xianyu' | 'acheng';

/** Fragments for a canvas of 512 by 512 units. */
export const KOI_ART: Record<MascotState, string> = {
  xianyu: `
<ellipse cx="262" cy="424" rx="196" ry="22" fill="#7AA2FF" opacity=".16"/>
<g transform="translate(0 96) scale(1 .74)">${saltedCarp('__QV__-sb')}</g>
<path d="M448 232C464 256 472 266 472 279A24 24 0 0 1 424 279C424 266 432 256 448 232Z" fill="#7AA2FF"/>
<g fill="none" stroke="#7AA2FF" stroke-width="9"><circle cx="416" cy="178" r="10"/><circle cx="440" cy="128" r="15" opacity=".7"/><circle cx="456" cy="66" r="21" opacity=".45"/></g>`,
  acheng: `
<g transform="translate(0 -20)">${goldenCarp('__QV__-xb')}</g>
<path d="M40 434Q76 410 112 434T184 434T256 434T328 434T400 434T472 434" fill="none" stroke="#7AA2FF" stroke-width="16" stroke-linecap="round" opacity=".55"/>`,
};
