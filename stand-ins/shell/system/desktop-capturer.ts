import type { Display, SourcesOptions } from 'electron';
import { strict } from '../strict';
import { BrowserWindow } from '../windows/browser-window';
import { NativeImage } from './native-image';
import { blank, decode, paint, resize } from './picture';
import { screen } from './screen';

/** The bare desktop behind all windows. */
const DESKTOP = [38, 70, 83, 255];

/** What somebody would see who looks at a recording of the display: protected windows are missing. */
async function capture(display: Display): Promise<NativeImage> {
  const { bounds, scaleFactor } = display;
  const picture = blank(
    Math.round(bounds.width * scaleFactor),
    Math.round(bounds.height * scaleFactor),
    DESKTOP,
  );
  const windows = BrowserWindow.getAllWindows().filter(
    (window) => window.isVisible() && !window.isContentProtected(),
  );
  const onTop = (window: BrowserWindow) => Number(window.isAlwaysOnTop());
  for (const window of windows.toSorted((a, b) => onTop(a) - onTop(b))) {
    if (window.isDestroyed()) continue;
    const place = window.getBounds();
    const opacity = window.getOpacity();
    const page = decode(await window.webContents.screenshot());
    if (!page) continue;
    const scaled = resize(
      page,
      Math.round(place.width * scaleFactor),
      Math.round(place.height * scaleFactor),
    );
    const x = Math.round((place.x - bounds.x) * scaleFactor);
    const y = Math.round((place.y - bounds.y) * scaleFactor);
    paint(picture, scaled, x, y, opacity);
  }
  return new NativeImage(picture);
}

/** The picture keeps its shape and fits into the size that was asked for. */
function fitted(image: NativeImage, size: { width: number; height: number }): NativeImage {
  const { width, height } = image.getSize();
  const scale = Math.min(size.width / width, size.height / height);
  return image.resize({
    width: Math.max(Math.round(width * scale), 1),
    height: Math.max(Math.round(height * scale), 1),
  });
}

export const desktopCapturer = strict('desktopCapturer', {
  async getSources({ types, thumbnailSize = { width: 150, height: 150 } }: SourcesOptions) {
    if (!types.includes('screen')) return [];
    const displays = screen.getAllDisplays();
    const wantsPicture = thumbnailSize.width > 0 && thumbnailSize.height > 0;
    return Promise.all(
      displays.map(async (display, index) => ({
        id: `screen:${display.id}:0`,
        display_id: String(display.id),
        name: displays.length === 1 ? 'Entire screen' : `Screen ${index + 1}`,
        thumbnail: wantsPicture ? fitted(await capture(display), thumbnailSize) : new NativeImage(),
        appIcon: null,
      })),
    );
  },
});
