import { App } from 'antd';
import { useEffect, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { sendUntilAnswered } from '#shared/api/repeat';
import { takeTurns } from '#shared/base/in-turn';
import {
  type Career,
  type CareerProfile,
  type CareerSource,
  careerPatch,
} from '#shared/career/career-profile';
import { t } from '#shared/text/i18n';
import { Timer } from '#shared/time/timer';
import { api } from '../../frame/api/api';
import { onServerBack } from '../../frame/root/server-reach';
import { pageClock } from '../../frame/time/page-clock';

const SAVED_NOTICE_MS = 2000;

interface CareerState {
  /** None until it is loaded. */
  profile?: CareerProfile;
  loadFailed: boolean;
  /** A change has just reached the server. */
  saved: boolean;
}

/**
 * The user's career profile. A change shows at once. What can't be saved is told, and gives way to
 * what the server has.
 */
export function useCareerProfile(source: CareerSource) {
  const { message } = App.useApp();
  const [editor] = useState(
    () => new CareerEditor(source, () => void message.error(t('settings.career.saveFailed'))),
  );
  useEffect(() => editor.open(), [editor]);
  return { ...useStore(editor.store), save: editor.save, dismiss: editor.dismiss };
}

class CareerEditor {
  readonly store = createStore<CareerState>(() => ({ loadFailed: false, saved: false }));
  readonly #source: CareerSource;
  readonly #onFailure: () => void;
  readonly #inTurn = takeTurns();
  readonly #savedNotice = new Timer(pageClock);
  /** Only the newest request may change what is shown, and none once the card has closed. */
  #newest = 0;
  /** As the server last had it. */
  #confirmed: CareerProfile | undefined;
  #failures = 0;

  constructor(source: CareerSource, onFailure: () => void) {
    this.#source = source;
    this.#onFailure = onFailure;
  }

  open(): () => void {
    this.#read();
    const endReturns = onServerBack(() => {
      if (this.store.getState().loadFailed) this.#read();
    });
    return () => {
      endReturns();
      this.#newest++;
      this.#savedNotice.clear();
    };
  }

  #read(): void {
    const isNewest = this.#begin();
    api.getCareerProfile().then(
      (profile) => {
        if (!isNewest()) return;
        this.#confirmed = profile;
        this.store.setState({ profile, loadFailed: false });
      },
      () => isNewest() && this.store.setState({ loadFailed: true }),
    );
  }

  /** Gives the profile as the server has it now; nothing when it couldn't be saved. */
  readonly save = async (
    change: Partial<Career> | ((current: CareerProfile) => Partial<Career>),
  ): Promise<CareerProfile | undefined> => {
    const before = this.store.getState().profile;
    if (!before) return undefined;
    const after = { ...before, ...(typeof change === 'function' ? change(before) : change) };
    const patch = careerPatch(before, after);
    if (!patch) return before;

    const send = () => api.updateCareerProfile({ ...patch, source: this.#source });
    return this.#change(after, send, () => {
      this.store.setState({ saved: true });
      this.#savedNotice.set(SAVED_NOTICE_MS, () => this.store.setState({ saved: false }));
    });
  };

  readonly dismiss = async (): Promise<void> => {
    const before = this.store.getState().profile;
    if (!before) return;
    const careerProfileAskedAt = new Date(pageClock.now()).toISOString();
    await this.#change({ ...before, careerProfileAskedAt }, api.dismissCareerProfileAsk);
  };

  async #change(
    after: CareerProfile,
    send: () => Promise<CareerProfile>,
    onSaved?: () => void,
  ): Promise<CareerProfile | undefined> {
    const isNewest = this.#begin();
    const failuresBefore = this.#failures;
    this.store.setState({ profile: after });
    const stored = await this.#inTurn(() => sendUntilAnswered(pageClock, send)).catch(
      () => undefined,
    );
    if (stored) {
      this.#confirmed = stored;
    } else {
      this.#failures += 1;
      this.#onFailure();
    }
    if (!isNewest() || !this.#confirmed) return stored;
    this.store.setState({ profile: this.#confirmed });
    // Beside a choice of a moment ago that wasn't, "saved" would be understood of both.
    if (this.#failures === failuresBefore) onSaved?.();
    return stored;
  }

  #begin(): () => boolean {
    const number = ++this.#newest;
    return () => number === this.#newest;
  }
}
