import { createStore } from 'zustand';
import type { InterviewRecord } from '#shared/api/interview';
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

const REPORT_POLL_MS = 3000;
const PRACTICES_LISTED = 50;

export interface FoundReport {
  session: PracticeSession;
  reply: PracticeReportReply;
}

interface ReportState {
  found: FoundReport | 'loading' | 'not found';
  /** The user's practices; none until the list has answered. */
  rows?: InterviewRecord[];
  regenerating: boolean;
  /** Why asking again is no use. */
  terminalNote?: string;
}

/** Gets one practice's report: waits for the practice's end, asks for it, and waits for it. */
export class ReportWatch {
  readonly store = createStore<ReportState>(() => ({ found: 'loading', regenerating: false }));
  readonly #id: string;
  readonly #poll: Timer;
  readonly #showFailure: (text: string) => void;
  /** One request at a time counts: the newest, and none once the page has closed. */
  #newest = 0;
  #hasAskedByItself = false;

  constructor(id: string, clock: Clock, showFailure: (text: string) => void) {
    this.#id = id;
    this.#poll = new Timer(clock);
    this.#showFailure = showFailure;
  }

  start(): () => void {
    const isWanted = this.#begin();
    this.#readBoth().then(
      (found) => isWanted() && this.#show(found),
      () => isWanted() && this.store.setState({ found: 'not found' }),
    );
    api.getInterviews(1, PRACTICES_LISTED, 'PRACTICE').then(
      (page) => this.store.setState({ rows: Array.isArray(page?.data) ? page.data : [] }),
      () => this.store.setState({ rows: [] }),
    );
    return () => void this.#begin();
  }

  async askForReport({ session, reply: before }: FoundReport): Promise<void> {
    const isWanted = this.#begin();
    this.store.setState({ regenerating: true });
    try {
      const reply = await this.#order(before);
      if (isWanted()) this.#show({ session, reply });
    } catch (error) {
      if (!isWanted()) return;
      const outcome = reportErrorOutcome(error);
      if (outcome.kind === 'failed') this.#showFailure(outcome.message);
      if (outcome.kind === 'transient') this.#showFailure(t('practice.networkUnstable'));
      this.#fail({ session, reply: before }, error);
    }
    this.store.setState({ regenerating: false });
  }

  async #order(before: PracticeReportReply): Promise<PracticeReportReply> {
    const { status, report, turns } = await api.retryPracticeReport(this.#id);
    const told = {
      report: report ?? before.report,
      turns: Array.isArray(turns) ? turns : before.turns,
    };
    if (status !== 'READY') return { ...told, status };
    // Only reading it says whether this is a first practice, whose scores aren't to be shown.
    return api
      .getPracticeReport(this.#id)
      .catch(() => ({ ...told, status: 'GENERATING' as const }));
  }

  #show(found: FoundReport): void {
    const { session, reply } = found;
    this.store.setState({ found });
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

  #fail({ session, reply }: FoundReport, error: unknown): void {
    const outcome = reportErrorOutcome(error);
    this.store.setState({
      found: { session, reply: { ...reply, status: 'FAILED' } },
      ...(outcome.kind === 'terminal' && { terminalNote: outcome.note }),
    });
  }

  async #readBoth(): Promise<FoundReport> {
    const id = this.#id;
    const [session, reply] = await Promise.all([
      api.getPracticeSession(id),
      api.getPracticeReport(id),
    ]);
    return { session, reply };
  }

  #begin(): () => boolean {
    this.#poll.clear();
    const number = ++this.#newest;
    return () => number === this.#newest;
  }
}
