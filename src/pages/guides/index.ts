export { OnboardingReminderBanner } from './first-steps/reminder-banner';
export { isAudioOk, useAudioOkMark, useGuideEnv } from './guide-env';
export { GuideProvider } from './guide-provider';
export { FloatingHelpPanel } from './live/help-panel';
export { GuideStrip, GuideTourOverlay } from './live/step-views';
export { useFloatingLiveGuide } from './live/use-live-guide';
export { useFloatingPreviewGate, useManualPreview } from './preview/use-previews';
