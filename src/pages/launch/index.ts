export { AudioDevicePicker } from './devices/audio-device-picker';
export { DevicesTab } from './devices/devices-tab';
export { PermissionCheckDialog } from './privacy/permission-check-dialog';
export { PrivacyPanel } from './privacy/privacy-panel';
export { usePrivacyPreflight } from './privacy/privacy-preflight';
export { PrivacyRow } from './privacy/privacy-row';
export { PrivacyStrip } from './privacy/privacy-strip';
export { privacyToggles, usePrivacyActions } from './privacy/use-privacy-actions';
export { usePrivacyStatus } from './privacy/use-privacy-status';
