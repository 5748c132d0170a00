/*
 * Adds up what a lane uses and loses, with a separate tally for each pair of provider and model,
 * so a lane that changes its provider ends with one item for each. Amounts are kept as exact
 * fractions and rounded only in the summary, which leaves the tallies as they are and can be asked
 * for repeatedly.
 */
import type { SttChannel } from '#shared/audio/channel';
import { emptySttCloses, type SttCloses, sttCloseKind } from '#shared/recognition/close-kind';
import type { SttProvider } from '#shared/recognition/credentials';
import { MAX_BILLED_SECONDS, type SttUsageItem, toHundredths } from '#shared/recognition/usage';

/** Sums of fractions miss a whole second by a hair, which must not be billed as another. */
const ROUNDING_SLACK = 1e-9;

/** Whom something is booked on. */
export interface Engine {
  readonly provider: SttProvider;
  readonly model: string;
}

interface Tally extends Engine {
  billedSeconds: number;
  tasks: number;
  reconnects: number;
  failovers: number;
  gapSeconds: number;
  readonly closes: SttCloses;
}

/** What one lane has used, by provider and model. */
export class LaneUsage {
  readonly #tallies = new Map<string, Tally>();

  add(engine: Engine, what: 'billedSeconds' | 'tasks' | 'failovers' | 'gapSeconds', amount = 1) {
    this.#tally(engine)[what] += amount;
  }

  addLostSession(engine: Engine, closeReason: string): void {
    const tally = this.#tally(engine);
    tally.reconnects++;
    tally.closes[sttCloseKind(closeReason)]++;
  }

  summary(channel: SttChannel): SttUsageItem[] {
    // Seconds are billed as whole ones: 12.3 becomes 13, while 13.0000000001 stays 13 thanks to
    // the slack. Closes are left out where no session was lost, since spreading false adds
    // nothing.
    return [...this.#tallies.values()].map(({ closes, ...tally }) => ({
      channel,
      ...tally,
      billedSeconds: Math.min(
        MAX_BILLED_SECONDS,
        Math.ceil(Math.max(0, tally.billedSeconds - ROUNDING_SLACK)),
      ),
      gapSeconds: toHundredths(tally.gapSeconds),
      ...(tally.reconnects > 0 && { closes: { ...closes } }),
    }));
  }

  /**
   * The first mention of an engine stores a tally of zeros, so it appears in the summary even if
   * only an amount of 0 was added.
   */
  #tally({ provider, model }: Engine): Tally {
    const key = `${provider}|${model}`;
    const tally = this.#tallies.get(key) ?? {
      provider,
      model,
      billedSeconds: 0,
      tasks: 0,
      reconnects: 0,
      failovers: 0,
      gapSeconds: 0,
      closes: emptySttCloses(),
    };
    this.#tallies.set(key, tally);
    return tally;
  }
}
