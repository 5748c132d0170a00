import { APPEARANCE_LIMITS, keepWithin } from '#shared/prefs/appearance';

/**
 * How the floating window lets its background through: as a whole, text included ("window"), or
 * with a transparent window whose page paints a translucent background ("background").
 */
type FloatingTransparency = 'window' | 'background';

export function floatingTransparencyMode(
  platform: string,
  env: Readonly<Record<string, string | undefined>>,
): FloatingTransparency {
  if (env.QUORVEL_FLOATING_WINDOW_OPACITY === '1') return 'window';
  if (env.QUORVEL_FLOATING_TRANSPARENT === '1') return 'background';
  return platform === 'darwin' ? 'background' : 'window';
}

/** The opacity of the window itself. */
export function windowOpacityFor(mode: FloatingTransparency, backgroundOpacity: number): number {
  return mode === 'background'
    ? 1
    : keepWithin(backgroundOpacity, APPEARANCE_LIMITS.backgroundOpacity);
}
