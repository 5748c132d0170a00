import { createRequire } from 'node:module';
import type { Steering } from '../../capture/sound-system';

type Move = {
  [Name in keyof Steering]: [name: Name, ...Parameters<Steering[Name]>];
}[keyof Steering];

/** The same file that the core loads as its capture module, and so the same devices. */
const CAPTURE_MODULE = '../capture/index.cjs';

export const soundControls = {
  /** Plugs, unplugs or refuses an audio device, or plays another recording. */
  steerSound(...[name, ...args]: Move): void {
    const { steering } = createRequire(import.meta.url)(CAPTURE_MODULE);
    steering[name](...args);
  },
};
