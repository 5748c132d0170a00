export { bareServer, server, updateFeed } from './connection';
export { getDeviceFingerprint } from './device-fingerprint';
