import { existsSync } from 'node:fs';
import { headless } from '../browser';
import { strict } from '../strict';
import { openForPerson } from './person';

/** What the application handed to other programs. */
const opened: string[] = [];
const revealed: string[] = [];

export const shell = strict('shell', {
  async openExternal(url: string): Promise<void> {
    if (!URL.canParse(url)) throw new Error(`Invalid URL: ${url}`);
    opened.push(url);
    if (!headless) openForPerson(url);
  },
  async openPath(path: string): Promise<string> {
    if (!existsSync(path)) return 'No such file or directory';
    opened.push(path);
    if (!headless) openForPerson(path);
    return '';
  },
  showItemInFolder: (path: string): void => void revealed.push(path),
  beep: (): void => {},
});

export const shellControls = {
  listOpened: (): string[] => [...opened],
  listRevealed: (): string[] => [...revealed],
};
