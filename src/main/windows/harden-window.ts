import type { BrowserWindow } from 'electron';

export function applyGlobalHardening(_onAbout?: () => void, _onQuit?: () => void): void {}
export function hardenWindow(_window: BrowserWindow): void {}
