export { isAudioOk, useAudioOkMark, useGuideEnv } from './guide-env';
export { GuideProvider } from './guide-provider';
export { useFloatingPreviewGate, useManualPreview } from './preview/use-previews';
