/** The main-window routes that the floating window may ask for. */
const MAIN_ROUTES_FROM_FLOATING: readonly string[] = ['/login', '/settings?section=shortcuts'];

/** The windows that show our page at a route of their own, beside the main window. */
const WINDOW_PAGES = ['floating', 'screenshot-overlay', 'reminder-card'] as const;

export type WindowKind = 'main' | (typeof WINDOW_PAGES)[number];

export function isOpenableMainRoute(route: unknown): route is string {
  return typeof route === 'string' && MAIN_ROUTES_FROM_FLOATING.includes(route);
}

/** Which window a page is in: its location hash alone says it. */
export function windowKindOf(hash: string): WindowKind {
  return WINDOW_PAGES.find((page) => hash.startsWith(`#/${page}`)) ?? 'main';
}

/** Whether a location hash is a route of the main window. */
export function isAppRouteHash(hash: string): boolean {
  return windowKindOf(hash) === 'main';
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
