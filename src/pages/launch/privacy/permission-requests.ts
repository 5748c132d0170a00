import { tryCore } from '../../frame/bridge';
import { noteScreenAsked } from './screen-relaunch';

/** The system asks only once; after that its settings are the only way. */
export async function authorizeMicrophone(): Promise<void> {
  const answer = await tryCore('permission:ask-microphone');
  if (!answer?.granted) await tryCore('permission:open-settings', 'microphone');
}

/** Asking is what puts the application into the list that the settings show. */
export async function askForScreen(): Promise<void> {
  noteScreenAsked();
  await tryCore('permission:ask-screen');
}

export async function authorizeScreen(): Promise<void> {
  await askForScreen();
  await tryCore('permission:open-settings', 'screen');
}
