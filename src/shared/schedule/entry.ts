import { typedInstant } from '#shared/time/typed-time';
import { localTimeZone, toZonedInput } from '#shared/time/zones';
import type { ScheduleDraft } from './draft';

type Field = keyof ScheduleDraft;

/** What stands in the form of a round: the text of an invitation, and a draft that it may fill in. */
export interface RoundEntry {
  readonly text: string;
  readonly draft: ScheduleDraft;
  /** The fields that somebody has set while this text stood there. */
  readonly byHand: { readonly text: string; readonly fields: readonly Field[] };
  /** What the last reading has made of its text. */
  readonly reading?: {
    readonly text: string;
    readonly found: Partial<ScheduleDraft>;
    readonly lacks: readonly Field[];
  };
}

/** One that is set by hand holds its field too: it would lose its place there, or its meaning. */
const HELD_BY: Partial<Record<Field, readonly Field[]>> = {
  jobTargetId: ['newCompany', 'newPosition'],
  roundNo: ['round'],
  timeZone: ['start'],
  mode: ['platform', 'meetingCode', 'passcode', 'meetingUrl', 'address'],
};

export function withTyped(entry: RoundEntry, fields: Partial<ScheduleDraft>): RoundEntry {
  const { text, draft } = entry;
  const changed = Object.keys(fields) as Field[];
  const touched = changed.filter((name) => fields[name] !== draft[name]);
  // A zone that is chosen for a time says what that time means.
  if (touched.includes('timeZone') && draft.start) touched.push('start');
  return {
    ...entry,
    draft: { ...draft, ...fields },
    byHand: { text, fields: [...new Set([...touchedIn(entry), ...touched])] },
  };
}

/**
 * A reading fills only what nobody has set since its text was put in, however late it comes. After
 * another text was read it starts from an empty draft.
 */
export function withReading(
  entry: RoundEntry,
  fields: Partial<ScheduleDraft>,
  empty: ScheduleDraft,
): RoundEntry {
  const { text, draft, reading } = entry;
  const touched = touchedIn(entry);
  const startsAnew = reading !== undefined && reading.text !== text;
  const before = startsAnew
    ? { ...empty, ...only(draft, (name) => touched.includes(name)) }
    : draft;
  const isOpen = (name: Field): boolean =>
    ![name, ...(HELD_BY[name] ?? [])].some((one) => touched.includes(one));
  const found = only(fields, isOpen);
  if (found.start && !found.timeZone) {
    const startAt = typedInstant(found.start, fields.timeZone ?? localTimeZone());
    if (startAt) found.start = toZonedInput(startAt, before.timeZone);
  }
  const after = { ...before, ...found };
  return {
    ...entry,
    draft: after,
    // What was set for an earlier text is gone, also once that text is put in again.
    byHand: { text, fields: touched },
    reading: {
      text,
      found: { ...(!startsAnew && reading?.found), ...found },
      lacks: [
        ...(after.jobTargetId || after.newCompany ? [] : (['jobTargetId'] as const)),
        ...(after.start ? [] : (['start'] as const)),
      ],
    },
  };
}

function touchedIn({ text, byHand }: RoundEntry): readonly Field[] {
  return byHand.text === text ? byHand.fields : [];
}

function only(
  fields: Partial<ScheduleDraft>,
  isWanted: (name: Field) => boolean,
): Partial<ScheduleDraft> {
  return Object.fromEntries(Object.entries(fields).filter(([name]) => isWanted(name as Field)));
}
