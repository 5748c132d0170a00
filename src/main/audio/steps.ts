/** What starting and quitting do for this area. */

export { inputDeviceCount, stopAudioPipeline, waitForPendingSttReport } from './index';
export { registerAmbientIPC, registerAudioIPC } from './requests';
