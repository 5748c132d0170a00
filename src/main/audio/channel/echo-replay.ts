/** 1.5 s: what was held for longer is the echo of a real question. */
export const ECHO_RING_FRAMES = 15;
/** Double talk is known 300 ms after it began. */
const ECHO_RELEASE_FRAMES = 3;

/** A run of frames that were kept from recognition as likely echo. */
export interface Hold {
  frames: number;
  /** For the newest of them, whether each was too loud to be echo. */
  aboveEcho: boolean[];
  /** It began before the interviewer was confirmed as speaking. */
  readonly fromOnset: boolean;
  /** How many frames before it hadn't been sent. */
  readonly unsentBefore: number;
  /** The candidate was speaking when it began. */
  readonly interrupted: boolean;
}

export interface HoldEnd {
  /** The candidate turned out to be talking; otherwise the interviewer simply stopped. */
  readonly released: boolean;
  readonly replayAll: boolean;
  /** At some time of the hold the interviewer was confirmed as speaking. */
  readonly escalated: boolean;
  /** Whether the frame that ends the hold is too loud to be echo. */
  readonly aboveEcho: boolean;
  /** How many of the newest frames haven't gone out: no others may, or words would come twice. */
  readonly unsentRun: number;
  readonly preRollFrames: number;
}

export interface Replay<Frame> {
  readonly frames: Frame[];
  /** They are speech, whatever comes next; otherwise only what may lead up to some. */
  readonly asSpeech: boolean;
}

/** Chooses which of the newest frames, oldest first, are owed to recognition when a hold ends. */
export function planReplay<Frame>(hold: Hold, end: HoldEnd, ring: readonly Frame[]): Replay<Frame> {
  const newest = (count: number) =>
    ring.slice(ring.length - Math.min(count, end.unsentRun, ring.length));
  const whole = hold.frames + Math.min(hold.unsentBefore, end.preRollFrames);
  const wholeIsOwed = (hold.fromOnset || end.replayAll) && whole <= ring.length;

  if (end.released) {
    const first = hold.aboveEcho.indexOf(true);
    const sinceAbove = first < 0 ? 0 : hold.aboveEcho.length - first;
    const count = wholeIsOwed ? whole : Math.max(ECHO_RELEASE_FRAMES, sinceAbove);
    return { frames: newest(count), asSpeech: true };
  }
  if (wholeIsOwed && !end.escalated) {
    const frames = newest(whole);
    return { frames, asSpeech: hold.interrupted && frames.length > 0 };
  }

  // A word or two under the interviewer's voice: those frames, and one to each side.
  const held = newest(hold.aboveEcho.length);
  const flags = [...hold.aboveEcho.slice(hold.aboveEcho.length - held.length), end.aboveEcho];
  const frames = held.filter((_, at) => flags[at - 1] || flags[at] || flags[at + 1]);
  return { frames, asSpeech: frames.length > 0 };
}
