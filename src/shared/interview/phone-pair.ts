/*
 * Turns what the server says of a pairing into checked values and folds them, together with the
 * user's decisions, into one state. Statuses come in through `acceptPairUpdate` and offers through
 * `parsePairCode`; both give undefined for unusable input instead of throwing. Their results then
 * reach `phonePairReducer` as `update` and `qr-ready` events.
 */
import * as v from 'valibot';
import { isRecord } from '#shared/base/is-record';
import { ifValid } from '#shared/base/schemas';

/**
 * Dormant: pairing with a phone, which could then follow the interview's rounds. While this is off,
 * the floating window doesn't offer it, and whatever the server says of it is ignored. Before it is
 * switched on, `openQr` in `use-phone-pairing` has to ask the server for a code.
 */
export const PHONE_PAIR_ENABLED: boolean = false;

/**
 * Stands in where an offer's `expiresIn` is missing or isn't a positive number.
 */
const OFFER_LIFE_SECONDS = 300;
const SYSTEMS = ['iOS', 'Android', 'HarmonyOS', 'Windows', 'macOS', 'other'] as const;
const BROWSERS = [
  'Safari',
  'Chrome',
  'WeChat',
  'Edge',
  'Firefox',
  'Huawei',
  'QQ',
  'other',
] as const;

const Filled = v.pipe(v.string(), v.nonEmpty());
const Seconds = v.pipe(v.number(), v.finite(), v.gtValue(0));
/**
 * The anchors make the count exact, and the code stays text, so `012345` keeps its zero.
 */
const Digits = (count: number) => v.pipe(v.string(), v.regex(new RegExp(`^\\d{${count}}$`)));

/**
 * One bad or repeated entry spoils the whole list, since the user is to pick among three different
 * ones.
 */
const Choices = v.pipe(
  v.array(Digits(2)),
  v.check((choices) => choices.length === 3 && new Set(choices).size === 3),
);

/**
 * Only a bad `state`, `pairId` or `expiresIn` refuses the status. The inner fallbacks keep a known
 * system beside an unknown browser; the outer one covers a device that is missing or no object.
 */
const PendingSchema = v.pipe(
  v.object({
    state: v.literal('pending'),
    pairId: Filled,
    expiresIn: Seconds,
    device: v.fallback(
      v.object({
        os: v.fallback(v.picklist(SYSTEMS), 'other'),
        browser: v.fallback(v.picklist(BROWSERS), 'other'),
      }),
      { os: 'other', browser: 'other' },
    ),
    checkChoices: ifValid(Choices),
    via: ifValid(v.picklist(['qr', 'short-code', 'link'])),
  }),
  v.transform(({ checkChoices, ...pending }) => ({ ...pending, choices: checkChoices })),
);

/**
 * Without a usable `linkUrl` the link is `pairUrl`, so readers of a parsed code needn't check for
 * it.
 */
const CodeSchema = v.pipe(
  v.object({
    pairUrl: Filled,
    linkUrl: ifValid(Filled),
    shortCode: ifValid(Digits(6)),
    expiresIn: v.fallback(Seconds, OFFER_LIFE_SECONDS),
  }),
  v.transform((code) => ({ ...code, linkUrl: code.linkUrl ?? code.pairUrl })),
);

export type PairCode = v.InferOutput<typeof CodeSchema>;
export type PendingPair = v.InferOutput<typeof PendingSchema>;
export type PairUpdate = { state: 'none' | 'waiting' | 'expired' | 'paired' } | PendingPair;

export interface PhonePairState {
  /** The server has sent at least one status. */
  supported: boolean;
  /** The offer on show. */
  code?: PairCode | undefined;
  /**
   * The phone that the user is being asked about. While it is set, a `paired` status doesn't link.
   */
  confirm?: PendingPair | undefined;
  linked: boolean;
  /**
   * This and the next two only count up until a reset, so a second event of the same kind is still
   * a visible change.
   */
  canceled: number;
  expired: number;
  wrongPick: number;
  /** Decided already: the server may still repeat it as pending. */
  settledPairId?: string | undefined;
}

export type PhonePairEvent =
  | { type: 'qr-ready'; code: PairCode }
  | { type: 'update'; update: PairUpdate }
  | { type: 'reset' | 'qr-closed' | 'disconnected' }
  | { type: 'wrong-pick' | 'allowed' | 'denied-or-stale' | 'confirm-timeout' };

export const initialPhonePair: PhonePairState = {
  supported: false,
  linked: false,
  canceled: 0,
  expired: 0,
  wrongPick: 0,
};

/**
 * The plain states need nothing but their name. Anything else must pass as `pending`, so an
 * unknown state gives undefined.
 */
function parsePairUpdate(raw: unknown): PairUpdate | undefined {
  if (!isRecord(raw)) return undefined;
  const state = raw.state === 'active' ? 'paired' : raw.state;
  if (state === 'none' || state === 'waiting' || state === 'expired' || state === 'paired')
    return { state };
  const read = v.safeParse(PendingSchema, raw);
  return read.success ? read.output : undefined;
}

/**
 * The parameter lets a caller take statuses while the constant is off, as the tests do.
 */
export function acceptPairUpdate(raw: unknown, enabled = PHONE_PAIR_ENABLED) {
  return enabled ? parsePairUpdate(raw) : undefined;
}

export function parsePairCode(raw: unknown): PairCode | undefined {
  const read = v.safeParse(CodeSchema, raw);
  return read.success ? read.output : undefined;
}

/**
 * `123456` becomes `123 456`.
 */
export const formatShortCode = (code: string): string => `${code.slice(0, 3)} ${code.slice(3)}`;

/** Whether signing out has a phone to cut off. */
export function pairNeedsVoid(update: PairUpdate | undefined): boolean {
  return update?.state === 'pending' || update?.state === 'paired';
}

export function phonePairReducer(state: PhonePairState, event: PhonePairEvent): PhonePairState {
  const closed = { ...state, code: undefined, confirm: undefined };
  // The id is read from the old state, because `closed` has dropped `confirm`. With no question
  // open, the id settled before stays.
  const settled = { ...closed, settledPairId: state.confirm?.pairId ?? state.settledPairId };
  switch (event.type) {
    case 'reset':
      // This forgets the settled id as well, so the same pair would be asked about again.
      return initialPhonePair;
    case 'qr-ready':
      return { ...state, code: event.code };
    case 'qr-closed':
      return { ...state, code: undefined };
    case 'wrong-pick':
      return { ...settled, wrongPick: state.wrongPick + 1 };
    case 'allowed':
      return { ...settled, linked: true };
    case 'denied-or-stale':
    case 'confirm-timeout':
      return { ...settled, canceled: state.canceled + 1 };
    case 'disconnected':
      // The settled id survives, unlike on a reset.
      return { ...closed, linked: false };
    case 'update':
      // Even `waiting`, which changes nothing else, marks pairing as supported.
      return withUpdate({ ...state, supported: true }, event.update);
  }
}

function withUpdate(state: PhonePairState, update: PairUpdate): PhonePairState {
  switch (update.state) {
    case 'waiting':
      return state;
    case 'none':
      return { ...state, linked: false };
    case 'expired':
      // Without an offer on show nothing is counted, so a repeated `expired` counts once.
      return state.code ? { ...state, code: undefined, expired: state.expired + 1 } : state;
    case 'paired':
      // An open question isn't overtaken by the server: only `allowed` links then.
      return state.confirm ? state : { ...state, code: undefined, linked: true };
    case 'pending': {
      // A repeat keeps the question as first shown, its `expiresIn` included. A new id takes the
      // place of both the offer and an older question.
      const isKnown = [state.settledPairId, state.confirm?.pairId].includes(update.pairId);
      return isKnown ? state : { ...state, code: undefined, confirm: update };
    }
  }
}
