/** Pages on which people read and fill in a lot: nothing but a little sky behind them. */
const PLAIN_ROUTES = [
  '/resume',
  '/knowledge',
  '/interview-config',
  '/history',
  '/settings',
  '/feedback',
];

type SkyBackdrop = 'plain' | 'band';

export function skyBackdropFor(path: string): SkyBackdrop {
  const page = `${path.replace(/\/+$/, '')}/`;
  return PLAIN_ROUTES.some((route) => page.startsWith(`${route}/`)) ? 'plain' : 'band';
}
