/*
 * Puts together what a recording of a display shows, for the core through getSources and for
 * direct requests through captureControls. Painting goes from back to front: desktop colour, task
 * page, then the visible windows that captures may contain. Only getSources waits while captures
 * are held; pictureOfDisplay answers regardless.
 */
import type { Display, SourcesOptions } from 'electron';
import { strict } from '../strict';
import { BrowserWindow } from '../windows/browser-window';
import { NativeImage } from './native-image';
import { blank, decode, type Picture, paint, resize, toPng } from './picture';
import { screen } from './screen';
import { pictureOfTask } from './task-page';

/** The bare desktop behind all windows. */
const DESKTOP = [38, 70, 83, 255];

/** What somebody would see who looks at a recording of the display: protected windows are missing. */
async function capture(display: Display): Promise<Picture> {
  const { bounds, scaleFactor } = display;
  const picture = blank(
    Math.round(bounds.width * scaleFactor),
    Math.round(bounds.height * scaleFactor),
    DESKTOP,
  );
  const task = decode(await pictureOfTask(scaleFactor));
  if (task) paint(picture, task, 0, 0, 1);
  // Windows that are hidden or kept out of captures drop out here, before any screenshot is taken
  // of them.
  const windows = BrowserWindow.getAllWindows().filter(
    (window) => window.isVisible() && window.isInCaptures(),
  );
  const onTop = (window: BrowserWindow) => Number(window.isAlwaysOnTop());
  // The sort is stable, so windows keep their order from getAllWindows within each group, and
  // those always on top are painted last.
  for (const window of windows.toSorted((a, b) => onTop(a) - onTop(b))) {
    // Screenshots of earlier windows are awaited in this loop, so a window that passed the filter
    // can be gone by its turn.
    if (window.isDestroyed()) continue;
    // Place and opacity are read before the await, while the window is known to exist.
    const place = window.getBounds();
    const opacity = window.getOpacity();
    const page = decode(await window.webContents.screenshot().catch(() => Buffer.alloc(0)));
    if (!page) continue;
    const scaled = resize(
      page,
      Math.round(place.width * scaleFactor),
      Math.round(place.height * scaleFactor),
    );
    // Window places count from the desktop's origin, the picture from the display's corner. On a
    // display at x 1920 with scale 2, a window at x 2000 lands at pixel 160.
    const x = Math.round((place.x - bounds.x) * scaleFactor);
    const y = Math.round((place.y - bounds.y) * scaleFactor);
    paint(picture, scaled, x, y, opacity);
  }
  return picture;
}

/** The picture keeps its shape and fits into the size that was asked for. */
function fitted(image: NativeImage, size: { width: number; height: number }): NativeImage {
  const { width, height } = image.getSize();
  // The smaller ratio makes both sides fit: 1920 by 1080 into 150 by 150 gives 150 by 84. Very
  // flat pictures still keep one pixel per side.
  const scale = Math.min(size.width / width, size.height / height);
  return image.resize({
    width: Math.max(Math.round(width * scale), 1),
    height: Math.max(Math.round(height * scale), 1),
  });
}

/** While it is there, the system is slow to hand its pictures over. */
let holdUp: { over: Promise<void>; end(): void } | undefined;

export const desktopCapturer = strict('desktopCapturer', {
  async getSources({ types, thumbnailSize = { width: 150, height: 150 } }: SourcesOptions) {
    if (!types.includes('screen')) return [];
    // Displays and windows are read after this wait, so a held request shows the state after its
    // release, not that of the call.
    await holdUp?.over;
    const displays = screen.getAllDisplays();
    // A thumbnail size with a zero side skips the costly capture, and the source carries an empty
    // image.
    const wantsPicture = thumbnailSize.width > 0 && thumbnailSize.height > 0;
    return Promise.all(
      displays.map(async (display, index) => ({
        id: `screen:${display.id}:0`,
        display_id: String(display.id),
        name: displays.length === 1 ? 'Entire screen' : `Screen ${index + 1}`,
        thumbnail: wantsPicture
          ? fitted(new NativeImage(await capture(display)), thumbnailSize)
          : new NativeImage(),
        appIcon: null,
      })),
    );
  },
});

export const captureControls = {
  pictureOfTask,
  /** What a recording would show of a display now, as a PNG. */
  async pictureOfDisplay(id: number): Promise<Buffer> {
    const display = screen.getAllDisplays().find((candidate) => candidate.id === id);
    if (!display) throw new Error(`No display ${id}`);
    return toPng(await capture(display));
  },
  holdCaptures(): void {
    let end = (): void => {};
    // The promise runs its function at once, so `end` is already the resolver when it is stored
    // below.
    const over = new Promise<void>((resolve) => {
      end = resolve;
    });
    holdUp = { over, end };
  },
  releaseCaptures(): void {
    holdUp?.end();
    holdUp = undefined;
  },
};
