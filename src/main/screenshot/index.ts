export { setScreenshotContext } from './capture-context';
export {
  abortAllScreenshotRequests,
  clearScreenshotContext,
  maybeAutoTrigger,
  setAutoTriggerInterviewActive,
} from './screenshots';
export { registerScreenshotShortcuts, unregisterScreenshotShortcuts } from './shortcuts';
