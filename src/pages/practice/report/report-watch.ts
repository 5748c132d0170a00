/*
 * Follows one practice's report from the first read until it is ready or has failed, and publishes
 * each step in `store`. `#show` is the hub: it stores what was found and decides whether to poll
 * again, order the report or rest. Reads, orders and polls each start with `#begin`, which makes
 * the ones before them stale, so a late reply can't overwrite a newer one. Errors met while
 * ordering or polling end in `#fail` unless a poll can simply be repeated.
 */
import { createStore } from 'zustand';
import { ApiFailure } from '#shared/api/failure';
import { sendOnce } from '#shared/api/repeat';
import { practiceErrorFromApi } from '#shared/practice/errors';
import {
  isRunning,
  type PracticeReportReply,
  type PracticeSession,
} from '#shared/practice/records';
import { reportErrorOutcome } from '#shared/practice/report-page';
import { t } from '#shared/text/i18n';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { api } from '../../frame/api/api';
import { tryCore } from '../../frame/bridge';
import { onServerBack } from '../../frame/root/server-reach';
import { useAuthStore } from '../../frame/session/auth-store';

const REPORT_POLL_MS = 3000;

export interface FoundReport {
  session: PracticeSession;
  reply: PracticeReportReply;
}

interface ReportState {
  /**
   * 'not read' may be cured by another try and is read again once the server is back; 'not found'
   * is left alone.
   */
  found: FoundReport | 'loading' | 'not found' | 'not read';
  regenerating: boolean;
  /** Why asking again is no use. */
  terminalNote?: string;
}

/** Gets one practice's report: waits for the practice's end, asks for it, and waits for it. */
export class ReportWatch {
  readonly store = createStore<ReportState>(() => ({ found: 'loading', regenerating: false }));
  readonly #id: string;
  readonly #userId: string;
  readonly #clock: Clock;
  readonly #poll: Timer;
  readonly #showFailure: (text: string) => void;
  /** One request at a time counts: the newest, and none once the page has closed. */
  #newest = 0;
  /**
   * Set once and never reset, so that a report still missing after the watch's own order doesn't
   * set off an endless row of orders.
   */
  #hasAskedByItself = false;

  constructor(id: string, userId: string, clock: Clock, showFailure: (text: string) => void) {
    this.#id = id;
    this.#userId = userId;
    this.#clock = clock;
    this.#poll = new Timer(clock);
    this.#showFailure = showFailure;
  }

  /**
   * Returns the function that stops the watch. Its `#begin` clears the timer and makes the checks
   * of requests still under way false.
   */
  start(): () => void {
    void this.open();
    const endReturns = onServerBack(() => void this.#lookAgain());
    return () => {
      endReturns();
      this.#begin();
    };
  }

  open(): Promise<void> {
    this.store.setState({ found: 'loading' });
    return this.#read();
  }

  /** By itself it leaves on the page that the report is missing, until it is there. */
  async #read(): Promise<void> {
    const isWanted = this.#begin();
    try {
      const found = await this.#readBoth();
      if (isWanted()) this.#show(found);
    } catch (error) {
      // Only this code means that the practice is missing; any other error leaves open whether it
      // is there.
      const isMissing = practiceErrorFromApi(error).code === 'PRACTICE_NOT_FOUND';
      if (isWanted()) this.store.setState({ found: isMissing ? 'not found' : 'not read' });
    }
  }

  async askForReport({ session, reply: before }: FoundReport): Promise<void> {
    const isWanted = this.#begin();
    this.store.setState({ regenerating: true });
    try {
      const reply = await this.#order(before);
      if (isWanted()) this.#show({ session, reply });
    } catch (error) {
      if (!isWanted()) return;
      // A 'failed' or 'transient' outcome is told in a message, while a 'terminal' one is kept by
      // `#fail` as a lasting note.
      const outcome = reportErrorOutcome(error);
      if (outcome.kind === 'failed') this.#showFailure(outcome.message);
      if (outcome.kind === 'transient') this.#showFailure(t('practice.networkUnstable'));
      this.#fail({ session, reply: before }, error);
    }
    this.store.setState({ regenerating: false });
  }

  /** The server answers again: what looked like a failure may have been the line's. */
  async #lookAgain(): Promise<void> {
    const { found, regenerating } = this.store.getState();
    if (found === 'loading' || found === 'not read') return this.#read();
    // Only a failed report is worth another look here; an order under way mustn't be made stale by
    // it.
    if (found === 'not found' || found.reply.status !== 'FAILED' || regenerating) return;
    const isWanted = this.#begin();
    // A failed look changes nothing on the page. A report still missing isn't shown either, so the
    // failure with its button stays.
    const next = await this.#readBoth().catch(() => undefined);
    if (next && isWanted() && isOrdered(next.reply)) this.#show(next);
  }

  async #order(before: PracticeReportReply): Promise<PracticeReportReply> {
    // What was said last may have waited since its practice broke off.
    const token = useAuthStore.getState().token ?? '';
    const practice = { sessionId: this.#id, ownerId: this.#userId, token };
    // Only a plain false stops the order: the core has an answer that it couldn't deliver. Any
    // other result lets it go ahead.
    if ((await tryCore('practice:send-answers', practice)) === false)
      throw new ApiFailure('network');
    // The last function looks whether an order with a lost reply got through after all; a report
    // in the making or ready then counts as the reply.
    const { status, report, turns } = await sendOnce(
      this.#clock,
      () => api.retryPracticeReport(this.#id),
      async () => {
        const reply = await api.getPracticeReport(this.#id);
        return isOrdered(reply) ? reply : undefined;
      },
    );
    // The reply to an order may lack the report or the turns, and what was known before fills the
    // gap.
    const told = {
      report: report ?? before.report,
      turns: Array.isArray(turns) ? turns : before.turns,
    };
    // If the extra read for a 'READY' report fails, 'GENERATING' is given instead, so that `#show`
    // polls for it and the order doesn't count as failed.
    if (status !== 'READY') return { ...told, status };
    // Only reading it says whether this is a first practice, whose scores aren't to be shown.
    return api
      .getPracticeReport(this.#id)
      .catch(() => ({ ...told, status: 'GENERATING' as const }));
  }

  #show(found: FoundReport): void {
    const { session, reply } = found;
    this.store.setState({ found });
    // Once a report is being made, only the reply is read again; while the practice runs, the
    // session is read too, since its end is what is awaited.
    if (reply.status === 'GENERATING') {
      this.#readSoon(found, async () => ({
        session,
        reply: await api.getPracticeReport(this.#id),
      }));
    } else if (reply.status === 'NONE' && isRunning(session)) {
      this.#readSoon(found, () => this.#readBoth());
    } else if (reply.status === 'NONE' && !this.#hasAskedByItself) {
      this.#hasAskedByItself = true;
      void this.askForReport(found);
    }
  }

  #readSoon(found: FoundReport, read: () => Promise<FoundReport>): void {
    const isWanted = this.#begin();
    // The timer is set for one look at a time. The next one comes from `#show`, or from the repeat
    // below after a passing error.
    this.#poll.set(REPORT_POLL_MS, async () => {
      try {
        const next = await read();
        if (isWanted()) this.#show(next);
      } catch (error) {
        if (!isWanted()) return;
        if (reportErrorOutcome(error).kind === 'transient') this.#readSoon(found, read);
        else this.#fail(found, error);
      }
    });
  }

  /**
   * Keeps the reply's turns and changes only its status, so the candidate's answers stay on the
   * page.
   */
  #fail({ session, reply }: FoundReport, error: unknown): void {
    const outcome = reportErrorOutcome(error);
    this.store.setState({
      found: { session, reply: { ...reply, status: 'FAILED' } },
      ...(outcome.kind === 'terminal' && { terminalNote: outcome.note }),
    });
  }

  async #readBoth(): Promise<FoundReport> {
    const id = this.#id;
    // If either request fails, the whole read fails, so a session is never shown without its
    // reply.
    const [session, reply] = await Promise.all([
      api.getPracticeSession(id),
      api.getPracticeReport(id),
    ]);
    return { session, reply };
  }

  /**
   * Starts a request and gives the check for whether it still counts. If the first call takes
   * number 1 and a second takes 2, the first check gives false from then on. A pending poll is
   * dropped as well.
   */
  #begin(): () => boolean {
    this.#poll.clear();
    const number = ++this.#newest;
    return () => number === this.#newest;
  }
}

const isOrdered = ({ status }: PracticeReportReply): boolean =>
  status === 'GENERATING' || status === 'READY';
