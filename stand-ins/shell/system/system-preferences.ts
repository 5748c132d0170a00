import { strictEmitter } from '../strict';

type Kind = 'microphone' | 'camera' | 'screen';
type Status = 'not-determined' | 'granted' | 'denied' | 'restricted' | 'unknown';

const statuses: Record<Kind, Status> = {
  microphone: 'granted',
  camera: 'granted',
  screen: 'granted',
};
/** Prompts of the system that wait for the person. */
const prompts: { kind: Kind; resolve(granted: boolean): void }[] = [];

class SystemPreferences extends strictEmitter('systemPreferences') {
  getMediaAccessStatus(kind: Kind): Status {
    return statuses[kind];
  }

  /** As on macOS, the system asks only somebody who hasn't decided yet. */
  askForMediaAccess(kind: 'microphone' | 'camera'): Promise<boolean> {
    if (statuses[kind] !== 'not-determined') return Promise.resolve(statuses[kind] === 'granted');
    return new Promise((resolve) => prompts.push({ kind, resolve }));
  }
}

export const systemPreferences = new SystemPreferences();

export const permissionControls = {
  setMediaAccess(kind: Kind, status: Status): void {
    statuses[kind] = status;
  },
  listPermissionPrompts: (): Kind[] => prompts.map(({ kind }) => kind),
  answerPermissionPrompt(kind: Kind, granted: boolean): void {
    const at = prompts.findIndex((prompt) => prompt.kind === kind);
    if (at < 0) throw new Error(`The system doesn't ask about the ${kind}`);
    statuses[kind] = granted ? 'granted' : 'denied';
    prompts.splice(at, 1)[0]?.resolve(granted);
  },
};
