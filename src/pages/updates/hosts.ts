import type { Host, HostPlace } from '../frame/routes/areas';

const inMainWindow = (place: HostPlace, load: Host['load']): Host => ({
  windows: ['main'],
  place,
  load,
});

export const hosts: Host[] = [
  inMainWindow('title bar', async () => (await import('./update-pill')).UpdatePill),
  inMainWindow('below the title bar', async () => (await import('./update-strips')).UpdateStrips),
  inMainWindow('layout', async () => (await import('./dialog/update-dialog')).UpdateDialog),
  inMainWindow('layout', async () => (await import('./forced/overlay')).ForcedUpdateOverlay),
];
