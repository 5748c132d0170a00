export { bareServer, updateFeed } from './connection';
export { getDeviceFingerprint } from './device-fingerprint';
