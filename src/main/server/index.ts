export { bareServer, server } from './connection';
export { getDeviceFingerprint } from './device-fingerprint';
