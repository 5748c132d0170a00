/** Where people change their shortcuts. */
export const SHORTCUT_SETTINGS_ROUTE = '/settings?section=shortcuts';
