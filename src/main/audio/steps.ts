/** What starting and quitting do for this area. */

export {
  inputDeviceCount,
  outputDeviceCount,
  stopAudioPipeline,
  waitForPendingSttReport,
} from './index';
export { registerAmbientIPC, registerAudioIPC } from './requests';
