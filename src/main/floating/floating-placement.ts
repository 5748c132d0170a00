import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, type BrowserWindow, screen } from 'electron';
import { isRecord } from '#shared/base/is-record';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { getMainWindow } from '../bridge/open-windows';
import {
  type FloatingPlacement,
  type Rect,
  resolveFloatingBounds,
} from '../windows/window-placement';

const PLACEMENT_FILE = 'floating-placement.json';

/** A window is moved in several goes: only where it comes to rest is worth a write. */
const SAVE_DELAY_MS = 500;

const PLACEMENT_FIELDS = ['displayId', 'x', 'y', 'width', 'height'] as const;

/** Where a new floating window opens: where the user left it, else beside the main window. */
export function initialFloatingBounds(): Rect {
  return resolveFloatingBounds(readSavedPlacement(), screen.getAllDisplays(), anchorDisplayId());
}

/** Remembers where the user puts the window. */
export function rememberPlacement(window: BrowserWindow, clock: Clock): void {
  const atRest = new Timer(clock);
  const saveSoon = () => atRest.set(SAVE_DELAY_MS, saveNow);
  const saveNow = () => {
    atRest.clear();
    savePlacement(window);
  };
  window.on('moved', saveSoon).on('resized', saveSoon).on('hide', saveNow).on('close', saveNow);
  window.once('closed', () => atRest.clear());
}

function asPlacement(stored: unknown): FloatingPlacement | undefined {
  if (!isRecord(stored)) return undefined;
  const { displayId, x, y, width, height, displayBounds } = stored as unknown as FloatingPlacement;
  const placement = { displayId, x, y, width, height, displayBounds };
  const sound = PLACEMENT_FIELDS.every((field) => Number.isFinite(placement[field]));
  return sound && width > 0 && height > 0 ? placement : undefined;
}

function readSavedPlacement(): FloatingPlacement | undefined {
  try {
    return asPlacement(JSON.parse(readFileSync(placementPath(), 'utf8')));
  } catch {
    return undefined;
  }
}

function savePlacement(window: BrowserWindow): void {
  if (window.isDestroyed() || window.isMinimized()) return;
  const bounds = window.getBounds();
  const { x, y, width, height } = bounds;
  const { id: displayId, bounds: displayBounds } = screen.getDisplayMatching(bounds);
  const placement: FloatingPlacement = { displayId, x, y, width, height, displayBounds };
  try {
    writeFileSync(placementPath(), JSON.stringify(placement));
  } catch (error) {
    console.error('[Floating] 保存窗口位置失败', error);
  }
}

function anchorDisplayId(): number {
  const main = getMainWindow();
  const display = main
    ? screen.getDisplayMatching(main.getBounds())
    : screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  return display.id;
}

function placementPath(): string {
  return join(app.getPath('userData'), PLACEMENT_FILE);
}
