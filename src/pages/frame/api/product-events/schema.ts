/*
 * Lists the product events with the values each may carry, and checks events against that list.
 * The table serves twice: the types derived from it bind callers when they compile, and
 * `sanitizeProductEvent` applies the same rules at run time. An event passes whole, cut down to
 * its listed properties, or not at all. A new event or value therefore needs only an entry in the
 * table.
 */
import type { ProductEvent } from '#shared/api/system';

/** So many events go into one request. */
export const PRODUCT_EVENT_BATCH_MAX = 20;

/** The highest count that says anything: onboarding has a dozen steps. */
const INDEX_MAX = 30;

/**
 * Three events and `onboardingEventStep` share this list, so a step missing here is refused by all
 * of them. `as const` keeps the words as literal types; without it any string would pass the
 * compiler.
 */
const ONBOARDING_STEPS = [
  'welcome',
  'mic',
  'system-audio',
  'system-audio-win',
  'audio-test',
  'audio-test-win',
  'privacy',
  'resume',
  'knowledge',
  'floating-usage',
  'practice',
  'done',
] as const;

const YES_NO_UNKNOWN = ['yes', 'no', 'unknown'] as const;

/**
 * Everything that product statistics may say, and nothing else: no free text, so that nothing of an
 * interview can get into them.
 */
const PRODUCT_EVENTS = {
  'onboarding.step_viewed': { step: ONBOARDING_STEPS, index: 'index', total: 'index' },
  'onboarding.step_done': { step: ONBOARDING_STEPS },
  'onboarding.step_skipped': { step: ONBOARDING_STEPS, via: ['skip', 'later', 'never', 'exit'] },
  'onboarding.permission': {
    kind: ['microphone', 'screen'],
    result: ['granted', 'denied', 'not-determined', 'restricted'],
  },
  /** Dormant: nothing counts it. */
  'onboarding.audio_test': { lane: ['mic', 'system'], passed: 'boolean' },

  'practice.page_opened': {},
  'practice.start_blocked': { reason: ['noResume', 'resumeParsing', 'pickResume', 'position'] },
  'practice.first_completed': {},
  'practice.first_prompt_done': { via: ['played', 'skipped'] },
  'practice.answer_started': { mode: ['voice', 'text'] },
  'practice.mic_fallback': {},
  'practice.session_ended': {
    reason: ['zero-end-confirm', 'leave', 'time-up', 'idle-timeout'],
  },
  'practice.silence_hint_shown': {},
  'practice.silence_hint_action': { action: ['switch-mic', 'to-text', 'recovered'] },

  'interview.first_started': {},
  'interview.silence_hint_shown': { where: ['topbar', 'card'], kind: ['no-sound', 'no-speech'] },
  'interview.silence_hint_action': { action: ['check', 'dismiss'] },
  'interview.sound_precheck': { heard: 'boolean' },
  'interview.ended_without_questions': {
    duration: ['under-one-min', 'one-to-three-min', 'over-three-min'],
    hadsystemsound: 'boolean',
    hintshown: 'boolean',
  },
  'interview.no_question_reason': { reason: ['no-sound', 'just-trying', 'other'] },
  'interview.sound_diagnostics': {
    activeoutputs: ['one', 'two', 'three-plus', 'unknown'],
    switched: YES_NO_UNKNOWN,
    anydevicesound: YES_NO_UNKNOWN,
    otherdevicehadsound: YES_NO_UNKNOWN,
    exclusive: YES_NO_UNKNOWN,
    checkat: ['under-ten-sec', 'ten-to-thirty-sec', 'over-thirty-sec'],
    firstsoundat: [
      'under-ten-sec',
      'ten-to-thirty-sec',
      'thirty-to-sixty-sec',
      'over-sixty-sec',
      'never',
    ],
    volume: ['muted', 'under-twenty', 'twenty-to-sixty', 'over-sixty', 'unknown'],
    hinttoend: ['under-one-min', 'one-to-three-min', 'three-to-ten-min', 'over-ten-min', 'no-hint'],
    hintrecovered: ['yes', 'no', 'no-hint'],
    recoverytime: [
      'under-ten-sec',
      'ten-to-thirty-sec',
      'thirty-to-sixty-sec',
      'over-sixty-sec',
      'none',
    ],
  },

  'job.match_completed': { entry: ['prep', 'none'] },
} as const satisfies Record<string, Record<string, Rule>>;

/**
 * A list allows just its own words, 'boolean' either truth value, and 'index' a whole number from
 * 0 to `INDEX_MAX`.
 */
type Rule = readonly string[] | 'boolean' | 'index';

/**
 * The type side of `accepts`: a list becomes the union of its words, 'boolean' a boolean, and what
 * remains, 'index', a number. The range of an index is checked only at run time.
 */
type ValueOf<R> = R extends readonly (infer Word)[] ? Word : R extends 'boolean' ? boolean : number;

export type ProductEventName = keyof typeof PRODUCT_EVENTS;
/**
 * Builds the properties of every event and then picks those of `Name`, so a union of names gives a
 * union of matching shapes. For 'practice.answer_started' that is a `mode` of 'voice' or 'text'.
 */
export type ProductEventProps<Name extends ProductEventName> = {
  [Each in Name]: {
    [Prop in keyof (typeof PRODUCT_EVENTS)[Each]]: ValueOf<(typeof PRODUCT_EVENTS)[Each][Prop]>;
  };
}[Name];

/** A step of the first steps as it is counted; none for one that the statistics don't know. */
export function onboardingEventStep(id: string | undefined) {
  // Returns the list's own entry rather than `id`, which narrows the type from string to the known
  // steps.
  return ONBOARDING_STEPS.find((step) => step === id);
}

/** The event as it may be sent; nothing when a value isn't one that the schema knows. */
export function sanitizeProductEvent({ name, at, props }: ProductEvent): ProductEvent | undefined {
  // `hasOwn` keeps out names such as 'toString' that every object inherits. The time must be
  // finite and above zero, so NaN is refused too.
  if (!Object.hasOwn(PRODUCT_EVENTS, name) || !Number.isFinite(at) || at <= 0) return undefined;
  const rules = Object.entries<Rule>(PRODUCT_EVENTS[name as ProductEventName]);
  // Every listed property is required, since undefined meets none of the rules. An event without
  // rules passes whatever its `props` hold.
  if (!rules.every(([prop, rule]) => accepts(rule, props[prop]))) return undefined;
  // Goes by the rules, not by what came in, so unlisted keys fall away: step, index, total and a
  // note leave as step, index and total. The object given stays as it was.
  const known = rules.map(([prop]) => [prop, props[prop]]);
  return { name, at: Math.round(at), props: Object.fromEntries(known) };
}

function accepts(rule: Rule, value: unknown): boolean {
  if (rule === 'boolean') return typeof value === 'boolean';
  // The test for 'index' has to come first: that rule is a string too, and its `includes` would
  // look for a part of the word. In a list the comparison is strict, so the cast changes nothing
  // for values that aren't strings.
  if (rule !== 'index') return rule.includes(value as string);
  // Both ends count: 0 and 30 pass, while 31, 2.5 and the string '3' don't.
  return Number.isInteger(value) && (value as number) >= 0 && (value as number) <= INDEX_MAX;
}
