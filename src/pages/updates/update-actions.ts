import { UPDATE_DOWNLOAD_PAGE_FALLBACK } from '#shared/deployment-settings';
import { tryCore } from '../frame/bridge';

/** What the buttons ask of the core. Whatever comes of it arrives as an event. */

export const checkForUpdate = (): void => void tryCore('update:check');

export const downloadUpdate = (): void => void tryCore('update:download');

export const installUpdate = (): void => void tryCore('update:install');

export const quitApp = (): void => void tryCore('app:quit');

export function openDownloadPage(update: { manualDownloadUrl?: string | undefined } | null): void {
  void tryCore('app:open-link', update?.manualDownloadUrl ?? UPDATE_DOWNLOAD_PAGE_FALLBACK);
}
