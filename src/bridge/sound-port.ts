import { ipcRenderer } from 'electron';
import { SOUND_PORT } from '#shared/audio/sound-page';

/* All that the hidden sound page gets in place of the bridge: one port to the core. */

declare const window: { postMessage(message: string, origin: string, ports: unknown[]): void };

ipcRenderer.on(SOUND_PORT, ({ ports }) => window.postMessage(SOUND_PORT, '*', ports));
