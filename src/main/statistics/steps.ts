/*
 * Ties the install funnel to the running application. Pages reach it through the registered
 * "statistics:" channels, and each request gets a funnel of its own. At the start the launch is
 * reported first and the permissions after it; later the permissions are checked again when the
 * main window gets the focus.
 */
import * as v from 'valibot';
import { readPolicyVersion } from '#shared/statistics/consent';
import type { RequiredPermission } from '#shared/statistics/install-events';
import { attributionEnv } from '../attribution/environment';
import { readPendingAttribution } from '../attribution/pending-attribution';
import { answer } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { checkPermission } from '../permissions/permissions';
import { stopwatchMs } from '../time/system-clock';
import { funnelFiles, installFunnel } from './owners';

/** What starting does for this area. */

const PERMISSION_CHECK_MIN_GAP_MS = 60_000;

/** Null where the devices can't be counted. */
type CountDevices = () => Promise<number | null>;

export function notePromptVariant(): void {
  funnelFiles().notePromptVariant();
}

export function registerInstallFunnelIpc(): void {
  answer('statistics:prompt', () => installFunnel().promptState());
  answer('statistics:consent', {
    read: [readPolicyVersion],
    unreadable: false,
    reply: (version) => installFunnel().agree(version),
  });
  answer('statistics:dismiss', {
    read: [readPolicyVersion],
    unreadable: undefined,
    reply: (version) => installFunnel().decline(version),
  });
  answer('statistics:settings', () => installFunnel().settings());
  // Only a literal true switches on. Anything else a page sends, such as 1 or "true", counts as
  // switching off, so consent can't arise from a malformed value.
  answer('statistics:switch', {
    read: [(on) => on === true],
    reply: (on) => (on ? installFunnel().switchOn() : installFunnel().switchOff()),
  });
  answer('statistics:login-kind', {
    read: [v.picklist(['new', 'existing'])],
    unreadable: undefined,
    reply: (account) => void installFunnel().report({ event: 'install.logged_in', account }),
  });
}

export function startInstallFunnel(countOutputs: CountDevices): void {
  // A function, so that the attribution is read anew for each report.
  const channel = () => readPendingAttribution(attributionEnv())?.c ?? null;
  const reportPermissions = () =>
    readRequiredPermissions(countOutputs).then(
      (permissions) => installFunnel().reportPermissions(permissions, channel()),
      () => {},
    );
  // The permissions wait for the launch, whose delivery sets the start time that readiness is
  // measured from.
  void installFunnel().reportLaunch(channel()).then(reportPermissions);

  // Permissions are given in the system's settings, and people come back from there.
  let checkedAtMs = Number.NEGATIVE_INFINITY;
  // The window is looked up once, here, so it has to exist already; without one the permissions
  // are checked only at the start.
  getMainWindow()?.on('focus', () => {
    // The first focus passes because the gap to negative infinity is infinite. With focuses at 0,
    // 30 and 70 seconds, the checks happen at 0 and 70.
    if (stopwatchMs() - checkedAtMs < PERMISSION_CHECK_MIN_GAP_MS) return;
    // Set before the check runs, so that a second focus during a slow check doesn't start another.
    checkedAtMs = stopwatchMs();
    void reportPermissions();
  });
}

async function readRequiredPermissions(countOutputs: CountDevices): Promise<RequiredPermission[]> {
  if (process.platform === 'darwin') {
    return [
      { kind: 'mac_screen_audio', status: checkPermission('screen').status },
      { kind: 'mac_microphone', status: checkPermission('microphone').status },
    ];
  }
  // An empty list makes reportPermissions() send nothing, not even readiness.
  if (process.platform !== 'win32') return [];
  const microphone = {
    kind: 'win_microphone',
    status: checkPermission('microphone').status,
  } as const;
  const outputs = await countOutputs();
  // An unknown count is left out rather than told as denied, so readiness then depends on the
  // microphone alone.
  if (outputs === null) return [microphone];
  return [microphone, { kind: 'win_output_device', status: outputs > 0 ? 'granted' : 'denied' }];
}
