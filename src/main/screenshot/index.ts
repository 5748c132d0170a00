export { setScreenshotContext } from './capture-context';
export {
  abortAllScreenshotRequests,
  cancelAutoTrigger,
  clearScreenshotContext,
  maybeAutoTrigger,
  setAutoTriggerInterviewActive,
} from './screenshots';
export { registerScreenshotShortcuts, unregisterScreenshotShortcuts } from './shortcuts';
