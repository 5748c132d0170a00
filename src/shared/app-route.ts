/** The main-window routes that the floating window may ask for. */
export const MAIN_ROUTES_FROM_FLOATING: readonly string[] = [
  '/login',
  '/settings?section=shortcuts',
];

/** The windows that show our page at a route of their own, beside the main window. */
const WINDOW_PAGES = ['#/floating', '#/screenshot-overlay', '#/reminder-card'];

export function isOpenableMainRoute(route: unknown): route is string {
  return typeof route === 'string' && MAIN_ROUTES_FROM_FLOATING.includes(route);
}

/** Whether a location hash is a route of the main window. */
export function isAppRouteHash(hash: string): boolean {
  return !WINDOW_PAGES.some((page) => hash.startsWith(page));
}

/** As much of a message's sender as the rules below look at. */
interface SenderInfo {
  readonly sender: unknown;
  readonly senderFrame: unknown;
}

interface WindowInfo {
  isDestroyed(): boolean;
  readonly webContents: { readonly mainFrame: unknown };
}

/** Whether a message comes from the main frame of just this window. */
export function isMainFrameOf(from: SenderInfo, window: WindowInfo | undefined): boolean {
  if (!window || window.isDestroyed() || !from.senderFrame) return false;
  return from.sender === window.webContents && from.senderFrame === window.webContents.mainFrame;
}
