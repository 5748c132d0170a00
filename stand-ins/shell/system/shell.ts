import { dirname } from 'node:path';
import { headless } from '../browser';
import { playedAddress } from '../played-sites';
import { strict } from '../strict';
import { openForPerson } from './person';

/** The addresses that the application handed to other programs. */
const opened: string[] = [];

export const shell = strict('shell', {
  async openExternal(url: string): Promise<void> {
    if (!URL.canParse(url)) throw new Error(`Invalid URL: ${url}`);
    opened.push(url);
    if (!headless) openForPerson(playedAddress(url) ?? url);
  },
  showItemInFolder(path: string): void {
    if (!headless) openForPerson(dirname(path));
  },
});

export const shellControls = {
  listOpened: (): string[] => [...opened],
  /** The same, as a person's browser has to be given them. */
  listOpenedForPerson: (): string[] => opened.map((url) => playedAddress(url) ?? url),
};
