import { strict } from '../strict';

/** Here the person has allowed every device. */
export const systemPreferences = strict('systemPreferences', {
  getMediaAccessStatus: () => 'granted',
  askForMediaAccess: async () => true,
});
