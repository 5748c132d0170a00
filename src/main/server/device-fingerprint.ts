import { join } from 'node:path';
import { app } from 'electron';
import { DeviceIdFile } from './device-id-file';

let file: DeviceIdFile | undefined;

/** The id of this installation, the same from its first start on. */
export function getDeviceFingerprint(): string {
  file ??= new DeviceIdFile(join(app.getPath('userData'), 'device-id'), process.platform);
  return file.id();
}
