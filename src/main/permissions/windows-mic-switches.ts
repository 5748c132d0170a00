import { win32 } from 'node:path';
import type { RunTool } from './run-tool';

/** The switches of the Windows settings that let programs use the microphone; null: can't tell. */
export interface WindowsMicSwitches {
  /** For the whole system, or for this user. */
  windowsGlobal: boolean | null;
  windowsDesktopApps: boolean | null;
}

const CONSENT_KEY =
  'SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\CapabilityAccessManager\\ConsentStore\\microphone';

export async function readWindowsMicSwitches(
  run: RunTool,
  systemRoot = process.env.SystemRoot,
): Promise<WindowsMicSwitches> {
  const registryTool = systemRegExe(systemRoot);
  const query = async (key: string): Promise<boolean | null> => {
    try {
      return parseConsentValue(await run(registryTool, ['query', key, '/v', 'Value']));
    } catch {
      return null;
    }
  };
  const [machine, user, desktopApps] = await Promise.all([
    query(`HKLM\\${CONSENT_KEY}`),
    query(`HKCU\\${CONSENT_KEY}`),
    query(`HKCU\\${CONSENT_KEY}\\NonPackaged`),
  ]);
  return { windowsGlobal: bothAllow(machine, user), windowsDesktopApps: desktopApps };
}

/** One refusal is enough; one consent is taken for both while the other can't be read. */
function bothAllow(machine: boolean | null, user: boolean | null): boolean | null {
  if (machine === false || user === false) return false;
  return machine ?? user;
}

/** Reads the registry tool's answer: true for "Allow", false for "Deny". */
export function parseConsentValue(output: string): boolean | null {
  const consent = /\bValue\s+REG_SZ\s+(\w+)/i.exec(output)?.[1]?.toLowerCase();
  if (consent === 'allow') return true;
  return consent === 'deny' ? false : null;
}

/** Named in full, so that no other program of that name can take its place. */
function systemRegExe(systemRoot: string | undefined): string {
  return win32.join(systemRoot || 'C:\\Windows', 'System32', 'reg.exe');
}
