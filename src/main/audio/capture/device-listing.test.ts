/*
 * Asks one listing twice, first while its only candidate fails to load and then once it loads, so
 * a failed search must not be remembered.
 */
import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { PlayedAudioCapture } from '../../../../stand-ins/capture/audio-capture';
import { SoundSystem } from '../../../../stand-ins/capture/sound-system';
import { DeviceListing } from './device-listing';

test('without the module nothing is known, and it is looked for again', async () => {
  class AudioCapture extends PlayedAudioCapture {
    constructor() {
      super(new SoundSystem(new FakeClock()));
    }
    /**
     * A count of -1 can't be true, so the listing has to drop it and count the outputs itself.
     * That gives the 2 expected at the end.
     */
    override getLoopbackDiagnostics = () => ({
      ...super.getLoopbackDiagnostics(),
      activeOutputs: -1,
    });
  }
  let isInstalled = false;
  function load() {
    if (!isInstalled) throw new Error('not found');
    return { AudioCapture };
  }
  const listing = new DeviceListing(() => [{ path: '/module', load }]);
  expect(await listing.devices()).toEqual({ input: [], output: [] });
  expect([await listing.count('input'), await listing.loopbackDiagnostics()]).toEqual([null, null]);

  isInstalled = true;
  expect(await listing.count('input')).toBe(2);
  expect(await listing.loopbackDiagnostics()).toMatchObject({ activeOutputs: 2, muted: null });
});
