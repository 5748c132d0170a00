/*
 * Draws the fish in a given state and passes its motion on as data attributes, together with
 * whether it should rest because the window isn't in front. Nothing here moves by itself.
 */
import type { CSSProperties } from 'react';
import { KOI_ART, type MascotState } from '../art/mascot';
import { useWindowFocused } from '../hooks/use-window-focused';
import { InlineArt } from './inline-art';
import './koi-mascot.css';

interface KoiMascotProps {
  state: MascotState;
  size?: number;
  motion?: 'none' | 'swim' | 'leap';
  /** Its name for screen readers; without one it is an ornament that they pass over. */
  label?: string;
  style?: CSSProperties;
}

/**
 * An empty label counts as none, so the drawing is then hidden from screen readers.
 */
export function KoiMascot({ state, size = 120, motion = 'none', label, style }: KoiMascotProps) {
  const isWatched = useWindowFocused();
  return (
    <InlineArt
      art={KOI_ART[state]}
      size={size}
      idPrefix="qv-koi-"
      className="qv-koi"
      style={style}
      data-state={state}
      data-motion={motion}
      data-resting={!isWatched}
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
    />
  );
}
