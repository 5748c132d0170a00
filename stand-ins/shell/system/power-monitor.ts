import { strictEmitter } from '../strict';

class PowerMonitor extends strictEmitter('powerMonitor') {
  onBatteryPower = false;

  isOnBatteryPower(): boolean {
    return this.onBatteryPower;
  }

  getSystemIdleTime(): number {
    return 0;
  }
}

export const powerMonitor = new PowerMonitor();

export const powerControls = {
  sleep: (): void => void powerMonitor.emit('suspend'),
  wake: (): void => void powerMonitor.emit('resume'),
  lockScreen: (): void => void powerMonitor.emit('lock-screen'),
  unlockScreen: (): void => void powerMonitor.emit('unlock-screen'),
};
