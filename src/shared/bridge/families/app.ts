import type { OpenedFile, OpenOptions, SaveOptions } from '#shared/bridge/files';
import { anyPage, event, floatingWindow, mainWindow, trustedPage } from '#shared/bridge/rows';
import type { AppConfig } from '#shared/config/app-config';

/** The application, its files and its main window. */
export const app = {
  requests: {
    'file:open': anyPage<[options?: OpenOptions], OpenedFile | { error: string } | undefined>(),
    'file:save': anyPage<[options: SaveOptions], { filePath: string } | undefined>(),
    'app:version': anyPage<[], string>(),
    'app:config': anyPage<[], AppConfig>(),
    'app:device-id': anyPage<[], string>(),
    // Dormant: pages read and change this among the preferences.
    'app:set-login-item': anyPage<[enabled: boolean], boolean>(),
    'app:login-item': anyPage<[], boolean>(),
    'app:about-panel': anyPage<[], true>(),
    'app:boot-id': mainWindow<[], string | undefined>(),
    'app:open-route': floatingWindow<[path: string], { ok: boolean }>(),
    'app:clear-cache': anyPage<[], true>(),
    'app:open-link': trustedPage<[url: string], { ok: true } | { ok: false; error: string }>(),
    'app:quit': trustedPage<[], { ok: true }>(),
    /** Dormant: pages start the application again only for a permission, by `permission:relaunch`. */
    'app:relaunch': trustedPage<[], { ok: true } | { ok: false; reason: 'BUSY' }>(),
    'app:on-screen': mainWindow<[], boolean>(),
    'attribution:take': trustedPage<
      [],
      { source: string; medium: string; campaign: string } | undefined
    >(),
    'attribution:clear': trustedPage<[], { ok: true }>(),
  },
  messages: {
    /** Something in page storage has changed that must outlive a crash. */
    'app:write-storage': trustedPage<[]>(),
    /** The page has ended what was under way. */
    'quit:finished': mainWindow<[]>(),
    /** Whether a form is open whose content would be lost. */
    'quit:unsaved-form': mainWindow<[isOpen: boolean]>(),
    'window:minimize': trustedPage<[]>(),
    'window:maximize': trustedPage<[]>(),
    'window:close': trustedPage<[]>(),
    /** Somebody waits for what the main window has to say, and may be in another program. */
    'window:show': mainWindow<[]>(),
  },
  events: {
    'app:on-screen-changed': event<[isOnScreen: boolean]>(),
    'app:navigate': event<[path: string]>(),
    /** The application quits as soon as the page has finished, or has had its time. */
    'quit:finish': event<[]>(),
  },
};
