/** The floating window comes in here too: nothing of the settings page may stand behind this door. */
export { PreferenceTabs } from './preferences/preference-tabs';
