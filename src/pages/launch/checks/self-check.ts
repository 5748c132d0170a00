import { createStore } from 'zustand';
import {
  type SelfCheckAction,
  type SelfCheckKey,
  selfCheckOutcome,
  selfCheckRows,
} from '#shared/launch/start-selfcheck';
import type { GuideAction, JumpTarget } from '#shared/permissions/guide-cards';
import {
  canRetryPrompt,
  type GuideFlow,
  screenGuideCard,
} from '#shared/permissions/permission-guide';
import {
  clearRelaunchMarkers,
  screenSettingsVisitedRecently,
} from '#shared/permissions/relaunch-markers';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { core, tryCore } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import type { MicResetResult } from '../guide/mic-reset-panel';
import { askForScreen, authorizeMicrophone, authorizeScreen } from '../privacy/permission-requests';
import { markRelaunch } from '../privacy/relaunch';
import { screenNeedsRelaunch, setSelfCheckOpen } from '../privacy/screen-relaunch';
import {
  type Findings,
  pageSelfCheckDeps,
  readAppLocation,
  readGuideStatus,
  readOtherPrivacyIssues,
} from './findings';
import { boundedProbe, runStartSelfCheck } from './start-selfcheck-run';

/** The core can't see whether the prompt for the screen has been answered, so we count ourselves. */
const SCREEN_PROMPT_MISSED_MS = 10_000;

/** What the page that holds the self-check does for it. */
export interface SelfCheckHost {
  /** An earlier interview still runs. */
  onPreviousActive(): void;
  /** The core has ended one that was left hanging. */
  onPreviousCleared(): void;
  /** The application may restart any moment now. */
  onBeforeRelaunch(): void;
  /** The dialog was left without a start, and the capture is free again. */
  onCancelled(): void;
  /** The sound of a meeting would be heard. */
  onMeetingAudioPassed(): void;
  onStillChecking(): void;
  onRelogin(): void;
  onContact(): void;
  /** Gives whether the restart is under way. */
  relaunch(): Promise<boolean>;
}

export interface OpenSelfCheck extends Findings {
  flow: GuideFlow;
  /** A restart after a visit to the settings lies behind, and may not have helped. */
  removeReadd: boolean;
  /** A new look or the restart is running. */
  busy: boolean;
  proceed(): void;
}

interface SelfCheckState {
  dialog: OpenSelfCheck | null;
  needsRelaunch: boolean;
}

/** Looks at sound, microphone and login before a start, and leads through what is wrong with them. */
export class StartSelfCheck {
  readonly store = createStore<SelfCheckState>(() => ({ dialog: null, needsRelaunch: false }));
  readonly #clock: Clock;
  readonly #host: () => SelfCheckHost;
  readonly #promptTimer: Timer;
  #isRunning = false;
  #ownsPreview = false;
  /** Grows with each new look and with each end: only the latest look counts. */
  #look = 0;

  constructor(clock: Clock, host: () => SelfCheckHost) {
    this.#clock = clock;
    this.#host = host;
    this.#promptTimer = new Timer(clock);
  }

  start(): () => void {
    const ends = [
      core().on('permission:prompt-pending', ({ kind }) =>
        this.#setPrompt({ kind, phase: 'pending' }),
      ),
      core().on('permission:prompt-timed-out', ({ kind }) =>
        this.#setPrompt({ kind, phase: 'missed' }),
      ),
      core().on('permission:screen-needs-relaunch', () => this.#expectRelaunch()),
    ];
    return () => {
      for (const end of ends) end();
      this.#hide();
      void this.#stopPreview();
    };
  }

  /**
   * Calls `proceed` when all is well, else opens the dialog. A start that is `resumed` always opens
   * it: nobody has pressed anything just now.
   */
  async request(proceed: () => void, { resumed = false } = {}): Promise<void> {
    if (this.#isRunning) return this.#host().onStillChecking();
    this.#isRunning = true;
    try {
      await this.#run(proceed, resumed);
    } finally {
      this.#isRunning = false;
    }
  }

  async recheck(): Promise<void> {
    if (!this.#dialog) return;
    const isLatest = this.#beginLook();
    this.#change({ busy: true });
    const [input, others, guide] = await Promise.all([
      boundedProbe(this.#deps(isLatest)),
      readOtherPrivacyIssues(this.#clock),
      readGuideStatus(this.#clock),
    ]);
    const appPath = await readAppLocation(this.#clock, guide);
    if (!isLatest()) return;
    this.#change({ input, others, guide, appPath, busy: false });
    if (selfCheckRows(input)[0].state === 'pass') this.#host().onMeetingAudioPassed();
    const { prompt } = this.#dialog?.flow ?? {};
    if (prompt && !canRetryPrompt(guide, prompt.kind)) this.#setPrompt(undefined);
  }

  /** People come back from the system's settings: what they did there shows by itself. */
  async onWindowFocus(): Promise<void> {
    if (!this.#dialog) return;
    const [meetingAudio] = selfCheckRows(this.#dialog.input);
    void this.recheck();
    if (meetingAudio.state !== 'pass' && (await screenNeedsRelaunch('any'))) this.#expectRelaunch();
  }

  async refreshOthers(): Promise<void> {
    this.#change({ others: await readOtherPrivacyIssues(this.#clock) });
  }

  /** The preview runs on: the interview takes the capture over. */
  startAnyway({ dontRemind }: { dontRemind: boolean }): void {
    const dialog = this.#dialog;
    if (!dialog) return;
    this.#close();
    if (dontRemind)
      void usePreferencesStore.getState().update({ interview: { preflightCheck: false } });
    dialog.proceed();
  }

  async cancel(): Promise<void> {
    this.#close();
    await this.#stopPreview();
    this.#host().onCancelled();
  }

  contact(): void {
    void this.cancel();
    this.#host().onContact();
  }

  get isOpen(): boolean {
    return this.#dialog !== null;
  }

  showNotListed(): void {
    this.#changeFlow({ notListed: true });
  }

  async resetMicrophone(): Promise<MicResetResult> {
    const answer = await tryCore('permission:reset-microphone');
    if (!answer?.ok) return answer?.reason === 'interview-active' ? answer.reason : 'failed';
    void this.recheck();
    return 'ok';
  }

  /** The button of a row that has no card. */
  onRowAction(action: SelfCheckAction, row: SelfCheckKey): unknown {
    switch (action) {
      case 'recheck':
        return this.recheck();
      case 'change-output':
      case 'change-input':
        return tryCore('permission:open-sound-settings');
      case 'open-system-settings':
        if (row === 'microphone') return authorizeMicrophone();
        this.#prepareRelaunch({ settingsVisited: true });
        return authorizeScreen();
      case 'relogin':
        void this.cancel();
        return this.#host().onRelogin();
    }
  }

  onGuideAction(action: GuideAction): unknown {
    const { prompt, jump } = this.#dialog?.flow ?? {};
    switch (action) {
      case 'recheck':
        return this.recheck();
      case 'request-screen':
        return this.#requestScreen();
      case 'request-mic':
        return this.#requestMicrophone();
      case 'retry-prompt':
        if (prompt?.kind !== 'microphone') return this.#requestScreen();
        this.#setPrompt({ kind: 'microphone', phase: 'pending' });
        return this.#requestMicrophone();
      case 'not-seen-prompt':
        return prompt && this.#setPrompt({ kind: prompt.kind, phase: 'missed' });
      case 'open-screen-settings':
        return this.#announceJump('screen');
      case 'open-mic-settings':
        return this.#announceJump('microphone');
      case 'open-win-mic-settings':
        return this.#announceJump('win-mic');
      case 'confirm-jump':
        return jump && this.#jump(jump);
      case 'denied-open-settings':
        return this.#jump('screen');
      case 'change-output-device':
      case 'change-mic':
        return tryCore('permission:open-sound-settings');
      case 'copy-location':
        return tryCore('permission:copy-app-location');
      case 'reveal-in-finder':
        return tryCore('permission:reveal-app');
      case 'relaunch':
        return this.#relaunch();
    }
  }

  get #dialog(): OpenSelfCheck | null {
    return this.store.getState().dialog;
  }

  async #run(proceed: () => void, resumed: boolean): Promise<void> {
    const isWanted = this.#beginLook();
    const result = await runStartSelfCheck(this.#deps(isWanted));
    if (!isWanted()) return;
    if (result.kind === 'previous-active') return this.#host().onPreviousActive();
    if (result.cleared) this.#host().onPreviousCleared();

    const [others, guide] = await Promise.all([
      readOtherPrivacyIssues(this.#clock),
      readGuideStatus(this.#clock),
    ]);
    if (!isWanted()) return;
    const rows = selfCheckRows(result.input);
    if (rows[0].state === 'pass') this.#host().onMeetingAudioPassed();
    const screenCard =
      rows[0].state !== 'pass' && screenGuideCard(guide, this.store.getState().needsRelaunch);
    if (!resumed) {
      const isClear = selfCheckOutcome(rows) === 'go' && others.length === 0;
      if (isClear && screenCard !== 'screen-relaunch') return proceed();
      // They may go to the settings on their own, and macOS restarts us from there.
      if (screenCard === 'screen-denied') this.#prepareRelaunch({ settingsVisited: false });
    }

    const appPath = await readAppLocation(this.#clock, guide);
    if (!isWanted()) return;
    const removeReadd = resumed && screenSettingsVisitedRecently(localStorage, this.#clock.now());
    const findings = { input: result.input, others, guide, appPath };
    this.store.setState({ dialog: { ...findings, flow: {}, removeReadd, busy: false, proceed } });
    setSelfCheckOpen(true);
    // Whoever has pressed may be in the meeting by now, to make it heard.
    if (!resumed) core().send('window:show');
  }

  #requestScreen(): Promise<void> {
    this.#setPrompt({ kind: 'screen', phase: 'pending' });
    this.#prepareRelaunch({ settingsVisited: true });
    return askForScreen();
  }

  async #requestMicrophone(): Promise<void> {
    await tryCore('permission:ask-microphone');
    if (this.#dialog?.flow.prompt?.kind === 'microphone') this.#setPrompt(undefined);
    await this.recheck();
  }

  /** The settings cover our window, so their steps are shown before they open. */
  #announceJump(jump: JumpTarget): void {
    this.#setPrompt(undefined);
    this.#changeFlow({ jump });
  }

  async #jump(target: JumpTarget): Promise<void> {
    this.#changeFlow({ jump: undefined, visited: [...(this.#dialog?.flow.visited ?? []), target] });
    if (target !== 'screen') return void tryCore('permission:open-settings', 'microphone');
    this.#prepareRelaunch({ settingsVisited: true });
    await authorizeScreen();
    this.#expectRelaunch();
  }

  async #relaunch(): Promise<void> {
    this.#prepareRelaunch({ settingsVisited: this.store.getState().needsRelaunch });
    this.#change({ busy: true });
    if (!(await this.#host().relaunch())) this.#change({ busy: false });
  }

  #prepareRelaunch(markers: { settingsVisited: boolean }): void {
    this.#host().onBeforeRelaunch();
    markRelaunch(markers);
  }

  #expectRelaunch(): void {
    this.store.setState({ needsRelaunch: true });
  }

  #setPrompt(prompt: GuideFlow['prompt']): void {
    this.#promptTimer.clear();
    this.#changeFlow({ prompt });
    if (this.#dialog && prompt?.kind === 'screen' && prompt.phase === 'pending') {
      this.#promptTimer.set(SCREEN_PROMPT_MISSED_MS, () =>
        this.#setPrompt({ ...prompt, phase: 'missed' }),
      );
    }
  }

  #change(change: Partial<OpenSelfCheck>): void {
    this.store.setState(({ dialog }) => ({ dialog: dialog && { ...dialog, ...change } }));
  }

  #changeFlow(change: GuideFlow): void {
    this.#change({ flow: { ...this.#dialog?.flow, ...change } });
  }

  #beginLook(): () => boolean {
    const look = ++this.#look;
    return () => look === this.#look;
  }

  /** A look that nobody waits for any more doesn't open the microphone. */
  #deps(isWanted: () => boolean) {
    return pageSelfCheckDeps(this.#clock, () => {
      this.#ownsPreview ||= isWanted();
      return isWanted();
    });
  }

  #close(): void {
    this.#hide();
    clearRelaunchMarkers(localStorage);
  }

  #hide(): void {
    this.#look += 1;
    this.#promptTimer.clear();
    this.store.setState({ dialog: null });
    setSelfCheckOpen(false);
  }

  async #stopPreview(): Promise<void> {
    if (!this.#ownsPreview) return;
    this.#ownsPreview = false;
    await tryCore('audio:stop-preview');
  }
}
