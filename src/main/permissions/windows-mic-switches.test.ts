/*
 * Checks how three registry answers become two switches, with an imitated `RunTool` in place of
 * the registry tool. It also checks the command line, including that the tool's path follows the
 * given system root.
 */
import { expect, test } from 'vitest';
import type { RunTool } from './run-tool';
import { parseConsentValue, readWindowsMicSwitches } from './windows-mic-switches';

/** A registry that holds these consents, in the order machine, user, desktop programs. */
function registry(...consents: (string | undefined)[]): RunTool {
  return async (file, [action, key, ...rest]) => {
    expect([file, action, ...rest]).toEqual([
      'D:\\Windows\\System32\\reg.exe',
      'query',
      '/v',
      'Value',
    ]);
    // The key alone tells which consent is asked for; the `NonPackaged` key also lies under the
    // user's branch, so it is told apart by its ending.
    const at = key?.startsWith('HKLM\\') ? 0 : key?.endsWith('\\NonPackaged') ? 2 : 1;
    const consent = consents[at];
    if (consent === undefined) throw new Error('The system was unable to find the key');
    return `\r\n${key}\r\n    Value    REG_SZ    ${consent}\r\n\r\n`;
  };
}

// In the first row the machine's "Deny" outweighs the user's "Allow". In the third the machine's
// key is missing, so the user's consent decides, whatever its case. "Prompt" is neither answer and
// gives null.
test.each<[(string | undefined)[], boolean | null, boolean | null]>([
  [['Deny', 'Allow', 'Allow'], false, true],
  [['Allow', 'Deny', 'Deny'], false, false],
  [[undefined, 'ALLOW', undefined], true, null],
  [[undefined, undefined, 'Prompt'], null, null],
])('consents %j switch the microphone', async (consents, windowsGlobal, windowsDesktopApps) => {
  expect(await readWindowsMicSwitches(registry(...consents), 'D:\\Windows')).toEqual({
    windowsGlobal,
    windowsDesktopApps,
  });
});

test('a registry value of another type says nothing', () => {
  expect(parseConsentValue('    Value    REG_DWORD    0x1')).toBeNull();
});
