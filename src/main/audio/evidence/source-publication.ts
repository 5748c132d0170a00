import { type AudioFrameOrigin, capturedAtMs, isCount } from '#shared/audio/audio-origin';
import {
  AUDIO_CAPTURE_CLOCK_TOLERANCE_MS,
  type AudioSourceSpan,
} from '#shared/audio/audio-source-ledger';
import type { AcousticMeasurement } from './acoustic-evidence';
import { SourceEchoEvidence } from './source-echo-evidence';
import { type SourceQualification, SourceVoiceLedger } from './source-voice-ledger';
import { unbrokenOrigins } from './unbroken-origins';

/** For this long a text waits for the evidence under it. */
const EVIDENCE_WAIT_MS = 2000;
/** No sentence takes longer from its first words to its end. */
const PROOF_LIFE_MS = 30_000;
const MAX_PROOFS = 8;
const MAX_DEADLINES = 256;
const MAX_KEY_LENGTH = 512;
const MAX_PROOF_SPANS = 512;

/** A recognised text of the microphone, as far as its proof is concerned. */
interface HeardText {
  readonly sentenceKey: string;
  readonly audioSource?: readonly AudioSourceSpan[] | undefined;
  readonly wordOnsetSource?: readonly AudioSourceSpan[] | undefined;
}

/** Voice that was found under a partial. The ledger may have forgotten it by the sentence's end. */
interface VoiceProof {
  readonly origin: AudioFrameOrigin;
  readonly due: number;
}

type Phase =
  | { kind: 'capturing' }
  /** The evidence is gone, and the providers' last sentences are judged by what it had said. */
  | { kind: 'draining'; epoch: number | undefined }
  | { kind: 'disposed' };

function containsProof(spans: HeardText['audioSource'], proof: AudioFrameOrigin): boolean {
  const origins = unbrokenOrigins(spans, proof.sourceEpoch, MAX_PROOF_SPANS);
  const [first] = origins;
  const isOnItsClock = (origin: AudioFrameOrigin) =>
    Math.abs(
      (capturedAtMs(origin, proof.endSample) ?? Number.NaN) - (proof.capturedEndMs ?? Number.NaN),
    ) <= AUDIO_CAPTURE_CLOCK_TOLERANCE_MS;
  return (
    first !== undefined &&
    first.beginSample <= proof.beginSample &&
    origins.some(({ endSample }) => endSample >= proof.endSample) &&
    origins.every(isOnItsClock)
  );
}

/**
 * Recognition hears the microphone with its echo, and this decides afterwards which of the texts
 * may be shown: those over proven voice. Whatever goes wrong here leads to a refusal.
 *
 * Dormant: beside what `AcousticEvidence` needs, it takes `QUORVEL_STT_SOURCE_EXPERIMENT=1`.
 */
export class SourcePublicationExperiment {
  readonly forwarderOptions = {
    pendingPartialMs: EVIDENCE_WAIT_MS,
    pendingReferenceMs: EVIDENCE_WAIT_MS,
    quarantineUnknownReferenceMs: EVIDENCE_WAIT_MS,
    qualifyEchoPrefix: (spans: readonly AudioSourceSpan[]) => this.qualifyEchoPrefix(spans),
    allowMePartial: (event: HeardText) => this.allowMePartial(event),
    allowMeSentence: (event: HeardText) => this.allowMeSentence(event),
  };
  readonly #nativeEpoch: () => number | undefined;
  readonly #now: () => number;
  readonly #echo = new SourceEchoEvidence();
  readonly #voice = new SourceVoiceLedger();
  /** By sentence key. Both are of the epochs that the voice ledger holds. */
  readonly #proofs = new Map<string, VoiceProof>();
  readonly #deadlines = new Map<string, number>();
  #phase: Phase = { kind: 'capturing' };
  #lastProofTime = Number.NEGATIVE_INFINITY;

  /** `nativeEpoch` gives the acoustic evidence's epoch, or nothing while that is unavailable. */
  constructor(nativeEpoch: () => number | undefined, now: () => number) {
    this.#nativeEpoch = nativeEpoch;
    this.#now = now;
  }

  observeMeasurement({ origin, evidenceEpoch, result }: AcousticMeasurement): void {
    if (this.#phase.kind !== 'capturing' || !this.#isCurrent(evidenceEpoch)) return;
    if (!this.#echo.append(origin, evidenceEpoch, result)) this.#echo.clear();
  }

  observeVoice(qualification: SourceQualification): void {
    const { origin, evidenceEpoch } = qualification;
    if (this.#phase.kind !== 'capturing' || !this.#isCurrent(evidenceEpoch)) return;
    const voice = this.#voice;
    const goesOn =
      origin.sourceEpoch === voice.sourceEpoch && evidenceEpoch === voice.evidenceEpoch;
    const isStored = voice.append(qualification);
    if (!isStored) voice.clear();
    if (!isStored || !goesOn) this.#forgetProofs();
  }

  qualifyEchoPrefix(spans: readonly AudioSourceSpan[]): boolean {
    return this.#isCurrent(this.#echo.evidenceEpoch) && this.#echo.qualifies(spans);
  }

  allowMePartial(event: HeardText): boolean {
    if (this.#phase.kind !== 'capturing' || !this.#isCurrent(this.#voice.evidenceEpoch))
      return false;
    const origin = this.#voiceUnder(event);
    if (origin) this.#remember(event, origin);
    return origin !== undefined;
  }

  allowMeSentence(event: HeardText): boolean {
    if (!this.#isCurrent(this.#voice.evidenceEpoch)) return false;
    if (this.#voiceUnder(event)) return true;
    const now = this.#proofTime();
    const proof = this.#proofs.get(event.sentenceKey);
    if (!proof || now === undefined) return false;
    return proof.due > now && containsProof(event.audioSource, proof.origin);
  }

  retire(): void {
    if (this.#phase.kind === 'capturing') this.#phase = { kind: 'draining', epoch: this.#epoch() };
  }

  dispose(): void {
    this.#phase = { kind: 'disposed' };
    this.#echo.clear();
    this.#voice.clear();
    this.#forgetProofs();
  }

  #epoch(): number | undefined {
    const phase = this.#phase;
    if (phase.kind !== 'capturing') return phase.kind === 'draining' ? phase.epoch : undefined;
    try {
      return this.#nativeEpoch();
    } catch {
      return undefined;
    }
  }

  #isCurrent(evidenceEpoch: number | undefined): boolean {
    return isCount(evidenceEpoch) && evidenceEpoch === this.#epoch();
  }

  #voiceUnder({ audioSource, wordOnsetSource }: HeardText): AudioFrameOrigin | undefined {
    return this.#voice.confirmedVoiceOrigin(audioSource ?? wordOnsetSource ?? []);
  }

  #remember({ sentenceKey: key, audioSource }: HeardText, origin: AudioFrameOrigin): void {
    const now = this.#proofTime();
    if (now === undefined || key.length === 0 || key.length > MAX_KEY_LENGTH) return;
    if (this.#proofs.has(key) || !containsProof(audioSource, origin)) return;
    if (!this.#deadlines.has(key) && this.#deadlines.size < MAX_DEADLINES) {
      this.#deadlines.set(key, now + PROOF_LIFE_MS);
    }
    const due = this.#deadlines.get(key);
    if (due === undefined || due <= now) return;
    const [oldest] = this.#proofs.keys();
    if (oldest !== undefined && this.#proofs.size >= MAX_PROOFS) this.#proofs.delete(oldest);
    this.#proofs.set(key, { origin, due });
  }

  /** By a clock that fails or is set back, no proof's age can be known. */
  #proofTime(): number | undefined {
    try {
      const now = this.#now();
      if (Number.isFinite(now) && now >= this.#lastProofTime) {
        this.#lastProofTime = now;
        return now;
      }
    } catch {
      // The same as a clock that is wrong.
    }
    this.#proofs.clear();
    return undefined;
  }

  #forgetProofs(): void {
    this.#proofs.clear();
    this.#deadlines.clear();
  }
}

export function createSourcePublicationExperiment(
  enabled: boolean,
  nativeEpoch: () => number | undefined,
  now: () => number,
): SourcePublicationExperiment | undefined {
  return enabled ? new SourcePublicationExperiment(nativeEpoch, now) : undefined;
}
