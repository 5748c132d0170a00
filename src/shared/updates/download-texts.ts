/*
 * Turns a download's size, percentage, speed and remaining seconds into short display texts.
 * Speeds of a megabyte or more reuse the megabyte format.
 */
import { clamp } from '#shared/base/clamp';
import { t } from '#shared/text/i18n';

const KILOBYTE = 1024;
const MEGABYTE = 1024 * KILOBYTE;

export function formatMegabytes(bytes: number): string {
  return bytes > 0 ? `${(bytes / MEGABYTE).toFixed(1)} MB` : '0 MB';
}

export function wholePercent(percent: number): number {
  return clamp(Math.round(percent), 0, 100);
}

export function formatSpeed(bytesPerSecond: number): string {
  if (!Number.isFinite(bytesPerSecond) || bytesPerSecond <= 0) return '—';
  if (bytesPerSecond >= MEGABYTE) return `${formatMegabytes(bytesPerSecond)}/s`;
  // At least 1, so that a slow but moving download, say 100 bytes a second, doesn't read as 0
  // KB/s.
  return `${Math.max(1, Math.round(bytesPerSecond / KILOBYTE))} KB/s`;
}

/** The longer the wait, the coarser its text, so that it doesn't change at every report. */
export function formatEta(etaSeconds: number | null): string {
  if (etaSeconds === null || !Number.isFinite(etaSeconds)) return t('update.eta.calculating');
  const seconds = Math.round(etaSeconds);
  if (seconds < 60) return t('update.eta.underMinute');
  if (seconds < 600) {
    // Rounding comes before the split into minutes and seconds: 596 becomes 600 and gives 10 and
    // 0, never 9 minutes 60.
    const tens = Math.round(seconds / 10) * 10;
    const [m, sec] = [Math.floor(tens / 60), tens % 60];
    return sec === 0 ? t('update.eta.min', { m }) : t('update.eta.minSec', { m, sec });
  }
  const minutes = Math.round(seconds / 60);
  if (seconds < 3600) return t('update.eta.minRounded', { m: minutes });
  // 7190 seconds are 120 whole minutes by now, hence 2 hours and no minutes.
  const [h, m] = [Math.floor(minutes / 60), minutes % 60];
  return m === 0 ? t('update.eta.hour', { h }) : t('update.eta.hourMin', { h, m });
}
