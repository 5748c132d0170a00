import type { JobScheduleDetail, Round } from '#shared/schedule/round';

const REQUESTS_AT_ONCE = 3;

/** The details of rounds, each asked for again only after its round has changed. */
export class DetailCache {
  readonly #known = new Map<string, { updatedAt: string; detail: JobScheduleDetail }>();
  readonly #fetch: (id: string) => Promise<JobScheduleDetail>;

  constructor(fetch: (id: string) => Promise<JobScheduleDetail>) {
    this.#fetch = fetch;
  }

  /** One that can't be had is left out, as are those whose turn comes when nobody wants them. */
  async detailsOf(
    rounds: readonly Round[],
    isWanted: () => boolean,
  ): Promise<Map<string, JobScheduleDetail>> {
    const details = new Map<string, JobScheduleDetail>();
    const queue = [...rounds];
    const work = async (): Promise<void> => {
      for (let round = queue.shift(); round && isWanted(); round = queue.shift()) {
        const detail = await this.#detailOf(round).catch(() => undefined);
        if (detail) details.set(round.id, detail);
      }
    };
    await Promise.all(Array.from({ length: REQUESTS_AT_ONCE }, work));
    return details;
  }

  async #detailOf({ id, updatedAt }: Round): Promise<JobScheduleDetail> {
    const known = this.#known.get(id);
    if (known?.updatedAt === updatedAt) return known.detail;
    const detail = await this.#fetch(id);
    this.#known.set(id, { updatedAt, detail });
    return detail;
  }
}
