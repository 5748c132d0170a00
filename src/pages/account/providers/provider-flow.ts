/*
 * Takes a login or a binding at another provider from the ticket to its result, and reports each
 * stage through `show`. `open` resumes at the phone step or calls `restart`, which shows the
 * verify step for a binding and goes straight to `start` for a login. `start` creates a ticket,
 * checks its address, polls for an outcome and leaves that to `#conclude`. The attempt counter
 * ties this together: `start` and `bindPhone` take a number on entry and show nothing more once
 * the counter has moved on. `pendingBinding` is shared by all flows.
 */
import { isMissing } from '#shared/api/failure';
import type { LoginProvider, LoginResult } from '#shared/api/session';
import { PendingBinding } from '#shared/session/pending-binding';
import { isProviderPage } from '#shared/session/provider-addresses';
import { pollTicket, type TicketOutcome } from '#shared/session/ticket-poll';
import { loginErrorText } from '#shared/session/wechat-login';
import { t } from '#shared/text/i18n';
import type { Clock } from '#shared/time/clock';
import { api } from '../../frame/api/api';
import { tryCore } from '../../frame/bridge';
import { readLogin } from '../../frame/session/login-reply';
import { type ProviderWay, providerLabel, wayOf } from './provider-ways';

/** It outlives the dialog and the login page. */
export const pendingBinding = new PendingBinding();

export type ProviderStep =
  /** Before a binding, people show that the account's phone is theirs. */
  | { kind: 'verify' }
  | { kind: 'loading' }
  /** The address has been checked. */
  | { kind: 'waiting'; address: string; deadlineMs: number }
  | { kind: 'phone'; bindingToken: string }
  | { kind: 'conflict' | 'failed'; text: string };

export type ProviderPurpose =
  { mode: 'login'; onLoggedIn(login: LoginResult): void } | { mode: 'bind'; onBound(): void };

interface ProviderFlowOptions {
  provider: LoginProvider;
  clock: Clock;
  /**
   * A function, since the callbacks may change while a flow runs; it is asked again at each use.
   */
  purpose(): ProviderPurpose;
  show(step: ProviderStep): void;
  /** For a failure after which the step stays as it is. */
  complain(text: string): void;
}

/** A login or a binding at another provider: ticket, the provider's page, the poll, the phone. */
export class ProviderFlow {
  readonly #options: ProviderFlowOptions;
  readonly #way: ProviderWay;
  /** What arrives for an earlier one is dropped. */
  #attempt = 0;

  constructor(options: ProviderFlowOptions) {
    this.#options = options;
    this.#way = wayOf(options.provider);
  }

  /** Takes up a login that lacked only the phone, or begins. */
  open(): void {
    const { provider, clock, purpose, show } = this.#options;
    // For a binding this is false without a look at `pendingBinding`, so a login left halfway is
    // never taken up there.
    const bindingToken = purpose().mode === 'login' && pendingBinding.resume(provider, clock.now());
    if (bindingToken) show({ kind: 'phone', bindingToken });
    else this.restart();
  }

  close(): void {
    // Nothing is aborted here. Requests under way still finish, but their `isCancelled` now
    // answers true.
    this.#attempt++;
  }

  restart(): void {
    // Counted here too, since the verify step starts no attempt of its own: the outcome of an
    // earlier poll could otherwise replace it.
    this.#attempt++;
    if (this.#options.purpose().mode === 'bind') this.#options.show({ kind: 'verify' });
    else void this.start();
  }

  /** A binding starts with the code that went to the account's own phone. */
  async start(code?: string): Promise<void> {
    const { provider, clock, show, complain } = this.#options;
    const isCancelled = this.#beginAttempt();
    show({ kind: 'loading' });
    let ticket: Awaited<ReturnType<ProviderWay['createTicket']>>;
    try {
      ticket = await this.#way.createTicket(code);
    } catch (error) {
      if (isCancelled()) return;
      const text = loginErrorText(error, this.#way.texts.noTicket);
      // Without a code there is no form to return to, so the attempt ends as failed. With one, the
      // verify step comes back with a message, and another code can be tried.
      if (code === undefined) return this.#fail(text);
      show({ kind: 'verify' });
      return complain(text);
    }
    if (isCancelled()) return;
    const { address, ticketId, pollSecret, expiresIn } = ticket;
    // This has to come before the address is opened or shown. An address that isn't the provider's
    // counts as no ticket at all, and polling doesn't begin either.
    if (!isProviderPage(provider, address, api.getBaseURL())) {
      return this.#fail(this.#way.texts.noTicket);
    }

    if (provider !== 'wechat') void tryCore('app:open-link', address);
    // `expiresIn` is in seconds: 300 puts the deadline 300,000 ms from now.
    const deadlineMs = clock.now() + expiresIn * 1000;
    show({ kind: 'waiting', address, deadlineMs });
    const poll = async () => {
      const result = await this.#way.poll(ticketId, pollSecret);
      // The value is dropped. A reply on which `readLogin` throws makes the poll reject instead of
      // passing for a success.
      if (result.status === 'SUCCESS') readLogin(result);
      return result;
    };
    const outcome = await pollTicket({ clock, deadlineMs, poll, isCancelled });
    if (!isCancelled()) this.#conclude(outcome);
  }

  async bindPhone(bindingToken: string, phone: string, code: string): Promise<void> {
    const isCancelled = this.#beginAttempt();
    try {
      const attribution = await tryCore('attribution:take');
      const login = readLogin(await this.#way.bindPhone(bindingToken, phone, code, attribution));
      // Cleared before the question of cancelling: the binding is done even if the dialog has
      // closed meanwhile, and a later opening must not resume its token.
      pendingBinding.clear();
      if (!isCancelled()) this.#signIn(login);
    } catch (error) {
      // A missing binding can't be tried again, so its token is forgotten, even after closing.
      // After other errors the phone step stays, ready for another try.
      const hasExpired = isMissing(error);
      if (hasExpired) pendingBinding.clear();
      if (isCancelled()) return;
      if (hasExpired) this.#fail(this.#way.texts.bindingExpired);
      else this.#options.complain(loginErrorText(error, t('auth.bind.failed')));
    }
  }

  #conclude(outcome: TicketOutcome): void {
    const { provider, clock, show } = this.#options;
    const purpose = this.#options.purpose();
    const said = 'message' in outcome ? outcome.message : undefined;
    // A status counts only in its own mode: SUCCESS during a binding, or BOUND during a login,
    // falls through to the last branch and shows as failed.
    if (outcome.status === 'SUCCESS' && purpose.mode === 'login') {
      pendingBinding.clear();
      this.#signIn(outcome);
    } else if (outcome.status === 'BOUND' && purpose.mode === 'bind') {
      purpose.onBound();
    } else if (outcome.status === 'NEED_PHONE') {
      // Remembered before the form shows, so that `open` can come back to it after the dialog was
      // left.
      pendingBinding.remember(provider, outcome.bindingToken, outcome.expiresIn, clock.now());
      show({ kind: 'phone', bindingToken: outcome.bindingToken });
    } else if (outcome.status === 'CONFLICT' && provider !== 'wechat') {
      const boundElsewhere = t('auth.oauth.boundElsewhere', { label: providerLabel(provider) });
      show({ kind: 'conflict', text: loginErrorText(said, boundElsewhere) });
    } else if (outcome.status === 'EXPIRED') {
      this.#fail(this.#way.texts.expired);
    } else if (outcome.status === 'NETWORK') {
      this.#fail(t('auth.networkError'));
    } else {
      this.#fail(loginErrorText(said, this.#way.texts.notCompleted));
    }
  }

  #signIn(login: LoginResult): void {
    const purpose = this.#options.purpose();
    if (purpose.mode === 'login') purpose.onLoggedIn(login);
  }

  #fail(text: string): void {
    this.#options.show({ kind: 'failed', text });
  }

  /** Gives the question whether another has taken its place. */
  #beginAttempt(): () => boolean {
    // If the first attempt holds 1 and a second raises the counter to 2, the first one's question
    // turns true and the second's stays false.
    const attempt = ++this.#attempt;
    return () => attempt !== this.#attempt;
  }
}
