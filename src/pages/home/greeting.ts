import type { TextKey } from '#shared/text/i18n';

/** How people are greeted at an hour of the day. */
export function greetingAt(hour: number): TextKey {
  if (hour < 6) return 'home.greeting.night';
  if (hour < 12) return 'home.greeting.morning';
  return hour < 18 ? 'home.greeting.afternoon' : 'home.greeting.evening';
}
