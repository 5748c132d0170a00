import { type Display, desktopCapturer, type NativeImage, screen } from 'electron';
import type { TextKey } from '#shared/locales/index';
import type { SelectionRect } from '#shared/screenshot/events';
import { t } from '#shared/text/i18n';
import { checkPermission } from '../permissions/permissions';
import { matchCaptureSourceDetailed } from '../windows/window-placement';
import { physicalRect, pixelRatios } from './crop';
import type { PictureFolder } from './picture-folder';

const PICTURE_QUALITY = 90;
const THUMBNAIL_QUALITY = 78;
const THUMBNAIL_WIDTH = 1024;

/** More than rounding explains. */
const RATIO_TOLERANCE = 0.01;

export interface DisplayRegion extends SelectionRect {
  /** The primary display stands in for none, and for one that is gone. */
  displayId: number | undefined;
}

export interface Capture {
  tempPath: string;
  thumbnailBase64: string;
}

class CaptureFailure extends Error {
  constructor(
    message: string,
    readonly code?: 'PERMISSION_DENIED' | 'DISPLAY_MATCH_FAILED',
  ) {
    super(message);
  }
}

/** Why the screen may not be captured; nothing when it may. */
export function permissionFailure(check = checkPermission('screen')): CaptureFailure | undefined {
  if (!check.shouldBlock) return undefined;
  const message = check.message || t('system.screenshot.permissionDenied');
  return new CaptureFailure(message, 'PERMISSION_DENIED');
}

/** Cuts a region out of its display at the display's full resolution. A failure leaves no file. */
export async function captureRegion(
  region: DisplayRegion,
  folder: PictureFolder,
  platform = process.platform,
): Promise<Capture> {
  const permission = checkPermission('screen');
  console.log(
    `[Screenshot] captureRegion · TCC.screen=${permission.status} ` +
      `shouldBlock=${permission.shouldBlock === true} rect=${JSON.stringify(region)}`,
  );
  const refusal = permissionFailure(permission);
  if (refusal) throw refusal;

  const display =
    screen.getAllDisplays().find(({ id }) => id === region.displayId) ?? screen.getPrimaryDisplay();
  const picture = await pictureOf(display, platform);
  warnOfOtherScale(picture, display);

  const area = physicalRect(region, picture.getSize(), display.size);
  const cut = picture.crop(area);
  const thumbnail = area.width > THUMBNAIL_WIDTH ? cut.resize({ width: THUMBNAIL_WIDTH }) : cut;
  const thumbnailBase64 = thumbnail.toJPEG(THUMBNAIL_QUALITY).toString('base64');
  return { tempPath: await folder.put(cut.toJPEG(PICTURE_QUALITY)), thumbnailBase64 };
}

async function pictureOf(display: Display, platform: string): Promise<NativeImage> {
  // Without the permission macOS doesn't refuse: it just shows nothing.
  const nothingSeen = (onMac: TextKey, elsewhere: TextKey) =>
    platform === 'darwin'
      ? new CaptureFailure(t(onMac), 'PERMISSION_DENIED')
      : new CaptureFailure(t(elsewhere));

  const width = Math.round(display.size.width * display.scaleFactor);
  const height = Math.round(display.size.height * display.scaleFactor);
  console.log(`[Screenshot] getSources · display=${display.id} size=${width}x${height}`);
  const sources = await desktopCapturer.getSources({
    types: ['screen'],
    thumbnailSize: { width, height },
  });
  const { status } = checkPermission('screen');
  console.log(`[Screenshot] getSources · sources=${sources.length} TCC.screen=${status}`);
  if (sources.length === 0) {
    throw nothingSeen('system.screenshot.noSourcesPermission', 'system.screenshot.noSources');
  }

  const displays = screen.getAllDisplays();
  const match = matchCaptureSourceDetailed(sources, display, displays);
  if (!match) {
    const message = t('system.screenshot.multiDisplay', { n: sources.length });
    throw new CaptureFailure(message, 'DISPLAY_MATCH_FAILED');
  }
  if (match.method !== 'display_id') {
    console.warn(
      `[Screenshot] display ${display.id} matched by ${match.method} · ` +
        `sources=${sources.length} displays=${displays.length} source=${match.source.id}`,
    );
  }

  const picture = match.source.thumbnail;
  const size = picture.getSize();
  if (picture.isEmpty() || size.width === 0 || size.height === 0) {
    throw nothingSeen('system.screenshot.emptyPermission', 'system.screenshot.emptyProtected');
  }
  return picture;
}

function warnOfOtherScale(picture: NativeImage, { size, scaleFactor }: Display): void {
  const { x, y } = pixelRatios(picture.getSize(), size);
  if ([x, y].every((ratio) => Math.abs(ratio - scaleFactor) <= RATIO_TOLERANCE)) return;
  console.warn(
    `[Screenshot] picture differs from the display's scale · ` +
      `ratioX=${x.toFixed(3)} ratioY=${y.toFixed(3)} scaleFactor=${scaleFactor}`,
  );
}
