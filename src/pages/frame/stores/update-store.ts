/*
 * Keeps what the main window knows about an update and decides when its dialog may open by itself.
 * Events from the updater go through one function that proposes a stage and writes the fields that
 * come with it, while the shared rules settle which stage really follows. Opening by itself
 * depends on the closed version, the preferences, the clock and whether an interview or a practice
 * is running; when either ends, a finished download gets a second chance. Putting off or skipping
 * a version is written to the local preferences first and then reported to the core.
 */
import { create } from 'zustand';
import { applyInterviewActivity, type InterviewActivity } from '#shared/interview/activity';
import type { AutoUpdatePrefs } from '#shared/prefs/prefs';
import type { Clock } from '#shared/time/clock';
import { type DownloadEstimate, nextDownloadEstimate } from '#shared/updates/download-estimate';
import {
  classifyUpdaterError,
  type ForcedDownloadFailure,
  type ForcedUpdateInfo,
  nextUpdateStage,
  type UpdateErrorStage,
  type UpdateInfo,
  type UpdateProgress,
  type UpdateStage,
} from '#shared/updates/update-state';
import { tryCore } from '../bridge';
import { pageClock } from '../time/page-clock';
import { usePreferencesStore } from './preferences-store';
import { shouldAutoOpenUpdate } from './update-rules';

/** The update of the application as the main window shows it, and what it must not disturb. */
export interface UpdateStore extends InterviewActivity {
  practiceActive: boolean;
  stage: UpdateStage;
  info: UpdateInfo | null;
  forced: ForcedUpdateInfo | null;
  progress: UpdateProgress | null;
  estimate: DownloadEstimate | null;
  error: string | null;
  errorStage: UpdateErrorStage | null;
  forcedDownloadFailed: ForcedDownloadFailure | null;
  /**
   * Set when a download finishes and emptied when the installer fails, so that a broken download
   * doesn't count as ready.
   */
  downloadedVersion: string | null;
  modalVisible: boolean;
  /** The version whose dialog the user has closed. */
  hiddenVersion: string | null;

  onChecking(): void;
  onNotAvailable(): void;
  onAvailable(info: UpdateInfo): void;
  onProgress(progress: UpdateProgress): void;
  onDownloaded(info: UpdateInfo): void;
  /**
   * Without a stage, the error is assigned to the step that the store is in at that moment.
   */
  onError(message: string, stage?: UpdateErrorStage): void;
  onForced(forced: ForcedUpdateInfo): void;
  onForcedDownloadFailed(failure: ForcedDownloadFailure | null): void;
  /** An answer that was asked for comes with the revision from before the question. */
  setInterviewActive(active: unknown, expectedRevision?: number): void;
  setPracticeActive(active: boolean): void;
  /**
   * The user's own wish: it passes over the rules for opening by itself, but needs a known update
   * to show.
   */
  openModal(): void;
  hideModal(): void;
  /** Leaves the user alone with this version for a day. */
  defer(): void;
  /** Leaves the user alone with this version for good. */
  skip(): void;
}

/** In an interview or a practice, nobody wants to see an update, let alone be restarted. */
export const isOccupied = (
  store: Pick<UpdateStore, 'interviewActive' | 'practiceActive'>,
): boolean => store.interviewActive || store.practiceActive;

/**
 * Spread into the changes of each step that makes an earlier failure obsolete. The two fields
 * belong together and are cleared together.
 */
const NO_ERROR = { error: null, errorStage: null };

/** The core writes the same into its preferences when it hears of it, and tells every page. */
const rememberLocally = (autoUpdate: Partial<AutoUpdatePrefs>): void =>
  usePreferencesStore.getState().applyRemote({ autoUpdate });

export const createUpdateStore = (clock: Clock) =>
  create<UpdateStore>()((set, get) => {
    // Reads the store, the preferences and the clock at the moment of the call. Whoever changes
    // one of them must do so before asking, or the answer rests on the old value.
    const autoOpens = (version: string): boolean => {
      const { hiddenVersion } = get();
      const prefs = usePreferencesStore.getState().autoUpdate;
      const facts = { isOccupied: isOccupied(get()), hiddenVersion, prefs };
      return shouldAutoOpenUpdate(facts, version, clock.now());
    };
    // The changes are written even if the rules refuse the wanted stage. Progress during a forced
    // update, for example, updates the numbers while the stage stays forced.
    const enter = (wanted: UpdateStage, changes: Partial<UpdateStore>): void =>
      set(({ stage }) => ({ ...changes, stage: nextUpdateStage(stage, wanted) }));

    /** What finished downloading during an interview or a practice has waited for its end. */
    const showWhatWaited = (): void => {
      // The rules are asked again, because the version may have been closed, put off or skipped in
      // the meantime. An update that is merely available stays quiet here.
      const { stage, info } = get();
      if (stage === 'downloaded' && info && autoOpens(info.version)) set({ modalVisible: true });
    };

    return {
      stage: 'idle',
      info: null,
      forced: null,
      progress: null,
      estimate: null,
      ...NO_ERROR,
      forcedDownloadFailed: null,
      downloadedVersion: null,
      modalVisible: false,
      hiddenVersion: null,
      practiceActive: false,
      interviewActive: false,
      interviewStateKnown: false,
      interviewStateRevision: 0,

      onChecking: () => enter('checking', NO_ERROR),
      onNotAvailable: () => enter('idle', NO_ERROR),
      // Numbers of an earlier download would be wrong for this one, so they go. A dialog that is
      // open already stays open, whatever the rules say about opening by itself.
      onAvailable: (info) =>
        enter('available', {
          ...NO_ERROR,
          info,
          progress: null,
          estimate: null,
          modalVisible: get().modalVisible || autoOpens(info.version),
        }),
      // The estimate builds on the one before it, so it has to be emptied wherever a download ends
      // or begins anew.
      onProgress: (progress) =>
        enter('downloading', {
          ...NO_ERROR,
          forcedDownloadFailed: null,
          progress,
          estimate: nextDownloadEstimate(get().estimate, progress, clock.now()),
        }),
      onDownloaded: (info) =>
        enter('downloaded', {
          ...NO_ERROR,
          info,
          downloadedVersion: info.version,
          estimate: null,
          modalVisible: get().modalVisible || autoOpens(info.version),
        }),
      // The default is worked out before the stage becomes failed, so it still sees the step that
      // broke. A failure right after an update was found counts as one of the download.
      onError: (error, errorStage = classifyUpdaterError(get())) =>
        enter('failed', {
          error,
          errorStage,
          estimate: null,
          // What the installer has refused must be downloaded anew.
          ...(errorStage === 'install' && { downloadedVersion: null }),
        }),
      onForced: (forced) => enter('forced', { forced }),
      onForcedDownloadFailed: (forcedDownloadFailed) => set({ forcedDownloadFailed }),

      // An unchanged revision means that the message was ignored, as an outdated answer or a value
      // of the wrong kind. The dialog must not open on the strength of such a message, so both the
      // revision and the new state are checked.
      setInterviewActive(active, expectedRevision) {
        const before = get().interviewStateRevision;
        set((activity) => applyInterviewActivity(activity, active, expectedRevision));
        const { interviewStateRevision, interviewActive } = get();
        if (interviewStateRevision !== before && !interviewActive) showWhatWaited();
      },
      setPracticeActive(practiceActive) {
        // Has to come before the check below, which would otherwise still find the user occupied.
        set({ practiceActive });
        if (!practiceActive) showWhatWaited();
      },

      openModal: () => set(({ info, modalVisible }) => ({ modalVisible: modalVisible || !!info })),
      // Noting the version keeps later events about it from reopening the dialog. Without a known
      // update the note is emptied.
      hideModal: () =>
        set(({ info }) => ({ modalVisible: false, hiddenVersion: info?.version ?? null })),
      // The version isn't noted as hidden, because that would keep the dialog shut even after the
      // day is over. The local preferences change at once, so an event that arrives before the
      // core's echo already finds the delay.
      defer() {
        const version = get().info?.version;
        if (!version) return;
        const lastDeferAt = new Date(clock.now()).toISOString();
        rememberLocally({ lastDeferAt, lastSeenVersion: version });
        void tryCore('update:defer', { version });
        set({ modalVisible: false });
      },
      skip() {
        const version = get().info?.version;
        if (!version) return;
        rememberLocally({ skippedVersion: version });
        // Nobody waits for the core here; the dialog closes whether or not it has replied.
        void tryCore('update:skip', { version });
        set({ modalVisible: false });
      },
    };
  });

export const useUpdateStore = createUpdateStore(pageClock);
