/*
 * Plays the core for page tests, with microphone and screen granted and no interview running. The
 * constructor registers a function for each request, and these read the public fields when called,
 * so a test can change a field later and the next answer follows it.
 */
import type { AudioState } from '#shared/audio/capture';
import type { PermissionGuideStatus, PermissionStatus } from '#shared/permissions/permission';
import type { PrivacyStatusInput } from '#shared/privacy/privacy-status';
import { fakePrivacy } from '#shared/privacy/testing/fake-privacy';
import { FakeCore } from '../../frame/testing/fake-core';

/** The core of a computer that is ready for an interview, until a test changes something. */
export class Computer extends FakeCore {
  microphone: PermissionStatus = 'granted';
  screen: PermissionStatus = 'granted';
  privacy: Partial<PrivacyStatusInput> = {};
  readonly audio: AudioState = {
    running: false,
    mode: 'preview',
    micIssue: null,
    inputUid: '',
    outputUid: '',
    lastCaptureError: null,
    sttConnected: false,
    interviewerFramesFlowing: false,
  };

  constructor(platform: 'darwin' | 'win32') {
    super(platform);
    // `privacy` is spread last, so a test can override even what comes from `microphone` and
    // `screen`.
    this.answer('privacy:status', () =>
      fakePrivacy({
        platform,
        microphone: this.microphone,
        systemAudio: this.screen,
        ...this.privacy,
      }),
    );
    this.answer(
      'permission:guide-status',
      (): PermissionGuideStatus => ({
        platform,
        macOSMajor: platform === 'darwin' ? 15 : null,
        screen: { status: this.screen },
        microphone: { status: this.microphone, inUse: null, hasDevice: null },
        inApplications: true,
        staleCopy: false,
      }),
    );
    this.answer('audio:devices', () => ({ input: [], output: [] }));
    // A copy, so that a later change of `running` doesn't alter an answer already given.
    this.answer('audio:state', () => ({ ...this.audio }));
    this.answer('audio:start-preview', () => {
      // Only the screen permission decides; the microphone's status has no say.
      this.audio.running = this.screen === 'granted';
      return { ok: this.audio.running };
    });
    this.answer('audio:stop-preview', () => {
      this.audio.running = false;
      return { ok: true } as const;
    });
    this.answer('interview:prepare-launch', () => ({ active: false }));
    this.answer('interview:start', () => true);
  }

  /** The arguments of each request of this name. */
  asked(name: string): unknown[] {
    // Wrapped because `flatMap` flattens one level: an argument that is itself an array stays one
    // entry.
    return this.heard.flatMap(([heard, argument]) => (heard === name ? [argument] : []));
  }
}
