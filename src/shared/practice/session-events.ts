/**
 * Wraps a tracking function so that a session reports a kind of event once, and reports nothing
 * unless enabled.
 */
const PRACTICE_SESSION_EVENTS_ENABLED = false;

export type PracticeEndReason = 'zero-end-confirm' | 'leave' | 'time-up' | 'idle-timeout';

export type PracticeSessionEvent =
  | ['practice.first_prompt_done', { via: 'played' | 'skipped' }]
  | ['practice.answer_started', { mode: 'voice' | 'text' }]
  | ['practice.mic_fallback']
  | ['practice.silence_hint_shown']
  | ['practice.silence_hint_action', { action: 'switch-mic' | 'to-text' | 'recovered' }]
  | ['practice.session_ended', { reason: PracticeEndReason }];

type Track = (...event: PracticeSessionEvent) => void;

/** Counts how one session went: each kind of event at most once. */
export function practiceSessionEvents(
  track: Track,
  enabled = PRACTICE_SESSION_EVENTS_ENABLED,
): Track {
  // Belongs to the returned function, so a new session needs a new one.
  const told = new Set<PracticeSessionEvent[0]>();
  return (...event) => {
    const [name] = event;
    if (!enabled || told.has(name)) return;
    // Checked before the name is noted, so an action that comes too early doesn't use up its one
    // chance.
    if (name === 'practice.silence_hint_action' && !told.has('practice.silence_hint_shown')) return;
    told.add(name);
    track(...event);
  };
}
