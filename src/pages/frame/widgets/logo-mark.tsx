import type { CSSProperties } from 'react';
import { LOGO_ART } from '../art/logo';
import { InlineArt } from './inline-art';

/** Up to this size in pixels the full mark would blur. */
const TINY_UP_TO = 24;

export function LogoMark({ size = 36, style }: { size?: number; style?: CSSProperties }) {
  return (
    <InlineArt
      art={size <= TINY_UP_TO ? LOGO_ART.tiny : LOGO_ART.small}
      size={size}
      idPrefix="qv-logo-"
      className="qv-logo-mark"
      style={style}
      aria-hidden
    />
  );
}
